import { type RefObject, useEffect, useRef } from 'react';
import { isTextEntryElement } from '@/page/viewport';

/**
 * For what comes after a wait, below all that was there before: it takes the focus, or nobody would hear of it. Whoever
 * writes meanwhile is left alone.
 */
export function useFocusOnArrival<Part extends HTMLElement>(
  arrived: unknown,
): RefObject<Part | null> {
  const part = useRef<Part>(null);
  useEffect(() => {
    if (arrived && !isTextEntryElement(document.activeElement)) part.current?.focus();
  }, [arrived]);
  return part;
}
