import { hashKey, type QueryKey } from '@tanstack/react-query';
import { type ApiErrorCode, isApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';

/** One change reaches the page as several events within a few milliseconds. */
const GATHER_MS = 40;
/** Events that follow each other faster than the server answers would cancel every reading. */
const INTERVAL_MS = 1000;

const changed = new Map<string, QueryKey>();
let lastRefresh = Number.NEGATIVE_INFINITY;

function refresh(): void {
  lastRefresh = performance.now();
  const keys = [...changed.values()];
  changed.clear();
  for (const queryKey of keys) void queryClient.invalidateQueries({ queryKey });
}

/** What the server has changed counts as stale from now on; what is on screen is read again in a moment. */
export function refreshQueries(...changedKeys: QueryKey[]): void {
  if (changed.size === 0) {
    setTimeout(refresh, Math.max(GATHER_MS, lastRefresh + INTERVAL_MS - performance.now()));
  }
  for (const queryKey of changedKeys) {
    const name = hashKey(queryKey);
    if (changed.has(name)) continue;
    changed.set(name, queryKey);
    void queryClient.invalidateQueries({ queryKey, refetchType: 'none' });
  }
}

/** Reads again what stands on the screen as failed for one of these reasons. */
export function reloadFailedQueries(...reasons: readonly ApiErrorCode[]): void {
  void queryClient.refetchQueries({
    type: 'active',
    predicate: ({ state: { error, fetchStatus } }) =>
      fetchStatus === 'idle' && isApiError(error) && reasons.includes(error.code),
  });
}

/** So long has nothing to happen before the whole list is read again: it weighs up to 16 MB. */
const QUIET_MS = 30_000;
let quietTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * For changes that the list of conversations has taken over already. What it could not know, such as messages that
 * were read on another device, it learns after a quiet while.
 */
export function refreshDialogsWhenQuiet(): void {
  clearTimeout(quietTimer);
  quietTimer = setTimeout(() => refreshQueries(queryKeys.dialogs), QUIET_MS);
}
