/*
 * Switches full screen on and off for a frame, and tells a component whether that frame has it.
 * The two halves share nothing but the document: the hook listens to its event, so leaving with
 * Escape is noticed, too.
 */
import { useEffect, useState } from 'react';

/** On iPhones only the video itself can have the whole screen. */
type PhoneVideo = HTMLVideoElement & { webkitEnterFullscreen?: () => void };

export function useFullScreen(frame: { readonly current: Element | null }): boolean {
  const [isFull, setFull] = useState(false);
  useEffect(() => {
    // With nothing in full screen and no frame mounted, both sides are null; the first test keeps
    // that from counting as full.
    const follow = () =>
      setFull(document.fullscreenElement !== null && document.fullscreenElement === frame.current);
    document.addEventListener('fullscreenchange', follow);
    return () => document.removeEventListener('fullscreenchange', follow);
  }, [frame]);
  return isFull;
}

export async function toggleFullScreen(frame: Element, video: PhoneVideo): Promise<void> {
  try {
    // Another element in full screen counts as well: a press then leaves it, and the frame has to
    // be asked for again.
    if (document.fullscreenElement !== null) await document.exitFullscreen();
    else await frame.requestFullscreen();
  } catch {
    try {
      video.webkitEnterFullscreen?.();
    } catch {
      // Then it stays as it is.
    }
  }
}
