import { type RefCallback, useCallback, useId, useRef, useState } from 'react';
import { isAbort } from '@/lib/isAbort';
import { settledWithin } from '@/lib/settledWithin';
import { useBusy } from '@/page/useBusy';
import { findTrueLength } from './trueLength';

export interface Playback {
  playing: boolean;
  /** Seconds. */
  position: number;
  /** Seconds; 0 until it is known. */
  duration: number;
  /** Answers whether it plays: a browser may want a press first. */
  play: () => Promise<boolean>;
  pause: () => void;
  seek: (position: number) => void;
  /** For the `ref` of the element. */
  attach: RefCallback<HTMLMediaElement>;
}

/** Some phones load nothing until it is to be played, in milliseconds. */
const PATIENCE = 1000;

const nothing = { playing: false, position: 0, duration: 0 };

/** Started before that, a recording without a length would be measured while it plays, and stop. */
async function whenKnown(media: HTMLMediaElement | null): Promise<void> {
  if (media === null || media.readyState > 0 || media.error !== null) return;
  const known = ['loadedmetadata', 'error', 'emptied'].map(
    (name) => new Promise((resolve) => media.addEventListener(name, resolve, { once: true })),
  );
  await settledWithin(PATIENCE, Promise.race(known));
}

/** What an audio or video element does, and the handles to it. */
export function usePlayback(): Playback {
  const [state, setState] = useState(nothing);
  const element = useRef<HTMLMediaElement | null>(null);
  const measuring = useRef<Promise<unknown> | null>(null);
  // A new version must not end what somebody hears.
  useBusy(`playback ${useId()}`, state.playing);

  const attach = useCallback((media: HTMLMediaElement | null) => {
    if (media === null) return;
    element.current = media;
    const gone = new AbortController();
    const on = (name: string, run: () => void) =>
      media.addEventListener(
        name,
        // On its way to the end and back it shows places where nobody is.
        () => measuring.current === null && run(),
        { signal: gone.signal },
      );
    const show = (news: Partial<typeof nothing>) => setState((now) => ({ ...now, ...news }));
    on('play', () => show({ playing: true }));
    on('pause', () => show({ playing: false }));
    on('timeupdate', () => show({ position: media.currentTime }));
    on('seeked', () => show({ position: media.currentTime }));
    // A film stands on its last picture; a sound is ready to be heard again.
    const isFilm = media instanceof HTMLVideoElement;
    on('ended', () => show({ playing: false, position: isFilm ? media.currentTime : 0 }));
    on('emptied', () => setState(nothing));
    const measure = async () => {
      const length = findTrueLength(media);
      measuring.current = length;
      const duration = await length;
      measuring.current = null;
      if (!gone.signal.aborted) show({ duration });
    };
    media.addEventListener('loadedmetadata', measure, { signal: gone.signal });
    if (media.readyState > 0) void measure();
    return () => {
      gone.abort();
      media.pause();
      element.current = null;
      measuring.current = null;
      setState(nothing);
    };
  }, []);

  return {
    ...state,
    attach,
    play: async () => {
      await whenKnown(element.current);
      await measuring.current;
      const media = element.current;
      if (media === null) return false;
      try {
        await media.play();
        return true;
      } catch (error) {
        // Somebody pressed pause before it had begun.
        return isAbort(error);
      }
    },
    pause: () => element.current?.pause(),
    seek: (position) => {
      const media = element.current;
      if (media === null || state.duration === 0 || measuring.current !== null) return;
      media.currentTime = Math.min(state.duration, Math.max(0, position));
      setState((now) => ({ ...now, position: media.currentTime }));
    },
  };
}
