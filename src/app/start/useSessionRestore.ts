import { useLayoutEffect, useState } from 'react';
import { restoreSession } from './sessionRestore';

/** People who are known on this device see their chats at once, and no empty screen before. */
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
