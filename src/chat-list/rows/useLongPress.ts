import { type MouseEvent, type PointerEvent, useEffect, useRef } from 'react';
import { hapticMedium } from '@/ui/haptics';
import { useLatest } from '@/ui/useLatest';

const HOLD_MS = 420;
const MAX_DRIFT = 8;
/** How long after a hold, and after its finger has left, what browsers send for a tap is its echo. */
const ECHO_MS = 700;

/** Runs `onLongPress` for a held finger and for a right click, and keeps the hold from counting as a click too. */
export function useLongPress(onLongPress: () => void) {
  const act = useLatest(onLongPress);
  const start = useRef<{ x: number; y: number } | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const lastFire = useRef(Number.NEGATIVE_INFINITY);
  const isHeld = useRef(false);
  const isMouse = useRef(false);
  useEffect(() => () => clearTimeout(timer.current), []);

  const isEcho = () => performance.now() - lastFire.current < ECHO_MS;
  function cancel() {
    clearTimeout(timer.current);
    start.current = null;
  }
  function lift() {
    cancel();
    if (isHeld.current) lastFire.current = performance.now();
    isHeld.current = false;
  }
  function fire() {
    // Some devices call for the context menu sooner: once is enough.
    clearTimeout(timer.current);
    isHeld.current = start.current !== null;
    // What a mouse sends after a right click is another press.
    if (!isMouse.current) lastFire.current = performance.now();
    hapticMedium();
    act();
  }
  return {
    onPointerDown: ({ pointerType, clientX: x, clientY: y }: PointerEvent) => {
      isMouse.current = pointerType === 'mouse';
      if (isMouse.current) return;
      clearTimeout(timer.current);
      start.current = { x, y };
      timer.current = setTimeout(fire, HOLD_MS);
    },
    onPointerMove: ({ clientX, clientY }: PointerEvent) => {
      if (start.current === null) return;
      const { x, y } = start.current;
      if (Math.abs(clientX - x) > MAX_DRIFT || Math.abs(clientY - y) > MAX_DRIFT) cancel();
    },
    onPointerUp: lift,
    onPointerCancel: lift,
    onMouseDown: (event: MouseEvent) => {
      if (!isEcho()) return;
      // The menu that has just opened would take it for a press beside it.
      event.preventDefault();
      event.stopPropagation();
    },
    onClick: (event: MouseEvent) => {
      if (!isEcho()) return;
      event.preventDefault();
      event.stopPropagation();
    },
    onContextMenu: (event: MouseEvent) => {
      event.preventDefault();
      if (!isEcho()) fire();
    },
  };
}
