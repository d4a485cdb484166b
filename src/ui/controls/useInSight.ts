import { type RefObject, useEffect, useRef } from 'react';

/** For an error that stands far from the button that was pressed. */
export function useInSight<Part extends HTMLElement>(error: unknown): RefObject<Part | null> {
  const part = useRef<Part>(null);
  useEffect(() => {
    if (error) part.current?.scrollIntoView({ block: 'center' });
  }, [error]);
  return part;
}
