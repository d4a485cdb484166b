import { useEffect, useEffectEvent, useState } from 'react';
import { onPageEvent } from '@/lib/pageEvents';

const SHORTEST_QUERY = 2;

interface TypedSearch<Found> {
  /** What is looked for, without the blanks around it. */
  query: string;
  isLongEnough: boolean;
  /** Of the last search that is over; `nothing` while the query is too short. */
  found: Found;
  isSearching: boolean;
  /** The search for this very query is over and did not fail: what is not found is not there. */
  isAnswered: boolean;
}

/**
 * Searches once somebody has stopped typing. A newer query ends the search for an older one, whose results never
 * show. A search that fails leaves what was found before, and is made again with the next connection.
 */
export function useTypedSearch<Found>(
  typed: string,
  nothing: Found,
  search: (query: string, signal: AbortSignal) => Promise<Found>,
  delay = 250,
): TypedSearch<Found> {
  const query = typed.trim();
  const isLongEnough = query.length >= SHORTEST_QUERY;
  const [latest, setLatest] = useState({ query: '', found: nothing, isAnswered: false });
  const begin = useEffectEvent(search);
  const forget = useEffectEvent(() => setLatest({ query: '', found: nothing, isAnswered: false }));

  useEffect(() => {
    if (!isLongEnough) return forget();
    let running = new AbortController();
    async function look() {
      running.abort();
      running = new AbortController();
      const { signal } = running;
      const found = await begin(query, signal).catch(() => undefined);
      if (signal.aborted) return;
      setLatest((before) => ({
        query,
        found: found ?? before.found,
        isAnswered: found !== undefined,
      }));
    }
    const timer = setTimeout(look, delay);
    const stopListening = onPageEvent('osmire:connected', look);
    return () => {
      clearTimeout(timer);
      stopListening();
      running.abort();
    };
  }, [query, isLongEnough, delay]);

  return {
    query,
    isLongEnough,
    found: isLongEnough ? latest.found : nothing,
    isSearching: isLongEnough && latest.query !== query,
    isAnswered: isLongEnough && latest.query === query && latest.isAnswered,
  };
}

/** What one of several sources has found; an answer without a list, or none at all, counts as nothing. */
export function listOf<Item>(result: PromiseSettledResult<Item[]>): Item[] {
  return result.status === 'fulfilled' && Array.isArray(result.value) ? result.value : [];
}

/** Why one of several sources could not be asked: without it, nobody knows that there is nothing to be found. */
export function failureOf(...results: readonly PromiseSettledResult<unknown>[]): unknown {
  return results.find((result) => result.status === 'rejected')?.reason;
}
