const SAMPLE_RATE = 48_000;
const LOWEST = 4;
/** Silence stays low instead of being drawn as noise. */
const QUIETEST_PEAK = 0.0001;

/** How loud each part of a recording is, from 4 to 100; nothing when it cannot be read. */
export async function computeWaveform(recording: Blob, barCount = 44): Promise<number[]> {
  try {
    // Needs no loudspeaker, and nobody has to close it.
    const context = new OfflineAudioContext(1, 1, SAMPLE_RATE);
    const sound = await context.decodeAudioData(await recording.arrayBuffer());
    const samples = sound.getChannelData(0);
    const width = Math.max(1, Math.floor(samples.length / barCount));
    const bars = Array.from({ length: barCount }, (_, bar) => {
      let sum = 0;
      for (const sample of samples.subarray(bar * width, (bar + 1) * width)) sum += sample ** 2;
      return Math.sqrt(sum / width);
    });
    const peak = Math.max(...bars, QUIETEST_PEAK);
    return bars.map((bar) => Math.min(100, Math.max(LOWEST, Math.round((bar / peak) * 100))));
  } catch {
    return [];
  }
}
