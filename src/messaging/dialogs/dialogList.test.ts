/*
 * Checks the functions that keep the rows of the conversation list, with plain data and no server,
 * store or decryption. Small factories build rows and messages, and the tests often pass the
 * result of one call on to the next. That chain matters because a row carries what the device
 * knows in underscored fields such as `_id` and `_events`, which withKnownMessages has to join
 * with each new reading from the server. Account 7 is the reader wherever unread messages are
 * counted.
 */
import { expect, test } from 'vitest';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { sortDialogs } from '@/messaging/store/sortDialogs';
import { testMessage } from '@/testing/messages';
import {
  applyMessageToDialogList,
  hideEventInDialogList,
  markDialogRead,
  withKnownMessages,
} from './dialogList';

/**
 * Only a single digit gives a valid date. The equal width lets the strings be compared directly,
 * as the check against `_countedUntil` does.
 */
const day = (n: number) => `2026-01-0${n}T10:00:00.000Z`;
const dialog = (dialogId: number, fields: Partial<DialogSummary> = {}) =>
  ({
    dialogId,
    savedMessages: false,
    createdAt: day(1),
    lastMessage: null,
    ...fields,
  }) as DialogSummary;
/**
 * Goes through applyMessageToDialogList so that the last message carries `_id` and the other
 * underscored fields. No account is passed, so nothing counts as unread.
 */
const withLast = (dialogId: number, fields: Partial<ChatMessage>) =>
  applyMessageToDialogList(
    [dialog(dialogId)],
    testMessage({ dialogId, ...fields }),
  )[0] as DialogSummary;
const idsOf = (list: DialogSummary[] | undefined) => list?.map(({ dialogId }) => dialogId);

test('Saved Messages stand before what is pinned, and that before the rest, the latest first', () => {
  // Row 4 ranks by its last message of day 3, not by its creation on day 1. Rows 9 and 5 tie on
  // day 2, and the higher id goes first. Row 6 is last although pinned, because its dates cannot
  // be parsed.
  const expected = [
    dialog(1, { savedMessages: true }),
    dialog(2, { pinnedAt: day(5) }),
    dialog(3, { pinnedAt: day(4) }),
    withLast(4, { createdAt: day(3) }),
    dialog(9, { createdAt: day(2) }),
    dialog(5, { createdAt: day(2) }),
    dialog(6, { createdAt: 'never', pinnedAt: 'never' }),
  ];
  // Reversed input puts 5 before 9, so a stable sort without a rule for ties would fail here.
  expect(sortDialogs(expected.toReversed())).toEqual(expected);
});

test('a new message lifts its conversation; an old one that has changed does not', () => {
  const last = { id: 20, createdAt: day(4), content: 'newest' };
  const list = [dialog(1, { createdAt: day(5) }), withLast(2, last)];
  const apply = (fields: Partial<ChatMessage>) => {
    const result = applyMessageToDialogList(list, testMessage({ dialogId: 2, ...fields }));
    return [idsOf(result), result.find(({ dialogId }) => dialogId === 2)?.lastMessage?.content];
  };
  expect(apply({ id: 21, createdAt: day(6), content: 'hello' })).toEqual([[2, 1], 'hello']);
  // Id 3 is below 20, so the row keeps its message. An id of -1 cannot be ranked against 20: as
  // its content differs it becomes the last message whatever its date, yet day 2 still leaves the
  // row below day 5.
  expect(apply({ id: 3, createdAt: day(2), content: 'old' })).toEqual([[1, 2], 'newest']);
  // The clock of this device may be slow, or have been fast when the message was written.
  expect(apply({ id: -1, createdAt: day(2), content: 'mine' })).toEqual([[1, 2], 'mine']);
  // The same id counts as the same message, so the earlier date of day 3 replaces day 4 instead of
  // being turned away as older.
  const acknowledged = applyMessageToDialogList(
    list,
    testMessage({ ...last, dialogId: 2, createdAt: day(3) }),
  );
  expect(acknowledged.find(({ dialogId }) => dialogId === 2)?.lastMessage?.createdAt).toBe(day(3));

  // `toBe` asks for the very same array, which is how callers can tell that nothing changed.
  expect(applyMessageToDialogList(list, testMessage({ dialogId: 7 }))).toBe(list);
  expect(applyMessageToDialogList(undefined, testMessage())).toBeUndefined();
});

test('what others write is counted as unread once, and no longer when it was read elsewhere', () => {
  const list = [dialog(2, { unreadCount: 1 })];
  const unreadAfter = (...messages: Partial<ChatMessage>[]) =>
    messages.reduce(
      (rows, fields) => applyMessageToDialogList(rows, testMessage({ dialogId: 2, ...fields }), 7),
      list,
    )[0]?.unreadCount;
  const first = { id: 20, senderId: 1, createdAt: day(4) };
  const second = { id: 21, senderId: 1, createdAt: day(5), content: 'more' };
  // From 1, the two messages make 3. Repeated, the first is older than id 21 and the second equals
  // the last message, so neither adds anything.
  expect(unreadAfter(first, second, first, second)).toBe(3);
  // An own message takes the last place but adds nothing: 1 + 1 + 0.
  expect(unreadAfter(first, { ...second, senderId: 7 })).toBe(2);
  // The last message coming back as read clears the whole count, including the 1 from before.
  expect(unreadAfter(first, second, { ...second, isRead: true })).toBe(0);
  expect(unreadAfter(first, { ...second, content: 'edited', id: 20 })).toBe(2);
});

test('after a start, when only the row is left, an own message is still known to have been seen', () => {
  const sent = { id: 20, senderId: 7, createdAt: day(4) };
  const seen = applyMessageToDialogList(
    [withLast(2, sent)],
    testMessage({ dialogId: 2, ...sent, seenAt: day(5) }),
  )[0] as DialogSummary;
  // The row as read again lacks only the time it was seen; the content still matches, which is
  // what lets the earlier row supply it.
  const { _seenAt, ...asServed } = seen.lastMessage ?? {};
  const read = { ...seen, lastMessage: asServed as DialogSummary['lastMessage'] };
  const nothing = { items: [], isEvent: () => false };
  expect(withKnownMessages(read, seen, nothing).lastMessage?._seenAt).toBe(day(5));
});

test('a call that comes with the list counts once, though all calls say the same', () => {
  const call = { dialogId: 2, senderId: 1, type: 'call', content: '' } as const;
  const before = withLast(2, { ...call, id: 3, createdAt: day(3) });
  // Without `_id`, placeOf has to fall back on sender and content, which are equal for both calls.
  const served = { ...before.lastMessage, createdAt: day(4), _id: undefined };
  const row = { ...before, lastMessage: served, unreadCount: 1 } as DialogSummary;
  // Once with nothing stored, once with only the earlier call of day 3, which must not be taken
  // for the served one of day 4.
  for (const items of [[], [testMessage({ ...call, id: 3, createdAt: day(3) })]]) {
    const read = withKnownMessages(row, before, { items, isEvent: () => false });
    const news = testMessage({ ...call, id: 4, createdAt: day(4) });
    // The call is already in the server's count of 1, so its own arrival must not make it 2.
    expect(applyMessageToDialogList([read], news, 7)[0]?.unreadCount).toBe(1);
  }
});

test('a reaction is no last message, no reason to change places and not unread', () => {
  const reaction = { id: 30, senderId: 1, content: 'cipher', createdAt: day(6) };
  const event = testMessage({ dialogId: 2, e2eeEncrypted: true, ...reaction });
  const hello = testMessage({ dialogId: 2, id: 20, createdAt: day(3), e2eeEncrypted: true });
  const unknown = { items: [], isEvent: () => false };
  const ada = { id: 1 } as DialogSummary['participant'];
  const before = applyMessageToDialogList(
    [dialog(1, { createdAt: day(5) }), dialog(2, { participant: ada, unreadCount: 0 })],
    hello,
    7,
  );
  // Hidden twice, since the same event can be reported again. The second pass finds id 30 in
  // `unreadIds` and returns the list as it is.
  const noted = hideEventInDialogList(
    hideEventInDialogList(before, event, 7, unknown),
    event,
    7,
    unknown,
  );
  expect(idsOf(noted)).toEqual([1, 2]);
  expect(noted[1]).toMatchObject({ unreadCount: 1, lastMessage: { content: 'hello' } });

  // The server takes it for a message, whenever the list is read.
  const last = { ...event, senderUsername: 'ada', _id: undefined };
  // The server counts hello and the reaction, hence 2, and names the reaction as the last message.
  const read = dialog(2, { participant: ada, unreadCount: 2, lastMessage: last });
  const kept = { unreadCount: 1, lastMessage: { content: 'hello', _id: 20 } };
  expect(withKnownMessages(read, noted[1], unknown)).toMatchObject(kept);
  // A device that has opened the conversation sees it by itself.
  const opened = { items: [hello, event], isEvent: ({ id }: ChatMessage) => id === 30 };
  // No earlier row helps here: the stored messages alone place the reaction, and the search goes
  // back from there to hello.
  expect(withKnownMessages(read, undefined, opened)).toMatchObject(kept);
  expect(hideEventInDialogList([read], event, 7, opened)[0]).toMatchObject(kept);
  // The message before the reaction is deleted, and the server names the reaction once more.
  const first = testMessage({ dialogId: 2, id: 19, createdAt: day(2), content: 'first' });
  // The noted row still points to the deleted hello, so the search must go on to the message
  // before it.
  const remaining = { ...unknown, items: [first, { ...hello, isDeleted: true }] };
  expect(withKnownMessages(read, noted[1], remaining).lastMessage?.content).toBe('first');
  const withEvent = { ...remaining, items: [...remaining.items, event] };
  expect(withKnownMessages(read, noted[1], withEvent).lastMessage?.content).toBe('first');
  // Where nothing is known, the server's word stands.
  expect(withKnownMessages(read, undefined, unknown)).toMatchObject({
    unreadCount: 2,
    lastMessage: { content: 'cipher' },
  });

  // After a start the reactions stand among the stored messages, and their texts have not been opened again.
  const another = testMessage({ ...event, id: 31, content: 'cipher 2', createdAt: day(7) });
  // `latest` now names only the second reaction; the first is still recognised by its id in
  // `unreadIds`.
  const twice = hideEventInDialogList(noted, another, 7, unknown);
  const restored = { ...unknown, items: [hello, event, another] };
  // Of the 3 counted, ids 30 and 31 are taken off, which leaves hello.
  const server = { ...read, unreadCount: 3, lastMessage: { ...last, content: 'cipher 2' } };
  const started = withKnownMessages(server, twice[1], restored);
  expect(started).toMatchObject(kept);
  // Opening the reaction again must not subtract it a second time.
  expect(hideEventInDialogList([started], another, 7, restored)[0]).toMatchObject(kept);

  // The ids are dropped along with the count; if they stayed, they would be subtracted from
  // messages that arrive later.
  const [, seen] = markDialogRead(noted, 2);
  expect(seen).toMatchObject({ unreadCount: 0, _events: { unreadIds: [] } });
});
