/*
 * Steers a video element and mirrors its state for rendering. `toggle` and `seek` give orders to
 * the element, and its events then report back through `handlers`, so `isPlaying` also follows a
 * pause that `checkEnd` caused. The caller has to attach `element` and `handlers`, and call
 * `checkEnd` during playback.
 */
import { useRef, useState } from 'react';
import { text } from '@/i18n/text';
import { isAbort } from '@/lib/isAbort';
import { type MediaEdits, type MediaInfo, trimmedEnd } from './mediaEdits';

/** The video that the editor draws: it plays the kept part, without sound. */
export function usePreviewVideo(info: MediaInfo, edits: MediaEdits) {
  const element = useRef<HTMLVideoElement>(null);
  const [isReady, setReady] = useState(false);
  const [isPlaying, setPlaying] = useState(false);
  const [position, setPosition] = useState(edits.trimStart);
  /** Rises with every picture that a paused video has found. */
  const [seeks, setSeeks] = useState(0);
  const [error, setError] = useState('');
  const end = trimmedEnd(info, edits);

  function seek(to: number) {
    // Set at once, so the slider need not wait for the element.
    setPosition(to);
    if (element.current) element.current.currentTime = to;
  }

  function toggle() {
    const video = element.current;
    if (video === null) return;
    if (isPlaying) {
      video.pause();
      return;
    }
    // Outside the kept part, playing starts over: with 20 to 30 kept, a position of 30 goes back
    // to 20.
    if (position < edits.trimStart || position >= end) seek(edits.trimStart);
    setError('');
    video.play().catch((reason: unknown) => {
      // A pause before playback has begun rejects `play` with an abort, which is no failure.
      if (!isAbort(reason)) setError(text('Could not preview this video.'));
    });
  }

  return {
    element,
    isReady,
    isPlaying,
    position,
    seeks,
    error,
    seek,
    toggle,
    /** With every picture while it plays. */
    checkEnd() {
      const video = element.current;
      if (video && video.currentTime >= end) video.pause();
    },
    handlers: {
      onLoadedData() {
        setReady(true);
        seek(edits.trimStart);
      },
      onSeeked: () => setSeeks((count) => count + 1),
      onPlay: () => setPlaying(true),
      onPause: () => setPlaying(false),
      onEnded: () => setPlaying(false),
      onTimeUpdate: () => setPosition(element.current?.currentTime ?? 0),
      onError: () =>
        setError(text('This video could not be previewed. Send the original instead.')),
    },
  };
}
