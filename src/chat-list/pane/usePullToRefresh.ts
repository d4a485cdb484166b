import { type PointerEvent, type RefObject, useRef, useState } from 'react';

const STRETCH = 0.45;
const FARTHEST = 80;
const ENOUGH = 52;
/** Where the sign stands while the list is read. */
const HELD = 40;

/**
 * Pulling the list down reads it again. Where it stands at its top, the stylesheet leaves downward moves to the page
 * (`touch-action`); browsers would end the gesture after its first pixels.
 */
export function usePullToRefresh(
  scroller: RefObject<HTMLElement | null>,
  refresh: () => Promise<unknown>,
) {
  const startY = useRef<number | null>(null);
  const [distance, setDistance] = useState(0);

  async function end() {
    if (startY.current === null) return;
    startY.current = null;
    if (distance > ENOUGH) {
      setDistance(HELD);
      await refresh().catch(() => undefined);
    }
    setDistance(0);
  }
  const handlers = {
    onPointerDown: ({ pointerType, clientY }: PointerEvent) => {
      if (pointerType === 'touch' && scroller.current?.scrollTop === 0) startY.current = clientY;
    },
    onPointerMove: ({ clientY }: PointerEvent) => {
      if (startY.current === null) return;
      const pulled = Math.max(0, (clientY - startY.current) * STRETCH);
      setDistance(Math.min(FARTHEST, pulled));
    },
    onPointerUp: end,
    onPointerCancel: end,
  };
  return { distance, handlers };
}
