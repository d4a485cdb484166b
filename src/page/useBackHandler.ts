import { useLayoutEffect, useRef } from 'react';
import { registerBackHandler } from './backNavigation';

/**
 * While `active`, back (Escape, the system gesture, Telegram's button) runs the latest `handler`. From the moment on in
 * which the overlay is seen: on a slow device, a quick Escape would leave what lies under it.
 */
export function useBackHandler(active: boolean, handler: () => void, priority = 100): void {
  const latest = useRef(handler);
  useLayoutEffect(() => {
    latest.current = handler;
  });
  useLayoutEffect(() => {
    if (!active) return;
    return registerBackHandler(() => latest.current(), priority);
  }, [active, priority]);
}
