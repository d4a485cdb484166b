/*
 * Opens a camera stream while the window is open and the page is not covered, and makes files from
 * it. One effect owns the stream: a change of facing, closing or a cover runs its cleanup, which
 * discards a running recording and empties the state. Photos are drawn from the video element,
 * while videos come from a StreamRecorder on the stream. Both wait for something asynchronous, so
 * they compare the stream they began with to current before they call onTaken.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { text } from '@/i18n/text';
import { describeRecorderError } from '@/media/record/describeRecorderError';
import { openStream } from '@/media/record/openStream';
import { pickRecorderMimeType } from '@/media/record/recorderModes';
import { StreamRecorder } from '@/media/record/streamRecorder';
import { usePageCovered } from '@/page/pageCover';
import { toast } from '@/ui/overlays/toast';

const SLICE_MS = 200;
const CLOCK_MS = 250;
const AUDIO_BITS = 128_000;
const VIDEO_BITS = 4_000_000;
const LONGEST_SECONDS = 60;
const SHORTEST_SECONDS = 0.5;
const PHOTO_QUALITY = 0.92;

type Facing = 'environment' | 'user';

const constraints = (facingMode: Facing): MediaStreamConstraints => ({
  audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true },
  video: {
    facingMode,
    width: { ideal: 1920, max: 1920 },
    height: { ideal: 1080, max: 1080 },
    frameRate: { ideal: 30, max: 30 },
  },
});

/** The present picture; from the front camera as in a mirror, which is how people saw themselves. */
async function photograph(video: HTMLVideoElement, isMirrored: boolean): Promise<Blob | null> {
  const { videoWidth: width, videoHeight: height } = video;
  // The element has no frame yet, so there is nothing to draw.
  if (width === 0) return null;
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d');
  // Puts x at width - x: with a width of 320, what was at 20 lands at 300.
  if (isMirrored) context?.setTransform(-1, 0, 0, 1, width, 0);
  context?.drawImage(video, 0, 0);
  return new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', PHOTO_QUALITY));
}

/** The camera while `open`: its picture for `video`, and what can be taken with it. */
export function useCamera(open: boolean, onTaken: (file: File) => void) {
  const [facing, setFacing] = useState<Facing>('environment');
  const [stream, setStream] = useState<MediaStream | null>(null);
  /** An open camera shows nothing at first, and nothing can be taken of it. */
  const [hasPicture, setHasPicture] = useState(false);
  /** Of the video that is being recorded. */
  const [seconds, setSeconds] = useState<number | null>(null);
  /** In English. */
  const [status, setStatus] = useState('');
  const video = useRef<HTMLVideoElement>(null);
  // The same stream as in the state, but readable after an await, when the state in a closure may
  // be old.
  const current = useRef<MediaStream | null>(null);
  const recorder = useRef<StreamRecorder | null>(null);
  // Keeps a second tap from taking another photo while the first is still being encoded.
  const isTaking = useRef(false);
  const isRecording = seconds !== null;
  // Many phones run one camera at a time, and a call wants it. What was recorded until then is kept first.
  const isLent = usePageCovered() && !isRecording;
  // A cover during a recording changes nothing until seconds is null again; then this turns false
  // and the camera is let go.
  const isOn = open && !isLent;

  function discardRecording() {
    recorder.current?.discard();
    recorder.current = null;
    setSeconds(null);
  }

  // Lets the cleanup call discardRecording without making it a dependency, which would reopen the
  // camera on each render.
  const discard = useEffectEvent(discardRecording);
  useEffect(() => {
    if (!isOn) return;
    const over = new AbortController();
    const show = (next: MediaStream | null) => {
      current.current = next;
      // A new stream has to show its own first frame before the shutter is enabled again.
      setHasPicture(false);
      setStream(next);
    };
    setStatus('');
    openStream([constraints(facing)], over.signal).then(show, (error) => {
      // Closing or flipping while the camera is being opened is no failure to tell anyone about.
      if (over.signal.aborted) return;
      const reason = describeRecorderError(error, true);
      toast.error('Camera unavailable', reason);
      setStatus(reason);
    });
    return () => {
      discard();
      over.abort();
      show(null);
    };
  }, [isOn, facing]);

  useEffect(() => {
    if (video.current) video.current.srcObject = stream;
  }, [stream]);

  async function takeCameraPhoto() {
    if (video.current === null || stream === null || isTaking.current) return;
    isTaking.current = true;
    const photo = await photograph(video.current, facing === 'user');
    isTaking.current = false;
    // Null if there was no frame or the encoding failed. A different stream means the camera was
    // closed or flipped meanwhile, and the photo is dropped.
    if (photo === null || current.current !== stream) return;
    onTaken(new File([photo], `photo_${Date.now()}.jpg`, { type: 'image/jpeg' }));
  }

  function startCameraRecording() {
    if (stream === null || !('MediaRecorder' in window)) {
      toast.error('Video recording unavailable', 'This browser cannot record video in the camera.');
      setStatus(
        text('This browser cannot record video. You can still choose a video from your library.'),
      );
      return;
    }
    try {
      recorder.current = new StreamRecorder(stream, {
        mimeType: pickRecorderMimeType('video'),
        audioBitsPerSecond: AUDIO_BITS,
        videoBitsPerSecond: VIDEO_BITS,
        sliceMs: SLICE_MS,
        onInterrupted: (hasFailed) => {
          // An interruption without a failure keeps what was recorded so far, as if the shutter
          // had been let go.
          if (!hasFailed) return void finishCameraRecording();
          discardRecording();
          toast.error(
            'Video recording failed',
            'Try recording again, or choose a video from your library.',
          );
          setStatus(text('Recording stopped unexpectedly. The camera is still on — try again.'));
        },
      });
      // Any number makes isRecording true, which starts the clock below and keeps a cover from
      // taking the camera.
      setSeconds(0);
    } catch {
      toast.error(
        'Video recording unavailable',
        'Close the camera and try again, or choose a video from your library.',
      );
      setStatus(text('Video recording is unavailable. Try choosing a video from your library.'));
    }
  }

  async function finishCameraRecording() {
    const finished = recorder.current;
    if (finished === null) return;
    // Cleared before the await, so letting go after the time limit, or another tick of the clock,
    // finds null and does not stop the recorder twice.
    recorder.current = null;
    const length = finished.seconds;
    try {
      const recorded = await finished.stop();
      // The cleanup has already reset seconds when the stream is no longer the same.
      if (current.current !== stream) return;
      setSeconds(null);
      // Too short or empty is dropped without a notice, and the camera stays open for another try.
      if (length < SHORTEST_SECONDS || recorded.size === 0) return;
      const type = recorded.type || 'video/webm';
      // The type may carry codecs, as in video/webm;codecs=vp8, so it is searched and not
      // compared.
      const ending = type.includes('mp4') ? 'mp4' : 'webm';
      onTaken(new File([recorded], `video_${Date.now()}.${ending}`, { type }));
    } catch {
      setSeconds(null);
      toast.error('Video recording failed', 'Try recording again.');
    }
  }

  const finishInTime = useEffectEvent(finishCameraRecording);
  useEffect(() => {
    if (!isRecording) return;
    const clock = setInterval(() => {
      const length = recorder.current?.seconds;
      // The recorder is already taken while stop() is still running, though seconds is not yet
      // null.
      if (length === undefined) return;
      // Four ticks a second, but 12.25 and 12.75 both give 12, so the number shown changes once a
      // second. The limit is checked against the exact length.
      setSeconds(Math.floor(length));
      if (length >= LONGEST_SECONDS) void finishInTime();
    }, CLOCK_MS);
    return () => clearInterval(clock);
  }, [isRecording]);

  return {
    video,
    isReady: stream !== null && hasPicture,
    showsPicture: () => setHasPicture(true),
    isMirrored: facing === 'user',
    seconds,
    status,
    flip: () => setFacing(facing === 'user' ? 'environment' : 'user'),
    takeCameraPhoto,
    startCameraRecording,
    finishCameraRecording,
    discardRecording,
  };
}
