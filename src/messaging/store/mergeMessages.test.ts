/*
 * Checks that merging gives the same list whatever order the copies of a message arrive in. The
 * fixtures follow one message from its optimistic row to its deletion, each built on an earlier
 * one, and `permutations` feeds them in every order. The later tests fix which of two copies wins
 * and how rows of the same instant are sorted.
 */
import { expect, test } from 'vitest';
import type { ChatMessage } from '@/contract/messages';
import { testMessage } from '@/testing/messages';
import { mergeDialogMessages } from './mergeMessages';

function permutations<T>(values: readonly T[]): T[][] {
  if (values.length < 2) return [[...values]];
  // Takes each value in turn as the first and permutes the rest; `toSpliced` leaves the input as
  // it is.
  return values.flatMap((value, i) =>
    permutations(values.toSpliced(i, 1)).map((others) => [value, ...others]),
  );
}

const second = (n: number) => `2026-01-01T10:00:0${n}.000Z`;

const sealed = { e2eeEncrypted: true, e2eeProtocol: 'OMR1', content: 'sealed' } as const;
/**
 * The id is minus 10:00:00 of that day in milliseconds, the form that `createLocalMessage` gives.
 * Only the operation id links this row to message 42.
 */
const optimistic = testMessage({
  ...sealed,
  id: -1_767_261_600_000,
  operationId: 'x',
  deliveredAt: second(0),
  _tempId: 'x',
  _status: 'sending',
  _plaintext: 'hello',
  _uploadProgress: 0.5,
});
const stored = testMessage({
  ...sealed,
  id: 42,
  operationId: 'x',
  createdAt: second(2),
  updatedAt: second(2),
  revision: 1,
  e2eeSelfCopy: null,
});
/**
 * Only this copy carries the self copy. The later ones have null there, and merging must fill it
 * in while the text is the same.
 */
const acknowledged = { ...stored, e2eeSelfCopy: 'copy' };
const delivered = { ...stored, deliveredAt: second(3) };
const seen = { ...delivered, seenAt: second(4), isRead: true };
const edited = {
  ...seen,
  content: 'sealed again',
  e2eeSelfCopy: null,
  revision: 2,
  editedAt: second(5),
  updatedAt: second(5),
};
/**
 * Keeps revision 2 like `edited`, so the deletion has to win by `isDeleted`, which is compared
 * before the revision.
 */
const deleted = { ...edited, content: '', isDeleted: true, deletedAt: second(6) };
/**
 * Has the same operation id but another sender, so it must stay a row of its own.
 */
const foreign = testMessage({ id: 43, senderId: 2, operationId: 'x', createdAt: second(1) });

const outcomes: [string, ChatMessage[], string | undefined, Partial<ChatMessage>][] = [
  [
    'sent and seen',
    [optimistic, acknowledged, delivered, seen],
    'hello',
    { content: 'sealed', e2eeSelfCopy: 'copy', seenAt: second(4) },
  ],
  [
    'edited on another device before the acknowledgement',
    [optimistic, acknowledged, seen, edited],
    undefined,
    { content: 'sealed again', e2eeSelfCopy: null, revision: 2 },
  ],
  [
    'deleted',
    [optimistic, acknowledged, edited, deleted],
    undefined,
    { content: '', e2eeSelfCopy: null, isDeleted: true },
  ],
];

test.each(outcomes)(
  'a message that was %s is one row in every order',
  (_, copies, text, expected) => {
    // Four copies and the foreign message give 120 orders, each merged in two ways: 240 results
    // that must be equal.
    const results = permutations([...copies, foreign]).flatMap((order) => {
      const oneByOne = order.reduce<ChatMessage[]>(
        (all, copy) => mergeDialogMessages(all, [copy]),
        [],
      );
      // Here several copies meet within one call, both in the existing list and in the arriving
      // one.
      return [oneByOne, mergeDialogMessages(order.slice(0, 2), order.slice(2))];
    });
    const [first] = results;
    expect(first).toMatchObject([{ id: 43 }, { id: 42, _status: 'sent', ...expected }]);
    expect(first?.[1]).not.toHaveProperty('_tempId');
    // `hello` belongs to revision 1. Once a copy of revision 2 is the newest, the old plaintext
    // must not be shown with it.
    expect(first?.[1]?._plaintext).toBe(text);
    for (const result of results) expect(result).toEqual(first);
  },
);

test('of two copies the later one wins, and the arriving one of two that are equally old', () => {
  const copy = (content: string, fields: Partial<ChatMessage>) =>
    testMessage({ id: 5, content, ...fields });
  // Deletion is compared first, then the revision, where a missing one counts as 1, then the time
  // of change. In the first case revision 2 therefore beats a later `updatedAt`.
  const cases: [ChatMessage, ChatMessage, string][] = [
    [copy('a', { revision: 2 }), copy('b', { updatedAt: second(9) }), 'a'],
    [copy('a', { updatedAt: second(2) }), copy('b', { updatedAt: second(1) }), 'a'],
    [copy('a', { updatedAt: second(2) }), copy('b', { updatedAt: second(2) }), 'b'],
    // What a live event has changed outlives a page that was on its way.
    [
      copy('a', { updatedAt: second(1), editedAt: second(5) }),
      copy('b', { updatedAt: second(1) }),
      'a',
    ],
    [copy('', { isDeleted: true }), copy('b', { revision: 3 }), ''],
  ];
  for (const [there, arriving, content] of cases) {
    expect(mergeDialogMessages([there], [arriving])).toMatchObject([{ content }]);
  }
});

test('messages of the same instant stand by id, those without a server id first', () => {
  const ids = [9, 3, -5].map((id) => testMessage({ id }));
  const old = testMessage({ id: 20, createdAt: '2025-12-31T23:00:00.000+00:00' });
  // The old message arrives last and still goes to the front, since its place is found by time.
  expect(mergeDialogMessages(ids, [old]).map(({ id }) => id)).toEqual([20, -5, 3, 9]);
});
