import { useEffect, useRef } from 'react';
import { registerBackHandler } from './backNavigation';

/** While `active`, back (Escape, the system gesture, Telegram's button) runs the latest `handler`. */
export function useBackHandler(active: boolean, handler: () => void, priority = 100): void {
  const latest = useRef(handler);
  useEffect(() => {
    latest.current = handler;
  });
  useEffect(() => {
    if (!active) return;
    return registerBackHandler(() => latest.current(), priority);
  }, [active, priority]);
}
