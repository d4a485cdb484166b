/*
 * Runs one recording from opening the devices to the finished blob, and mirrors its state for
 * drawing. Each call of `start` makes an attempt, kept in a ref, whose abort signal closes the
 * stream, the level meter and the clock. `stop` hands over the take and `cancel` throws it away;
 * both end at rest. After every wait, the attempt is compared with the current one, so that a late
 * result cannot disturb a newer recording.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { retypeMediaBlob } from '@/media/load/mediaTypes';
import { followLevel } from './followLevel';
import { openStream } from './openStream';
import { pickRecorderMimeType, type RecorderMode, recorderConstraints } from './recorderModes';
import { StreamRecorder } from './streamRecorder';

const SLICE_MS = 250;
/**
 * Shorter than a second, so that the whole seconds shown lag little behind.
 */
const CLOCK_MS = 200;
const AUDIO_BITS = 192_000;
const VIDEO_BITS = 3_000_000;

export interface RecordedTake {
  blob: Blob;
  /** Seconds, without the pauses. */
  duration: number;
  mimeType: string;
}

/**
 * Lives from the request for the devices on; stream and recorder are null until these have opened.
 */
interface Attempt {
  over: AbortController;
  stream: MediaStream | null;
  recorder: StreamRecorder | null;
  isStopping: boolean;
}

const atRest = {
  recording: false,
  paused: false,
  /** Something else has ended the recording. What there is until then can be had from `stop`. */
  interrupted: false,
  /** Whole seconds. */
  elapsed: 0,
  /** How loud it has been lately, from 0 to 1 each, the newest last. */
  levels: Array<number>(40).fill(0),
};

/** Records one thing at a time with microphone and camera, which are closed again whatever happens. */
export function useMediaRecorder() {
  const [shown, setShown] = useState(atRest);
  const current = useRef<Attempt | null>(null);

  const cancel = useCallback(() => {
    const attempt = current.current;
    // Emptied first, so that a `start` or `stop` still waiting finds its attempt no longer
    // current.
    current.current = null;
    attempt?.recorder?.discard();
    attempt?.over.abort();
    setShown(atRest);
  }, []);
  // Unmounting closes the devices as well.
  useEffect(() => cancel, [cancel]);

  const start = useCallback(
    async (mode: RecorderMode): Promise<MediaStream> => {
      if (current.current !== null) throw new Error('Recorder is already active');
      if (!('mediaDevices' in navigator && 'MediaRecorder' in window)) {
        throw new Error('Media recording is not supported by this browser');
      }
      const over = new AbortController();
      const attempt: Attempt = { over, stream: null, recorder: null, isStopping: false };
      // Set before the first wait: a second call while the browser still asks for permission is
      // refused.
      current.current = attempt;
      const show = (news: Partial<typeof atRest>) => {
        if (!over.signal.aborted) setShown((now) => ({ ...now, ...news }));
      };
      try {
        const stream = await openStream(recorderConstraints[mode], over.signal);
        const recorder = new StreamRecorder(stream, {
          mimeType: pickRecorderMimeType(mode),
          audioBitsPerSecond: AUDIO_BITS,
          ...(mode === 'video' && { videoBitsPerSecond: VIDEO_BITS }),
          sliceMs: SLICE_MS,
          // Only raises the flag. The attempt stays current, so that `stop` can still fetch what
          // was recorded.
          onInterrupted: () => show({ interrupted: true }),
        });
        attempt.stream = stream;
        attempt.recorder = recorder;
        followLevel(stream, over.signal, (level) => {
          if (recorder.isPaused || over.signal.aborted) return;
          // The oldest reading leaves as the newest enters. With one about every 80 ms, 40 of them
          // cover a little over 3 seconds.
          setShown((now) => ({ ...now, levels: [...now.levels.slice(1), level] }));
        });
        // During a phone call nothing is heard. Whoever speaks on afterwards sees that it waits for them.
        for (const track of stream.getAudioTracks()) {
          track.addEventListener('mute', () => {
            recorder.pause();
            show({ paused: recorder.isPaused });
          });
        }
        const clock = setInterval(() => show({ elapsed: Math.floor(recorder.seconds) }), CLOCK_MS);
        over.signal.addEventListener('abort', () => clearInterval(clock));
        setShown({ ...atRest, recording: true });
        return stream;
      } catch (error) {
        // After a cancel the current attempt is null or a newer one, which must not be ended here.
        if (current.current === attempt) cancel();
        throw error;
      }
    },
    [cancel],
  );

  const togglePause = useCallback(() => {
    const attempt = current.current;
    if (!attempt?.recorder || attempt.isStopping) return;
    const { recorder } = attempt;
    if (recorder.isPaused) recorder.resume();
    else recorder.pause();
    // Read back from the recorder, which ignores a pause or resume once the recording is over.
    setShown((now) => ({ ...now, paused: recorder.isPaused }));
  }, []);

  const stop = useCallback(async (): Promise<RecordedTake | null> => {
    const attempt = current.current;
    // Nothing has been recorded while the devices are still opening, so this only withdraws the
    // request.
    if (!attempt?.recorder) {
      cancel();
      return null;
    }
    // The first call brings the take; a second one gets null and leaves it alone.
    if (attempt.isStopping) return null;
    attempt.isStopping = true;
    const { recorder, stream } = attempt;
    const isVideo = stream !== null && stream.getVideoTracks().length > 0;
    try {
      const blob = await retypeMediaBlob(
        await recorder.stop(),
        isVideo ? 'video_message' : 'voice',
        isVideo ? 'video/webm' : 'audio/webm',
      );
      // The recorder's clock stands still from the moment of stopping: 12.4 seconds stay 12.4,
      // however long the last data took to come.
      return blob.size === 0 ? null : { blob, duration: recorder.seconds, mimeType: blob.type };
    } finally {
      if (current.current === attempt) cancel();
    }
  }, [cancel]);

  // Keeps its identity between drawings, on which LivePicture relies to set its stream just once.
  const getStream = useCallback(() => current.current?.stream ?? null, []);
  return { ...shown, start, stop, togglePause, cancel, getStream };
}
