import { useEffect, useEffectEvent } from 'react';
import { onPageEvent } from '@/lib/pageEvents';

/** Runs with each connection, while something has failed that may have been for want of one. */
export function useWhenConnected(hasFailed: boolean, tryAgain: () => void): void {
  const run = useEffectEvent(tryAgain);
  useEffect(
    () => (hasFailed ? onPageEvent('osmire:connected', () => run()) : undefined),
    [hasFailed],
  );
}
