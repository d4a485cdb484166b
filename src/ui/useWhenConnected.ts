import { useEffectEvent, useLayoutEffect } from 'react';
import { onPageEvent } from '@/lib/pageEvents';

/** Runs with each connection, while something has failed that may have been for want of one. */
export function useWhenConnected(hasFailed: boolean, tryAgain: () => void): void {
  const run = useEffectEvent(tryAgain);
  // As soon as the failure shows: the connection may be back before an effect would listen.
  useLayoutEffect(
    () => (hasFailed ? onPageEvent('osmire:connected', () => run()) : undefined),
    [hasFailed],
  );
}
