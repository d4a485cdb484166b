import { text } from '@/i18n/text';

export type RecorderMode = 'voice' | 'video';

/** The first type that the browser can record decides. */
const types: Record<RecorderMode, readonly string[]> = {
  voice: ['audio/webm;codecs=opus', 'audio/webm', 'audio/ogg;codecs=opus', 'audio/mp4'],
  video: [
    'video/webm;codecs=vp8,opus',
    'video/webm;codecs=vp9,opus',
    'video/webm',
    'video/mp4;codecs=avc1.42E01E,mp4a.40.2',
    'video/mp4',
  ],
};

/** Nothing where the browser supports none of them: it then records what it likes. */
export function pickRecorderMimeType(mode: RecorderMode): string | undefined {
  return types[mode].find((type) => MediaRecorder.isTypeSupported(type));
}

/** Cancelling echoes makes voices thin, and while recording nobody else is heard. */
const voiceAudioConstraints: MediaTrackConstraints = {
  echoCancellation: false,
  noiseSuppression: true,
  autoGainControl: true,
  channelCount: { ideal: 1 },
  sampleRate: { ideal: 48_000 },
};

/** What to ask the device for, and what to be content with when it cannot do that. */
export const recorderConstraints: Record<RecorderMode, readonly MediaStreamConstraints[]> = {
  voice: [
    { audio: voiceAudioConstraints },
    { audio: { echoCancellation: true, noiseSuppression: true } },
  ],
  video: [
    {
      audio: voiceAudioConstraints,
      video: {
        facingMode: 'user',
        width: { ideal: 1080, max: 1920 },
        height: { ideal: 1080, max: 1920 },
        frameRate: { ideal: 30, max: 30 },
      },
    },
    { audio: true, video: { facingMode: 'user' } },
  ],
};

export const recordingLimitSeconds: Record<RecorderMode, number> = { voice: 3600, video: 60 };

export const recordingLimitLabel: Record<RecorderMode, string> = {
  voice: text('Up to 1 hour'),
  video: text('Up to 1 minute'),
};
