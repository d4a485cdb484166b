/*
 * Measures a div through the ref that the caller attaches: first in a layout effect, so that the
 * real size replaces the initial zeros before paint, then each time the observer reports a change.
 */
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import type { Size } from './callTileLayout';

/** The size of an element, known before it is painted for the first time. */
export function useElementSize(): [RefObject<HTMLDivElement | null>, Size] {
  const ref = useRef<HTMLDivElement>(null);
  const [size, setSize] = useState<Size>({ width: 0, height: 0 });
  useLayoutEffect(() => {
    const element = ref.current;
    // The effect runs once, so the div must be there on the first render.
    if (element === null) return;
    setSize({ width: element.clientWidth, height: element.clientHeight });
    const observer = new ResizeObserver(([entry]) => {
      if (entry) setSize({ width: entry.contentRect.width, height: entry.contentRect.height });
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [ref, size];
}
