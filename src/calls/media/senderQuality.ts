/*
 * Fits the outgoing tracks of a connection to the chosen quality. Tables give a picture's bitrate,
 * scaling and frame rate, a function the bitrate of the sound; both go into the parameters that
 * each sender hands out and gets back. A sender that refuses them keeps what it had, and the
 * others are still set.
 */
import type { CallState } from '@/calls/callStore';
import { CALL_AUDIO_BITRATE } from './callAudio';

export type QualityChoice = Pick<
  CallState,
  'quality' | 'videoQuality' | 'audioQuality' | 'sharing'
>;

type VideoSettings = readonly [maxBitrate: number, scaleDownBy: number, maxFramerate: number];

const videoByPreset = {
  '360p': [500_000, 2, 24],
  '480p': [900_000, 1.5, 25],
  '720p': [2_500_000, 1, 30],
  '1080p': [5_000_000, 1, 30],
} satisfies Record<string, VideoSettings>;

const videoByQuality = {
  low: [400_000, 2, 20],
  auto: [2_800_000, 1, 30],
  high: [4_000_000, 1, 30],
} satisfies Record<string, VideoSettings>;

export function audioBitrate(preset: CallState['audioQuality']): number {
  // parseInt stops at the letter: '64k' gives 64, hence 64_000 bits per second.
  return preset === 'auto' ? CALL_AUDIO_BITRATE : Number.parseInt(preset, 10) * 1000;
}

export function videoEncoding({ quality, videoQuality }: QualityChoice): RTCRtpEncodingParameters {
  // A preset replaces the general quality altogether: 'low' with '1080p' allows 5_000_000, not
  // 400_000.
  const settings = videoQuality === 'auto' ? videoByQuality[quality] : videoByPreset[videoQuality];
  const [maxBitrate, scaleResolutionDownBy, maxFramerate] = settings;
  return { maxBitrate, scaleResolutionDownBy, maxFramerate };
}

/** What a browser does not know, it goes without. */
function hint(track: MediaStreamTrack, contentHint: string): void {
  try {
    track.contentHint = contentHint;
  } catch {
    // A wish, no more.
  }
}

async function applyTo(sender: RTCRtpSender, choice: QualityChoice): Promise<void> {
  const { track } = sender;
  if (track === null) return;
  // setParameters accepts only the object from the latest getParameters, so this one is changed
  // and handed back, not built anew.
  const parameters = sender.getParameters();
  // Only the first encoding is tuned, further ones pass through as they are; an empty list gets
  // one entry.
  const [first = {}, ...others] = parameters.encodings ?? [];
  if (track.kind === 'audio') {
    const maxBitrate = audioBitrate(choice.audioQuality);
    parameters.encodings = [
      { ...first, maxBitrate, priority: 'high', networkPriority: 'high' },
      ...others,
    ];
    hint(track, 'speech');
  } else {
    parameters.encodings = [{ ...first, ...videoEncoding(choice) }, ...others];
    // Text on a screen has to stay sharp; a face has to move.
    parameters.degradationPreference = choice.sharing ? 'maintain-resolution' : 'balanced';
    hint(track, choice.sharing ? 'detail' : 'motion');
  }
  await sender.setParameters(parameters).catch(() => undefined);
}

export async function applyQuality(
  connection: RTCPeerConnection,
  choice: QualityChoice,
): Promise<void> {
  await Promise.all(connection.getSenders().map((sender) => applyTo(sender, choice)));
}
