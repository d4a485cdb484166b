import { type RefObject, useEffect, useState, useSyncExternalStore } from 'react';
import { usePerfStore } from '@/appearance/perfStore';
import { usePageVisible } from '@/page/usePageVisible';

const NEAR_SCREEN = '40px';

type Watch = (isVisible: boolean) => void;
const watches = new Map<Element, Watch>();
let observer: IntersectionObserver | undefined;

function watchVisibility(element: Element, watch: Watch): () => void {
  observer ??= new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) watches.get(target)?.(isIntersecting);
    },
    // The second margin reaches into the lists that scroll.
    { rootMargin: NEAR_SCREEN, scrollMargin: NEAR_SCREEN } as IntersectionObserverInit,
  );
  watches.set(element, watch);
  observer.observe(element);
  return () => {
    watches.delete(element);
    observer?.unobserve(element);
  };
}

/** Whether the element is on the screen, or close to it. */
export function useVisible(element: RefObject<Element | null>): boolean {
  const [isVisible, setVisible] = useState(false);
  useEffect(() => {
    if (element.current !== null) return watchVisibility(element.current, setVisible);
  }, [element]);
  return isVisible;
}

const reducedMotion = matchMedia('(prefers-reduced-motion: reduce)');

function onReducedMotion(notify: () => void): () => void {
  reducedMotion.addEventListener('change', notify);
  return () => reducedMotion.removeEventListener('change', notify);
}

/** Whether art may play now: on the screen, in a page that is seen, with motion on. */
export function useCanPlay(isVisible: boolean): boolean {
  const isPageVisible = usePageVisible();
  const isReduced = useSyncExternalStore(onReducedMotion, () => reducedMotion.matches);
  const hasMotion = usePerfStore((state) => state.motion);
  return isVisible && isPageVisible && !isReduced && hasMotion;
}
