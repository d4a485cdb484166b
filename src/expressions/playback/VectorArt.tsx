/*
 * Plays a packed vector animation on a canvas. The file is fetched, unpacked and checked before a
 * player is made from it, and the player goes into state once it reports that it is ready. One
 * effect owns the player for as long as the URL stays the same; another starts, stops or rewinds
 * it.
 */
import type { AnimationItem } from 'lottie-web';
import { useEffect, useRef, useState } from 'react';
import type { ArtProps } from './artProps';

async function loadPlayer(
  url: string,
  container: Element,
  signal: AbortSignal,
): Promise<AnimationItem> {
  const response = await fetch(url, { signal });
  if (!response.ok) throw new Error('Animation unavailable');
  const { readTgsAnimation } = await import('./lottieAnimation');
  const animationData = await readTgsAnimation(await response.blob());
  const { default: lottie } = await import('lottie-web/build/player/lottie_light_canvas');
  // Unpacking and the imports do not heed the signal, so art that has left in the meantime is
  // stopped here, before a player is attached to the container.
  signal.throwIfAborted();
  return lottie.loadAnimation({
    container,
    renderer: 'canvas',
    loop: true,
    autoplay: false,
    animationData,
    rendererSettings: { clearCanvas: true },
  });
}

/** A vector animation. It is shown only on the screen, and takes its player with it when it leaves. */
export function VectorArt({ url, animated, active, replay, label, onError }: ArtProps) {
  const canvas = useRef<HTMLSpanElement>(null);
  const [player, setPlayer] = useState<AnimationItem | null>(null);
  const isPlaying = animated && active;
  // Holds the latest callback, so that a new onError function does not load the animation again.
  const report = useRef(onError);
  useEffect(() => {
    report.current = onError;
  });

  useEffect(() => {
    if (canvas.current === null) return;
    const gone = new AbortController();
    let made: AnimationItem | undefined;
    const fail = () => {
      if (!gone.signal.aborted) report.current?.();
    };
    loadPlayer(url, canvas.current, gone.signal).then((item) => {
      // The cleanup has already run by then and knew of no player, so this one has to be destroyed
      // here.
      if (gone.signal.aborted) return item.destroy();
      made = item;
      item.addEventListener('DOMLoaded', () => !gone.signal.aborted && setPlayer(item));
      item.addEventListener('data_failed', fail);
    }, fail);
    return () => {
      gone.abort();
      made?.destroy();
    };
  }, [url]);

  useEffect(() => {
    // With a replay count above 0, coming back into view also starts from frame 0; with 0, the
    // player resumes where it paused.
    if (replay > 0) {
      if (isPlaying) player?.goToAndPlay(0, true);
      else player?.goToAndStop(0, true);
    } else if (isPlaying) player?.play();
    else player?.pause();
  }, [player, isPlaying, replay]);

  return <span ref={canvas} role="img" aria-label={label} />;
}
