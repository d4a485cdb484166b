/*
 * Drives `useTypedSearch` through one long run of typing, with promises the test settles by hand,
 * so answers can arrive late, out of order or as failures. Each step builds on the state the one
 * before left.
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { sendPageEvent } from '@/lib/pageEvents';
import { useTypedSearch } from './useTypedSearch';

const nothing: string[] = [];

/** Searches whose answers the test gives. */
function openSearches() {
  // Kept in the order of the calls, so `asked[0]` is the oldest search.
  const asked: { query: string; answer: (found: string[]) => void; fail: () => void }[] = [];
  // Takes no abort signal, so an outdated search can still answer and the hook itself must drop
  // it.
  const search = (query: string) =>
    new Promise<string[]>((answer, reject) => {
      asked.push({ query, answer, fail: () => reject(new Error('away')) });
    });
  return { asked, search };
}

test('only the latest query is searched, and only its results show', async () => {
  const { asked, search } = openSearches();
  const { result, rerender } = await renderHook((typed?: string) =>
    useTypedSearch(typed ?? 'a', nothing, search, 20),
  );
  expect(result.current).toMatchObject({ isLongEnough: false, isSearching: false });
  await rerender('an');
  await rerender('ann');
  expect(result.current.isSearching).toBe(true);
  await expect.poll(() => asked.map(({ query }) => query)).toEqual(['ann']);
  await rerender('anna ');
  // The blank is trimmed: the search is for "anna", and typing "anna" later starts no other.
  await expect.poll(() => asked.length).toBe(2);
  asked[1]?.answer(['Anna']);
  await expect.poll(() => result.current.found).toEqual(['Anna']);
  asked[0]?.answer(['Annette']);
  await rerender('anna');
  expect(result.current).toMatchObject({
    query: 'anna',
    found: ['Anna'],
    isSearching: false,
    isAnswered: true,
  });

  await rerender('annab');
  await expect.poll(() => asked.length).toBe(3);
  asked[2]?.fail();
  await expect.poll(() => result.current.isSearching).toBe(false);
  expect(result.current).toMatchObject({ found: ['Anna'], isAnswered: false });
  // Repeats the failed query at once, without the typing delay.
  sendPageEvent('osmire:connected');
  await expect.poll(() => asked.at(3)?.query).toBe('annab');
  asked[3]?.answer(['Annabel']);
  await expect.poll(() => result.current.found).toEqual(['Annabel']);
  // Trimmed to one letter, below the minimum of two, so the old results vanish in the same render.
  await rerender(' a ');
  expect(result.current).toMatchObject({ found: nothing, isSearching: false });
});
