import { maxAttachmentBytes } from '@/crypto/protocol/envelopes/attachment';
import { text } from '@/i18n/text';
import {
  type MediaEdits,
  type MediaInfo,
  trimmedDuration,
  trimmedEnd,
} from '@/media/editor/mediaEdits';
import { PrepareError } from '@/media/editor/prepareError';

const SLICE_MS = 300;
const STALLED_MS = 15_000;
const SHORTEST_LIMIT_MS = 30_000;
const WATCH_MS = 500;
/** Stopped at once, a recorder drops the pictures that it has not encoded yet: it must have nothing more to say. */
const QUIET_MS = 1500;
const ASK_MS = 250;

interface CanvasRecording {
  recorder: MediaRecorder;
  /** It stands where the kept part begins. */
  video: HTMLVideoElement;
  info: MediaInfo;
  edits: MediaEdits;
  /** Puts the present picture of the video onto the canvas. */
  draw: () => void;
  signal: AbortSignal;
  onProgress: (fraction: number) => void;
}

/**
 * Records the kept part of a video while it plays. A hidden page draws nothing, and the recording would go on with a
 * frozen picture: both rest until the page is back.
 */
export function recordCanvas(recording: CanvasRecording): Promise<Blob[]> {
  const { recorder, video, info, edits, draw, signal, onProgress } = recording;
  const length = trimmedDuration(info, edits);
  const end = trimmedEnd(info, edits);
  const limit = Math.max(SHORTEST_LIMIT_MS, length * 1500);
  const chunks: Blob[] = [];
  let bytes = 0;
  const over = new AbortController();

  const recorded = new Promise<Blob[]>((resolve, reject) => {
    const fail = (message: string, code: PrepareError['code']) =>
      reject(new PrepareError(message, code));
    let frame = 0;
    let isComplete = false;
    let flush: ReturnType<typeof setInterval> | undefined;
    let quiet = 0;

    const play = () =>
      video.play().catch(() => {
        // Pausing interrupts a video that is about to play.
        if (document.hidden || over.signal.aborted) return;
        fail(text('Could not play this video for editing.'), 'FAILED');
      });

    function finish() {
      isComplete = true;
      draw();
      video.pause();
      if (recorder.state === 'recording') recorder.pause();
      quiet = 0;
      flush = setInterval(() => {
        quiet += ASK_MS;
        // A slow device may still be busy with the first picture.
        if (quiet >= (chunks.length > 0 ? QUIET_MS : STALLED_MS)) {
          clearInterval(flush);
          recorder.stop();
        } else recorder.requestData();
      }, ASK_MS);
    }

    function drawFrame() {
      draw();
      onProgress(length > 0 ? Math.min(1, (video.currentTime - edits.trimStart) / length) : 1);
      if (video.currentTime >= end || video.ended) finish();
      else frame = requestAnimationFrame(drawFrame);
    }

    let waited = 0;
    let still = 0;
    let position = -1;
    /** Counts the time in which the page was seen. */
    function watch() {
      if (document.hidden || isComplete) return;
      waited += WATCH_MS;
      still = video.currentTime === position ? still + WATCH_MS : 0;
      position = video.currentTime;
      if (still > STALLED_MS) {
        fail(text('Video playback stalled. Keep the app open or send the original.'), 'TIMED_OUT');
      } else if (waited > limit) fail(text('Video preparation timed out.'), 'TIMED_OUT');
    }

    function followPage() {
      if (isComplete) return;
      if (document.hidden) {
        video.pause();
        if (recorder.state === 'recording') recorder.pause();
      } else {
        if (recorder.state === 'paused') recorder.resume();
        void play();
      }
    }

    recorder.ondataavailable = ({ data }) => {
      if (data.size === 0) return;
      quiet = 0;
      chunks.push(data);
      bytes += data.size;
      if (bytes > maxAttachmentBytes) {
        fail(text('The prepared video is too large. Choose a lower quality.'), 'TOO_LARGE');
      }
    };
    recorder.onerror = () => fail(text('Video preparation failed. Try another quality.'), 'FAILED');
    recorder.onstop = () => {
      if (!isComplete) fail(text('Video preparation failed. Try another quality.'), 'FAILED');
      else if (chunks.length === 0) fail(text('The prepared video is empty.'), 'FAILED');
      else resolve(chunks);
    };

    const timer = setInterval(watch, WATCH_MS);
    over.signal.addEventListener('abort', () => {
      clearInterval(timer);
      clearInterval(flush);
      cancelAnimationFrame(frame);
    });
    signal.addEventListener('abort', () => reject(signal.reason), { signal: over.signal });
    document.addEventListener('visibilitychange', followPage, { signal: over.signal });
    draw();
    recorder.start(SLICE_MS);
    followPage();
    frame = requestAnimationFrame(drawFrame);
  });
  return recorded.finally(() => {
    over.abort();
    recorder.onstop = null;
    if (recorder.state !== 'inactive') recorder.stop();
  });
}
