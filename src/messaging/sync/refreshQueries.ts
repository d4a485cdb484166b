import { hashKey, type QueryKey } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';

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
export function refreshQueries(...queryKeys: QueryKey[]): void {
  if (changed.size === 0) {
    setTimeout(refresh, Math.max(GATHER_MS, lastRefresh + INTERVAL_MS - performance.now()));
  }
  for (const queryKey of queryKeys) {
    const name = hashKey(queryKey);
    if (changed.has(name)) continue;
    changed.set(name, queryKey);
    void queryClient.invalidateQueries({ queryKey, refetchType: 'none' });
  }
}
