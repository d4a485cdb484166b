import { type RefObject, useEffect, useState } from 'react';

const REST_MS = 500;

/** True once the element has stayed in view for a moment: what only flies past asks the server for nothing. */
export function useRestsOnScreen(element: RefObject<Element | null>): boolean {
  const [rests, setRests] = useState(false);
  useEffect(() => {
    if (element.current === null) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const observer = new IntersectionObserver((entries) => {
      clearTimeout(timer);
      if (entries.at(-1)?.isIntersecting) timer = setTimeout(() => setRests(true), REST_MS);
      else setRests(false);
    });
    observer.observe(element.current);
    return () => {
      clearTimeout(timer);
      observer.disconnect();
    };
  }, [element]);
  return rests;
}
