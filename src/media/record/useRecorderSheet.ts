import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { text } from '@/i18n/text';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { uploadAttachment } from '@/messaging/uploads/uploadAttachment';
import { cancelUpload, uploadRetryRequests } from '@/messaging/uploads/uploadRegistry';
import { computeWaveform } from './computeWaveform';
import { describeRecorderError } from './describeRecorderError';
import { type RecorderMode, recordingLimitSeconds } from './recorderModes';
import { type RecordedTake, useMediaRecorder } from './useMediaRecorder';

const SHORTEST_SECONDS = 0.3;
/** Decoded, an hour of speech takes more than a gigabyte of memory. */
const LONGEST_WAVEFORM_SECONDS = 600;

type RecorderPhase = 'starting' | 'stopping' | 'sending';

/** A recording that waits to be heard and sent. */
export interface HeldTake extends RecordedTake {
  mode: RecorderMode;
  /** Empty for a video, and where it is not known. */
  waveform: Promise<number[]>;
}

function hold(recorded: RecordedTake, mode: RecorderMode): HeldTake {
  const isDrawn = mode === 'voice' && recorded.duration <= LONGEST_WAVEFORM_SECONDS;
  return {
    ...recorded,
    mode,
    waveform: isDrawn ? computeWaveform(recorded.blob) : Promise.resolve([]),
  };
}

function endingOf(mimeType: string, mode: RecorderMode): string {
  if (mimeType.includes('mp4')) return mode === 'voice' ? 'm4a' : 'mp4';
  return mimeType.includes('ogg') ? 'ogg' : 'webm';
}

/** The message whose upload has failed. It offers to send the recording again, which would then arrive twice. */
function failedMessageOf(recording: Blob): string | undefined {
  return [...uploadRetryRequests].find(([, { data }]) => data === recording)?.[0];
}

async function sendTake(
  target: SendTarget,
  { blob, duration, mimeType, mode, waveform }: HeldTake,
  signal: AbortSignal,
): Promise<boolean> {
  const wf = await waveform;
  if (signal.aborted) return false;
  const failed = failedMessageOf(blob);
  if (failed !== undefined) cancelUpload(target.dialogId, failed);
  // Belongs to the message, which can be played while it is on its way.
  const localPreviewUrl = URL.createObjectURL(blob);
  const isSent = await uploadAttachment({
    ...target,
    data: blob,
    mimeType,
    fileName: `${mode}_${Date.now()}.${endingOf(mimeType, mode)}`,
    type: mode === 'voice' ? 'voice' : 'video_message',
    meta: { dur: duration, ...(mode === 'voice' && { wf }) },
    localPreviewUrl,
    signal,
  });
  if (!isSent && failedMessageOf(blob) === undefined) URL.revokeObjectURL(localPreviewUrl);
  return isSent;
}

interface Held {
  phase: RecorderPhase | null;
  take: HeldTake | null;
  /** In English. */
  error: string;
}

const nothing: Held = { phase: null, take: null, error: '' };

/** What the recorder sheet shows, and what can be done in it. */
export function useRecorderSheet(target: SendTarget, onClose: () => void) {
  const recorder = useMediaRecorder();
  const { recording, elapsed, interrupted } = recorder;
  const [mode, setMode] = useState<RecorderMode>('voice');
  const [held, setHeld] = useState(nothing);
  const { take } = held;
  /** The one thing that is under way. Whatever comes of it after the sheet has closed is dropped. */
  const running = useRef<AbortController | null>(null);
  useEffect(
    () => () => {
      running.current = null;
    },
    [],
  );

  function close() {
    running.current = null;
    recorder.cancel();
    setHeld(nothing);
    onClose();
  }

  /** `work` gives what has changed, or null when there is nothing left to do here. */
  async function run(
    phase: RecorderPhase,
    work: (signal: AbortSignal) => Promise<Partial<Held> | null>,
  ): Promise<void> {
    if (running.current !== null) return;
    const mine = new AbortController();
    running.current = mine;
    setHeld((now) => ({ ...now, phase, error: '' }));
    const news = await work(mine.signal);
    if (running.current !== mine) return;
    running.current = null;
    if (news === null) close();
    else setHeld((now) => ({ ...now, phase: null, ...news }));
  }

  const record = () =>
    run('starting', async () => {
      try {
        await recorder.start(mode);
        return {};
      } catch (error) {
        return { error: describeRecorderError(error, mode === 'video') };
      }
    });

  const stopRecording = () =>
    run('stopping', async () => {
      try {
        const recorded = await recorder.stop();
        if (recorded !== null && recorded.duration >= SHORTEST_SECONDS) {
          return { take: hold(recorded, mode) };
        }
        return { error: text('That recording was too short. Try recording again.') };
      } catch {
        return { error: text('Could not finish the recording. Please try again.') };
      }
    });

  const sendRecording = () =>
    run('sending', async (signal) => {
      const isSent = take !== null && (await sendTake(target, take, signal).catch(() => false));
      if (isSent) return null;
      if (signal.aborted) return {};
      return { error: text('Could not send. Your recording is still here — try again.') };
    });

  const isDue = recording && (interrupted || elapsed >= recordingLimitSeconds[mode]);
  const stopInTime = useEffectEvent(stopRecording);
  useEffect(() => {
    if (isDue) void stopInTime();
  }, [isDue]);

  return {
    ...recorder,
    ...held,
    mode,
    setMode,
    record,
    stopRecording,
    sendRecording,
    /** The recording stays, to be sent again. */
    cancelSending: () => running.current?.abort(),
    retake: () => setHeld(nothing),
    close,
  };
}

export type RecorderState = ReturnType<typeof useRecorderSheet>;
