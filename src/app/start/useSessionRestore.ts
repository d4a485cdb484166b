import { useLayoutEffect, useState } from 'react';
import { restoreSession } from './sessionRestore';

/** Runs `restoreSession` before the first paint: an account that this device knows is in by then. */
export function useSessionRestore(enabled = true): void {
  const [, setRestoring] = useState(false);
  useLayoutEffect(() => {
    if (!enabled) return;
    const stop = restoreSession();
    // Components hear of changed stores only after the first paint, of this before it.
    setRestoring(true);
    return stop;
  }, [enabled]);
}
