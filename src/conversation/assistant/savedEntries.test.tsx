/*
 * Checks how a saved message becomes a calendar entry: first through the parser alone, then
 * through the hook that reads a dialog from the message store. The helpers build a valid record
 * and message, so each case changes only what it is about.
 */
import { beforeEach, expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { encodePrivateTextPayload } from '@/crypto/protocol/privatePayload';
import { useMessageStore } from '@/messaging/store/messageStore';
import { testMessage } from '@/testing/messages';
import { parseSavedEntry, useSavedEntries } from './savedEntries';

const record = (fields: object = {}) =>
  JSON.stringify({
    v: 2,
    kind: 'smart_action',
    intent: 'CALENDAR',
    targetTab: 'calendar',
    sourceDialogId: 5,
    sourceMessageId: 9,
    at: '2026-05-04 17:30',
    ...fields,
  });

const parse = (fields: Partial<Parameters<typeof parseSavedEntry>[0]>) =>
  parseSavedEntry({
    messageId: 3,
    payload: record(),
    text: 'Dentist',
    savedAt: new Date(),
    ...fields,
  });

test('the first line is the title, and a line that repeats the time is left out', () => {
  // The second line equals the record's `at` and is dropped, and the blank lines around the body
  // go with it. Months count from 0 in `Date`, so 4 is May.
  expect(
    parse({ text: ' \n Dentist \n2026-05-04 17:30\n\n Bring the papers\nand the card ' }),
  ).toMatchObject({
    title: 'Dentist',
    body: 'Bring the papers\nand the card',
    at: new Date(2026, 4, 4, 17, 30),
    sourceDialogId: 5,
    sourceMessageId: 9,
  });
  // A day that does not exist, an hour past 23 and a missing time all leave a valid entry without
  // a time. Were there no entry, `?.at` would give undefined and the check would fail.
  for (const at of ['2026-02-30 10:00', '2026-05-04 24:00', undefined]) {
    expect(parse({ payload: record({ at }) })?.at).toBe(null);
  }
});

// In the last case the text only repeats the time, so nothing is left for a title.
test.for([
  ['a record for another tab', { payload: record({ intent: 'NOTE' }) }],
  ['no record', { payload: null }],
  ['a message on its way', { messageId: -3 }],
  ['nothing but the time', { text: '2026-05-04 17:30' }],
] as const)('%s is no entry', ([, fields]) => {
  expect(parse(fields)).toBe(null);
});

// The store is shared by all tests, so messages of an earlier one would show up in the next.
beforeEach(() => useMessageStore.getState().clearAll());

test('of a sealed message only the record inside counts', async () => {
  // The outer payload always names dialog 666, and the one inside, if present, names 5. Any 666 in
  // the result would come from the outside.
  const sealed = (id: number, payload: string | null, createdAt: string) =>
    testMessage({
      id,
      dialogId: 7,
      createdAt,
      e2eeEncrypted: true,
      payload: record({ sourceDialogId: 666 }),
      _plaintext: encodePrivateTextPayload({ body: `Entry ${id}`, payload }),
    });
  useMessageStore.getState().setInitial(7, {
    messages: [
      sealed(1, record(), '2026-05-01T10:00:00Z'),
      sealed(2, null, '2026-05-02T10:00:00Z'),
      sealed(3, record(), '2026-05-03T10:00:00Z'),
    ],
    hasMore: false,
    nextBeforeId: null,
  });
  const { result } = await renderHook(() => useSavedEntries(7));
  // Entry 2 has no record inside and is missing despite its outer one. The others come newest
  // first.
  await expect
    .poll(() => result.current.map(({ title, sourceDialogId }) => [title, sourceDialogId]))
    .toEqual([
      ['Entry 3', 5],
      ['Entry 1', 5],
    ]);
});
