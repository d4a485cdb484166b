/*
 * Measures the bars and writes the space they take into a CSS variable on the screen's element,
 * again whenever their size changes, until they are hidden or unmounted.
 */
import { type RefObject, useLayoutEffect } from 'react';

const GAP = 12;

/** The messages scroll beneath the bars; this keeps the first ones from being hidden under them. */
export function useHeaderReserve(
  screen: RefObject<HTMLElement | null>,
  bars: RefObject<HTMLElement | null>,
  isShown: boolean,
): void {
  useLayoutEffect(() => {
    const { current: root } = screen;
    const { current: measured } = bars;
    if (!isShown || root === null || measured === null) return;
    const measure = () => {
      // Bars 8 pixels down and 56 high reserve 8 + 56 + 12 = 76 pixels.
      const height = measured.offsetTop + measured.offsetHeight + GAP;
      root.style.setProperty('--chat-header-reserve', `${height}px`);
    };
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(measured);
    return () => {
      sizes.disconnect();
      root.style.removeProperty('--chat-header-reserve');
    };
  }, [screen, bars, isShown]);
}
