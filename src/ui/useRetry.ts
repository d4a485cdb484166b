import { useEffect, useEffectEvent } from 'react';
import { useWhenConnected } from './useWhenConnected';

/** In milliseconds. */
const RETRY_AFTER = 15_000;

/** Tries again by itself what has failed: with each connection, and after a while, since it may be the server's fault. */
export function useRetry(hasFailed: boolean, tryAgain: () => void): void {
  useWhenConnected(hasFailed, tryAgain);
  const run = useEffectEvent(tryAgain);
  useEffect(() => {
    if (!hasFailed) return;
    const timer = setTimeout(() => run(), RETRY_AFTER);
    return () => clearTimeout(timer);
  }, [hasFailed]);
}
