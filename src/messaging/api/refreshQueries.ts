import { hashKey, type Query, type QueryKey } from '@tanstack/react-query';
import { type ApiErrorCode, isApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import type { Single, SingleKey } from '@/api/queryKeys';
import { settledWithin } from '@/lib/settledWithin';

/** One change reaches the page as several events within a few milliseconds. */
const GATHER_MS = 40;
/** Many people may join a group within a minute. */
const INTERVAL_MS = 1000;
/** After so long, a reading that has not ended gives way to the next one. */
const LONGEST_READING_MS = 60_000;
/** So long somebody waits to see what has come of their press. The list of conversations may take a minute. */
const PATIENCE_MS = 3000;

type SingleKeys<Keys extends readonly SingleKey[]> = Keys & {
  [Place in keyof Keys]: Single<Keys[Place]>;
};

const changed = new Map<string, QueryKey>();
/** What `refreshNow` is about to read. */
const awaited = new Map<string, Promise<void>>();
/** What `refresh` is reading. Begun anew with each event, the list of conversations would never arrive on a slow line. */
const underWay = new Set<string>();
let lastRefresh = Number.NEGATIVE_INFINITY;
let timer: ReturnType<typeof setTimeout> | undefined;

function refreshSoon(): void {
  if (timer !== undefined) return;
  timer = setTimeout(refresh, Math.max(GATHER_MS, lastRefresh + INTERVAL_MS - performance.now()));
}

function refresh(): void {
  timer = undefined;
  lastRefresh = performance.now();
  for (const [name, queryKey] of changed) {
    if (underWay.has(name)) continue;
    changed.delete(name);
    underWay.add(name);
    const reading = queryClient.invalidateQueries({ queryKey });
    void settledWithin(LONGEST_READING_MS, reading).then(() => underWay.delete(name));
  }
  if (changed.size > 0) refreshSoon();
}

/** What the server has changed counts as stale from now on; what is on screen is read again in a moment. */
export function refreshQueries<const Keys extends readonly SingleKey[]>(
  ...changedKeys: SingleKeys<Keys>
): void {
  for (const queryKey of changedKeys) {
    const name = hashKey(queryKey);
    if (changed.has(name) || awaited.has(name)) continue;
    changed.set(name, queryKey);
    refreshSoon();
    void queryClient.invalidateQueries({ queryKey, refetchType: 'none' });
  }
}

async function readSoon(queryKey: SingleKey, name: string): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, GATHER_MS));
  awaited.delete(name);
  await queryClient.invalidateQueries({ queryKey });
}

/**
 * The same after somebody's own press, who waits for it whatever else is going on. The news of their change come in the
 * same moment, as do other changes of that press, and cost no second reading. Settles when all of it has been read
 * again, or takes too long to wait for.
 */
export async function refreshNow<const Keys extends readonly SingleKey[]>(
  ...changedKeys: SingleKeys<Keys>
): Promise<void> {
  const readings = changedKeys.map((queryKey) => {
    const name = hashKey(queryKey);
    changed.delete(name);
    void queryClient.invalidateQueries({ queryKey, refetchType: 'none' });
    const reading = awaited.get(name) ?? readSoon(queryKey, name);
    awaited.set(name, reading);
    return reading;
  });
  await settledWithin(PATIENCE_MS, ...readings);
}

/** Reads again what stands on the screen as failed for one of these reasons. */
export function reloadFailedQueries(...reasons: readonly ApiErrorCode[]): void {
  void queryClient.refetchQueries({
    type: 'active',
    predicate: ({ state: { error, fetchStatus } }) =>
      fetchStatus === 'idle' && isApiError(error) && reasons.includes(error.code),
  });
}

/**
 * Of some things, such as reminders and boards, the server tells no news: they are read from time to time, but not by a
 * page that has no connection. Once it is back, nobody need wait for the next time.
 */
export function readPolledQueries(): void {
  const isPolled = (query: Query) =>
    query.observers.some(({ options: { refetchInterval: interval } }) =>
      typeof interval === 'function' ? interval(query) : interval,
    );
  void queryClient.refetchQueries({ type: 'active', fetchStatus: 'idle', predicate: isPolled });
}
