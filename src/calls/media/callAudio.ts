/** Bits per second: the most that a voice takes. */
export const CALL_AUDIO_BITRATE = 320_000;

export function buildMicrophoneConstraints(noiseSuppression = true): MediaTrackConstraints {
  return {
    echoCancellation: true,
    noiseSuppression,
    autoGainControl: true,
    channelCount: { ideal: 1 },
    sampleRate: { ideal: 48_000 },
    sampleSize: { ideal: 16 },
  };
}

const opusParameters = {
  maxaveragebitrate: CALL_AUDIO_BITRATE,
  maxplaybackrate: 48_000,
  useinbandfec: 1,
  usedtx: 0,
  cbr: 0,
};

/**
 * Parameters keep their order, since a Map leaves a known name in its place and appends new ones:
 * `minptime=10;useinbandfec=0` becomes `minptime=10;useinbandfec=1;maxaveragebitrate=320000` and
 * so on.
 */
function tuneParameters(line: string | undefined): string {
  const given = (line ?? '').split(';').map((part): [string, string] => {
    const [name = '', ...value] = part.trim().split('=');
    return [name, value.join('=')];
  });
  // An absent line splits into one part without a name, which would come out as a lone '='.
  const parameters = new Map(given.filter(([name]) => name !== ''));
  for (const [name, value] of Object.entries(opusParameters)) parameters.set(name, String(value));
  return Array.from(parameters, (parameter) => parameter.join('=')).join(';');
}

function tuneAudioSection(section: string): string {
  const lineBreak = section.includes('\r\n') ? '\r\n' : '\n';
  const lines = section.split(/\r\n|\n/);
  const payloadTypes = lines.flatMap(
    (line) => /^a=rtpmap:(\d+)\s+opus\/48000(?:\/2)?$/i.exec(line)?.[1] ?? [],
  );
  for (const type of payloadTypes) {
    const start = `a=fmtp:${type} `;
    const at = lines.findIndex((line) => line.startsWith(start));
    // Without such a line `at` is -1 and `lines[-1]` undefined, so tuning starts from nothing and
    // the result goes in right behind the rtpmap line.
    const tuned = start + tuneParameters(lines[at]?.slice(start.length));
    if (at >= 0) lines[at] = tuned;
    else
      lines.splice(lines.findIndex((line) => line.startsWith(`a=rtpmap:${type} `)) + 1, 0, tuned);
  }
  return lines.join(lineBreak);
}

/** Asks the other side for voices in full quality, and for repairs of what gets lost. */
export function tuneOpusSdp(sdp: string): string {
  // The lookahead splits before each `m=` without consuming it, so joining restores the text, and
  // Opus outside an audio section stays as it was.
  return sdp
    .split(/^(?=m=)/m)
    .map((section) => (section.startsWith('m=audio ') ? tuneAudioSection(section) : section))
    .join('');
}
