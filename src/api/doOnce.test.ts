/*
 * Runs `doOnce` with `inList` against an in-memory list that stands for the server. `failure`
 * makes a card's creation throw after the card was stored, and `isReadable` makes the lookup fail
 * too.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { doOnce, inList } from './doOnce';
import { ApiError } from './errors';

let cards: { id: number; title: string }[];
let session: AbortController;
/** What the server answers after it has done its work. */
let failure: ApiError | null;
let isReadable: boolean;

const add = (title: string) =>
  doOnce(session.signal, title, {
    ...inList(
      async () => {
        if (!isReadable) throw new ApiError(503);
        return [...cards];
      },
      (card) => card.title === title,
    ),
    work: async () => {
      const card = { id: cards.length, title };
      cards.push(card);
      if (failure === null) return card;
      // Without this, the lookup right after the failure would find the new card, and `doOnce`
      // would return it instead of rejecting.
      isReadable = false;
      throw failure;
    },
  });

beforeEach(() => {
  cards = [];
  session = new AbortController();
  failure = null;
  isReadable = true;
});

test('what was done unheard is found by the next try, and a wish long after that is another one', async () => {
  await add('Milk');
  failure = new ApiError(502);
  await expect(add('Milk')).rejects.toBe(failure);
  expect(cards).toHaveLength(2);
  isReadable = true;
  expect(await add('Milk')).toBe(cards[1]);

  await expect(add('Eggs')).rejects.toBe(failure);
  isReadable = true;
  failure = null;
  const now = performance.now();
  // An hour is past the ten minutes for which a failed try is remembered, so the ids are read
  // afresh and a second 'Eggs' is added.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(now + 3_600_000);
  await add('Eggs');
  clock.mockRestore();
  expect(cards.map(({ title }) => title)).toEqual(['Milk', 'Milk', 'Eggs', 'Eggs']);
});

test('nothing is done for somebody who leaves while the server is asked', async () => {
  const adding = add('Milk');
  // The first read is still pending here, and the signal is checked between it and `work`.
  session.abort();
  await expect(adding).rejects.toThrow();
  expect(cards).toEqual([]);
});
