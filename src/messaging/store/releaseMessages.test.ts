/*
 * Checks which messages and conversations stay in memory once nobody looks at them. The tests fill
 * the shared message store, hold and leave conversations through `holdMessages`, and compare what
 * is left. The store is cleared after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { takeMessage } from '@/messaging/sync/takeMessage';
import { testMessage } from '@/testing/messages';
import { useMessageStore } from './messageStore';
import { holdMessages, noteReadingPlace } from './releaseMessages';

const store = useMessageStore.getState();
const message = (dialogId: number, id: number) =>
  testMessage({ id, dialogId, createdAt: new Date(1_767_000_000_000 + id * 1000).toISOString() });
const load = (dialogId: number, count: number) =>
  store.setInitial(dialogId, {
    messages: Array.from({ length: count }, (_, n) => message(dialogId, n + 1)),
    hasMore: false,
    nextBeforeId: null,
  });
const entry = (dialogId: number) => useMessageStore.getState().byDialog[dialogId];

afterEach(() => store.clearAll());

test('who leaves a conversation leaves its old messages to the server, but for where they were reading', () => {
  load(7, 1000);
  const leave = holdMessages(7);
  takeMessage(message(7, 1001));
  expect(entry(7)?.items).toHaveLength(1001);
  // From 400 to 1001 there are 602 messages, more than the usual 180, and all of them stay because
  // the reading place is among them.
  noteReadingPlace(7, 400);
  leave();
  expect(entry(7)?.items[0]?.id).toBe(400);
  expect(entry(7)).toMatchObject({ hasMore: true, nextBeforeId: 400 });

  const leaveAgain = holdMessages(7);
  // Null gives up the reading place, so leaving now cuts down to the newest 180.
  noteReadingPlace(7, null);
  leaveAgain();
  expect(entry(7)?.items).toHaveLength(180);
});

test('a conversation in which others write all day does not grow, and keeps what could not be sent', () => {
  load(8, 50);
  // Nobody holds this conversation, so it may be cut while messages arrive. That happens only
  // above 240, which is why the test asks for a bound and not for exactly 180.
  for (let id = 51; id <= 2000; id += 1) takeMessage(message(8, id));
  expect(entry(8)?.items.length).toBeLessThan(300);

  const failed = { ...message(8, 2000), id: -5, operationId: 'x', _status: 'failed' as const };
  store.addOptimistic(8, failed);
  for (let id = 2001; id <= 2500; id += 1) takeMessage(message(8, id));
  expect(entry(8)?.items[0]?.id).toBe(-5);
  expect(entry(8)?.items.length).toBeLessThan(300);
});

test('of many conversations those that were left last stay, and those that the next start shows', () => {
  for (let dialogId = 1; dialogId <= 100; dialogId += 1) {
    // The higher its number, the older is what was written there last.
    load(dialogId, 101 - dialogId);
    holdMessages(dialogId)();
  }
  const kept = Object.keys(useMessageStore.getState().byDialog).map(Number);
  // Conversations 1 to 40 have the newest messages, and 61 to 100 were left last. The 20 between
  // them meet neither condition and go, which leaves 80.
  expect(kept).toEqual([...Array.from({ length: 40 }, (_, n) => n + 1), ...kept.slice(40)]);
  expect(kept.slice(-40)).toEqual(Array.from({ length: 40 }, (_, n) => n + 61));
  expect(kept).toHaveLength(80);
});
