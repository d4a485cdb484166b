/*
 * Checks how the message store keeps a conversation in order while pages, live messages, unsent
 * messages and saved copies reach it in different sequences. The tests drive the one global store
 * through its actions and then read the entry of a single dialog, so the store is emptied before
 * each test. Server messages have positive ids and unsent ones negative ids, and much of the
 * expected behaviour hangs on that sign.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ChatMessage } from '@/contract/messages';
import { testMessage } from '@/testing/messages';
import { emptyDialogEntry, useMessageStore } from './messageStore';
import { findGaps } from './readHistory';

const DIALOG = 7;
/**
 * The actions in this snapshot stay usable, but its `byDialog` does not follow later changes. That
 * is why `entry` calls `getState` anew each time.
 */
const store = useMessageStore.getState();
const entry = () => useMessageStore.getState().byDialog[DIALOG];
const ids = () => entry()?.items.map(({ id }) => id);

const message = (id: number, fields: Partial<ChatMessage> = {}) =>
  testMessage({ id, createdAt: new Date(1_767_000_000_000 + id * 1000).toISOString(), ...fields });
const gaps = () => {
  const { items, ...history } = entry() ?? emptyDialogEntry;
  return findGaps(history, items);
};
const page = (from: number, to: number, hasMore = true) => ({
  messages: Array.from({ length: to - from + 1 }, (_, i) => message(from + i)),
  hasMore,
  nextBeforeId: hasMore ? from : null,
});
/**
 * The id is the negated `createdAt` in milliseconds, which a later test turns back into dates. It
 * lies after the dates that `message` gives to small ids, so a waiting row sorts below them.
 */
const waiting = (operationId: string) =>
  testMessage({
    id: -1_767_900_000_000,
    createdAt: '2026-01-08T19:20:00.000Z',
    operationId,
    _tempId: operationId,
    _status: 'sending',
    _plaintext: 'hello',
  });

beforeEach(() => store.clearAll());

test('pages join without a gap, and a gap is never hidden', () => {
  store.setInitial(DIALOG, page(50, 60));
  store.prependOlder(DIALOG, page(40, 49));
  expect(entry()).toMatchObject({ hasMore: true, nextBeforeId: 40, loaded: true });

  // 55, the oldest id of this page, is already held, so nothing can be missing: the cursor stays
  // at 40 and the ids run from 40 to 65, which makes 26.
  store.setInitial(DIALOG, page(55, 65));
  expect(ids()).toHaveLength(26);
  expect(entry()?.nextBeforeId).toBe(40);

  store.addOptimistic(DIALOG, waiting('x'));
  store.upsertIncoming(DIALOG, message(95));
  // 80 is not held, so the cursor moves there and a gap opens above 65. The count is 26 + 2 + 11 =
  // 39.
  store.setInitial(DIALOG, page(80, 90));
  expect(ids()).toHaveLength(39);
  expect(entry()?.nextBeforeId).toBe(80);
  expect(gaps()).toEqual([40, 80]);
  // This page was asked for under cursor 40, but the cursor is 80 by now, so it is dropped.
  store.prependOlder(DIALOG, page(30, 39), 40);
  expect(ids()).not.toContain(39);

  // Around a message that somebody has jumped to, it is filled from both sides.
  store.mergeSearchPage(DIALOG, page(70, 70));
  expect(gaps()).toEqual([40, 70, 80]);
  // The stretch reaches to 77 although its last message is 75: ids without a message count as
  // known too, and only 78 and 79 stay open below 80.
  store.addStretch(DIALOG, page(71, 75).messages, { from: 70, to: 77 });
  store.addStretch(DIALOG, page(68, 69).messages, { from: 68, to: 70 });
  expect(gaps()).toEqual([40, 68, 80]);
  store.addStretch(DIALOG, page(78, 79).messages, { from: 78, to: 80 });
  expect(gaps()).toEqual([40, 68]);
  store.addStretch(DIALOG, [], { from: 0, to: 67 });
  expect(gaps()).toEqual([]);
  expect(entry()).toMatchObject({ hasMore: false, nextBeforeId: null });
});

test('an old message that has changed is not shown among those at hand', () => {
  store.setInitial(DIALOG, page(50, 60));
  // With older pages left and the cursor at 50, id 20 is neither held nor next to what is held, so
  // the items stay as they are.
  store.upsertIncoming(DIALOG, message(20));
  expect(ids()).not.toContain(20);
});

test('a new message does not pass off a stale conversation as fresh', () => {
  store.setInitial(DIALOG, page(5, 6));
  store.upsertIncoming(DIALOG, message(7, { senderId: 2 }));
  expect(entry()?.syncedAt).toBeGreaterThan(0);
  // Removing a sender's messages sets `syncedAt` to 0, and an arriving message renews only a time
  // that is not 0.
  store.removeBySender(DIALOG, 2);
  store.upsertIncoming(DIALOG, message(9));
  expect(entry()?.syncedAt).toBe(0);
});

test('what is being sent stays in a conversation whose first page arrives later', () => {
  // Neither an arrival nor an acknowledgement creates an entry; `addOptimistic` below does.
  store.upsertIncoming(DIALOG, message(1));
  store.reconcileAck(DIALOG, 'x', message(1));
  expect(entry()).toBeUndefined();

  store.addOptimistic(DIALOG, waiting('x'));
  store.addOptimistic(DIALOG, { ...waiting('y'), id: -1_767_900_000_001 });
  expect(entry()?.loaded).toBe(false);
  store.reconcileAck(DIALOG, 'x', message(70));
  // The entry is not loaded yet, so this page would push out held server messages older than 50.
  // 70 is newer, and the unsent row has a negative id, so both stay.
  store.setInitial(DIALOG, page(50, 60));
  expect(ids()?.slice(-2)).toEqual([70, -1_767_900_000_001]);
  expect(entry()?.items.at(-2)).toMatchObject({ operationId: 'x', _status: 'sent' });
});

test('a message that the server dates later stays above those written after it', () => {
  const rows = ['x', 'y', 'z'].map((operationId, i) => ({
    ...waiting(operationId),
    id: waiting('x').id - i,
    createdAt: new Date(-waiting('x').id + i).toISOString(),
  }));
  for (const row of rows) store.addOptimistic(DIALOG, row);
  const [, second, third] = rows.map(({ id }) => id);
  // Five seconds after the first row, while the other two follow it by 1 and 2 ms: sorted by this
  // date alone, 70 would end up last.
  const createdAt = new Date(-waiting('x').id + 5000).toISOString();
  store.reconcileAck(DIALOG, 'x', message(70, { createdAt }));
  expect(ids()).toEqual([70, second, third]);
  // Encrypted by now, the row is added once more.
  if (rows[1]) store.addOptimistic(DIALOG, rows[1]);
  expect(ids()).toEqual([70, second, third]);
});

test('a queued message that is shown again regains its text and keeps its status', () => {
  // Saved rows come back without their text, and adding the same operation again supplies it. The
  // status `failed` must survive that, although the added row says `sending`.
  const { _plaintext, ...restored } = waiting('x');
  store.restoreCache({
    [DIALOG]: { ...emptyDialogEntry, items: [restored], loaded: true, syncedAt: 5 },
    ['no id' as unknown as number]: emptyDialogEntry,
  });
  expect(Object.keys(useMessageStore.getState().byDialog)).toEqual([String(DIALOG)]);
  expect(entry()?.syncedAt).toBe(0);
  store.setSendStatus(DIALOG, 'x', 'failed');
  store.addOptimistic(DIALOG, waiting('x'));
  expect(entry()?.items).toMatchObject([{ _plaintext: 'hello', _status: 'failed' }]);
});

test('only a message that the server does not have can fail or be taken back', () => {
  store.addOptimistic(DIALOG, waiting('x'));
  store.reconcileAck(DIALOG, 'x', message(1));
  // Kept to compare identity: once acknowledged, the row has a positive id, no longer counts as
  // waiting, and the store returns the very same entry.
  const before = entry();
  store.setSendStatus(DIALOG, 'x', 'failed');
  expect(entry()).toBe(before);
  store.removeOptimistic(DIALOG, 'x');
  expect(ids()).toEqual([1]);
});

test('live changes reach their message only', () => {
  store.setInitial(DIALOG, {
    messages: [message(1, { _plaintext: 'old' }), message(2, { senderId: 2 })],
    hasMore: false,
    nextBeforeId: null,
  });
  const untouched = entry()?.items[1];
  store.patchMessage(DIALOG, 1, { _uploadProgress: 1 });
  expect(entry()?.items[0]?._plaintext).toBe('old');
  // Other content makes the text read from the old content invalid, so it is dropped; the progress
  // patch above left it alone.
  store.patchMessage(DIALOG, 1, { content: 'edited' });
  expect(entry()?.items[0]?._plaintext).toBeUndefined();

  const summary = (count: number) => ({ count, userIds: [] });
  for (const [emoji, count] of Object.entries({ a: 1, b: 1, c: 1 })) {
    store.applyReaction(DIALOG, 1, emoji, summary(count));
  }
  store.applyReaction(DIALOG, 1, 'a', summary(2));
  // A count of 0 removes a reaction just as null does, and message 99 is not held, so its reaction
  // changes nothing.
  store.applyReaction(DIALOG, 1, 'b', summary(0));
  store.applyReaction(DIALOG, 1, 'c', null);
  store.applyReaction(DIALOG, 99, 'c', summary(1));
  expect(entry()?.items[0]?.reactions).toEqual({ a: summary(2) });

  store.markSeen(DIALOG, [1], 'now');
  expect(entry()?.items[0]?.seenAt).toBe('now');
  expect(entry()?.items[1]).toBe(untouched);

  store.removeBySender(DIALOG, 2);
  expect([ids(), entry()?.syncedAt]).toEqual([[1], 0]);
  store.clearDialog(DIALOG);
  expect(entry()).toBeUndefined();
});

test('what was saved does not come back into a conversation that has been loaded meanwhile', () => {
  store.setInitial(DIALOG, page(50, 60));
  const { messages, ...cursor } = page(40, 55);
  const items = [...messages, waiting('x')];
  // The conversation is already loaded, so only the unsent row is taken from the saved copy. Its
  // messages 40 to 49 and its cursor 40 are ignored, which keeps the cursor at 50.
  store.restoreCache({ [DIALOG]: { ...emptyDialogEntry, ...cursor, items, loaded: true } });
  expect(ids()).toEqual([...page(50, 60).messages.map(({ id }) => id), waiting('x').id]);
  expect(entry()).toMatchObject({ nextBeforeId: 50, loaded: true });
});
