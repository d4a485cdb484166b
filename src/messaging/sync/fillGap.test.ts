/*
 * Checks against a test server that a gap in a stored conversation closes completely, read from
 * either side. The store starts with the oldest message and the newest 50 of 216, which leaves 165
 * missing. Each round then asks for one more page, until no gap is left or 16 rounds are over.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { getMessages } from '@/messaging/api/messages';
import { dialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { findGaps } from '@/messaging/store/readHistory';
import { addTestMessages, createTestChannel } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import type { Person } from '@/testing/people';
import { fillGap } from './fillGap';
import { beginVisit } from './loadMessages';

let ada: Person;
let bea: Person;

beforeAll(async () => {
  [ada, bea] = await meetPeople();
});
afterAll(part);

test.each([
  ['from above', true],
  ['from below', false],
])('a gap fills page by page, wherever the messages of others lie: %s', async (_, readsAbove) => {
  const [talk = 0, other = 0] = [
    await createTestChannel([bea.userId, ada.userId], 'Trail news'),
    await createTestChannel([bea.userId, ada.userId], 'Hut news'),
  ];
  const ids: number[] = [];
  // A busy day, a quiet month, single words among those of others, and a storm at the end.
  for (const [own, others] of [
    [1, 700],
    [3, 90],
    [1, 400],
    [160, 0],
    [1, 30],
    [50, 0],
  ] as const) {
    ids.push(...(await addTestMessages(talk, bea.userId, Array(own).fill('Snow'))));
    // Messages elsewhere use up ids too, so the distance between two ids in `talk` says little
    // about how many messages lie between them.
    if (others > 0) await addTestMessages(other, bea.userId, Array(others).fill('Soup'));
  }
  const { setInitial, mergeSearchPage } = useMessageStore.getState();
  setInitial(talk, await getMessages(talk, { limit: 50 }));
  // One message before the first id plus one is exactly the first message, which creates the gap.
  mergeSearchPage(talk, await getMessages(talk, { limit: 1, beforeId: (ids[0] ?? 0) + 1 }));

  const visit = beginVisit(ada.userId, talk, new AbortController().signal);
  const gap = () => findGaps(dialogEntry(talk), dialogEntry(talk).items).at(-1) ?? 0;
  const stored = () => dialogEntry(talk).items.map(({ id }) => id);
  for (let page = 0; page < 16 && gap() > 0; page += 1) {
    const before = stored();
    await fillGap(visit, gap(), readsAbove, () => undefined);
    const added = stored().filter((id) => !before.includes(id));
    // Next to the reader, nothing is left out.
    const place = readsAbove ? ids.indexOf(before[stored().indexOf(added[0] ?? 0) - 1] ?? 0) : -1;
    // Finds the message just above the first new one, and expects the new ones to follow it
    // without a hole. Reading from below adds at the other end, so only the final comparison
    // applies there.
    if (readsAbove) expect(ids.slice(place + 1, place + 1 + added.length)).toEqual(added);
  }
  expect(stored()).toEqual(ids);
  expect(gap()).toBe(0);
});
