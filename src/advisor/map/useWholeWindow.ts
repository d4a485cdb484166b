import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useFullScreen } from '@/media/player/fullScreen';
import { useBackHandler } from '@/page/useBackHandler';

/**
 * Shows something on the whole screen, or over the whole window where the browser refuses. Its panes clip whatever
 * stands in them, so the element itself moves out of them and comes back; what it shows does not begin anew.
 */
export function useWholeWindow(className: string) {
  const place = useRef<HTMLDivElement>(null);
  const [host] = useState(() => {
    const element = document.createElement('div');
    element.className = className;
    return element;
  });
  const frame = useRef<Element>(host);
  const isFullScreen = useFullScreen(frame);
  const [isLaidOver, setLaidOver] = useState(false);

  useLayoutEffect(() => {
    const focused = host.contains(document.activeElement) ? document.activeElement : null;
    host.toggleAttribute('data-laid-over', isLaidOver);
    (isLaidOver ? document.body : place.current)?.append(host);
    // Whatever is moved loses the focus.
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  }, [host, isLaidOver]);
  useEffect(
    () => () => {
      if (document.fullscreenElement === host) void document.exitFullscreen();
      host.remove();
    },
    [host],
  );
  useBackHandler(isLaidOver, () => setLaidOver(false));

  async function toggle() {
    if (isLaidOver) return setLaidOver(false);
    try {
      if (isFullScreen) await document.exitFullscreen();
      else await host.requestFullscreen();
    } catch {
      setLaidOver(!isFullScreen);
    }
  }
  return { place, host, isWhole: isFullScreen || isLaidOver, toggle };
}
