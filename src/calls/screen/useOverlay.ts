import { type RefObject, useEffect, useId } from 'react';
import { coverPage } from '@/page/pageCover';
import { isTopmostDialog, lockBodyScroll, unlockBodyScroll } from '@/ui/overlays/scrollLock';
import { tabStops, wrapTab } from '@/ui/overlays/wrapTab';
import { useLatest } from '@/ui/useLatest';

/**
 * What a layer over the whole app needs: the page behind stands still, the focus stays inside and finds its way back.
 * Each `view` brings buttons of its own, of which the first gets the focus. `stepAside` makes it small for somebody who
 * opens a conversation from the news above it.
 */
export function useOverlay(
  overlay: RefObject<HTMLElement | null>,
  view: string,
  stepAside?: () => void,
): void {
  const id = useId();
  const uncover = useLatest(() => stepAside?.());
  useEffect(() => coverPage(uncover), [uncover]);
  useEffect(() => {
    const before = document.activeElement;
    lockBodyScroll(id);
    const keepInside = (event: KeyboardEvent) => {
      if (event.key === 'Tab' && overlay.current && isTopmostDialog(id)) {
        wrapTab(event, overlay.current);
      }
    };
    window.addEventListener('keydown', keepInside);
    return () => {
      window.removeEventListener('keydown', keepInside);
      unlockBodyScroll(id);
      if (before instanceof HTMLElement && before.isConnected) before.focus();
    };
  }, [id, overlay]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each view brings its own buttons
  useEffect(() => {
    const frame = requestAnimationFrame(() => {
      const panel = overlay.current;
      if (panel !== null) (tabStops(panel)[0] ?? panel).focus({ preventScroll: true });
    });
    return () => cancelAnimationFrame(frame);
  }, [view, overlay]);
}
