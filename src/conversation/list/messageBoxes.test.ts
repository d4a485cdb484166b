/*
 * Checks how messages are split into boxes when they are grouped again with the earlier boxes at
 * hand. Most tests group twice, pass the first result as the second argument, and compare keys,
 * contents or the objects themselves, since a box with a new key would be drawn anew. The last one
 * goes on to the marks that findRuns gives the rows.
 */
import { expect, test } from 'vitest';
import type { ChatMessage } from '@/contract/messages';
import { testMessage } from '@/testing/messages';
import { groupIntoBoxes } from './messageBoxes';
import { findRuns } from './rowRuns';

/**
 * The end is not included: 100 to 160 are sixty messages.
 */
const messages = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, n) => testMessage({ id: from + n }));

test('older and newer messages leave the boxes in between alone', () => {
  const middle = messages(100, 160);
  const before = groupIntoBoxes(middle);
  expect(before.map((box) => box.messages.length)).toEqual([20, 20, 20]);
  const after = groupIntoBoxes([...messages(50, 100), ...middle, ...messages(160, 163)], before);
  // The fifty older ones fill 20 and 20, and the ten left over stop where message 100 finds its
  // old box.
  expect(after.map((box) => box.messages.length)).toEqual([20, 20, 10, 20, 20, 20, 3]);
  // This box has the same neighbours as before, 119 and 140, so the very same object comes back;
  // those beside it have gained a neighbour outside.
  expect(after[4]).toBe(before[1]);
  expect(after.flatMap((box) => box.messages)).toHaveLength(113);
});

test.each([
  ['goes', [22, 23, 24]],
  ['is overtaken by one', [22, 21, 23, 24]],
  ['is overtaken by all', [22, 23, 24, 21]],
])('when the first message of a box %s, the others are not drawn anew', (_, end) => {
  const before = groupIntoBoxes(messages(1, 25));
  const [, last] = before;
  expect(last?.messages.map(({ id }) => id)).toEqual([21, 22, 23, 24]);
  const after = groupIntoBoxes(
    [...messages(1, 21), ...end.map((id) => testMessage({ id }))],
    before,
  );
  expect(after.map(({ key }) => key)).toEqual(before.map(({ key }) => key));
  expect(after[1]?.messages.map(({ id }) => id)).toEqual(end);
});

test('the first message of a box can leave for a later one, and each box has a name of its own', () => {
  const before = groupIntoBoxes(messages(1, 41));
  // Message 1 now follows 40. Its old box is taken by 2 to 20, and its own key is the name of that
  // box, so a '+' is added.
  const moved = [...messages(2, 41), testMessage({ id: 1 })];
  const keys = groupIntoBoxes(moved, before).map(({ key }) => key);
  expect(keys.slice(0, 2)).toEqual(before.map(({ key }) => key));
  expect(new Set(keys).size).toBe(3);
});

test('a message that the server has taken stays the same row', () => {
  const sending = testMessage({ id: -5, operationId: null, _tempId: 'a' });
  // The key is 'a' both times, first from _tempId, then from operationId, though the id goes from
  // -5 to 7.
  const [before] = groupIntoBoxes([sending]);
  const [after] = groupIntoBoxes([testMessage({ id: 7, operationId: 'a' })], before && [before]);
  expect(after?.key).toBe(before?.key);
});

test('messages that one person sent in a row belong together, for five minutes and one day, unless a call stands between them', () => {
  const at = (senderId: number, createdAt: string) =>
    testMessage({ senderId, createdAt: new Date(createdAt).toISOString() });
  const said: ChatMessage[] = [
    at(1, '2026-01-01T10:00:00'),
    at(1, '2026-01-01T10:04:00'),
    at(1, '2026-01-01T10:10:00'),
    at(2, '2026-01-01T10:10:01'),
    at(2, '2026-01-01T23:59:00'),
    at(2, '2026-01-02T00:01:00'),
    { ...at(2, '2026-01-02T00:02:00'), type: 'call' },
    at(2, '2026-01-02T00:03:00'),
  ];
  const marks = groupIntoBoxes(said)
    .flatMap(findRuns)
    .map(({ startsDay, startsRun, endsRun }) =>
      [startsDay && 'day', startsRun && 'first', endsRun && 'last'].filter(Boolean).join(' '),
    );
  // Six minutes part the second message from the third. The fifth and sixth are two minutes apart,
  // but midnight lies between them.
  expect(marks).toEqual([
    'day first',
    'last',
    'first last',
    'first last',
    'first last',
    'day first last',
    'first last',
    'first last',
  ]);
});
