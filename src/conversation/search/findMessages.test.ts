/*
 * Checks `findMessages` on one conversation in which the stored texts differ in why they are found
 * or left out. Loaded messages come from `items`, older ones from the index alone, and 40 is the
 * border below which history is not loaded yet.
 */
import { expect, test } from 'vitest';
import {
  encodePrivateControlPayload,
  encodePrivateTextPayload,
} from '@/crypto/protocol/privatePayload';
import { emptyDialogEntry } from '@/messaging/store/messageStore';
import { testMessage } from '@/testing/messages';
import { addToIndex, findMessages, type TextIndex } from './findMessages';

const stored = (messageId: number, body: string, revision = 1) => ({
  messageId,
  revision,
  text: encodePrivateTextPayload({ body }),
});

test('the search finds what can still be read, and nothing that is gone', () => {
  const index: TextIndex = new Map();
  const reaction = encodePrivateControlPayload({
    kind: 'reaction',
    targetMessageId: 1,
    emoji: '☕',
    active: true,
    at: 1,
  });
  addToIndex(index, [
    stored(90, 'Coffee, before the edit'),
    stored(80, 'Coffee, deleted'),
    stored(70, 'Coffee, hidden'),
    { messageId: 60, revision: 1, text: reaction },
    stored(50, 'Coffee, taken out of the middle'),
    stored(20, 'COFFEE, further up'),
    stored(10, 'Coffee, hidden further up'),
  ]);
  const sealed = { e2eeEncrypted: true, content: 'cipher' };
  const items = [
    testMessage({ id: 70, ...sealed }),
    testMessage({ id: 80, ...sealed, isDeleted: true }),
    testMessage({
      id: 90,
      ...sealed,
      revision: 2,
      _plaintext: 'Tea, after the edit, می\u200cخواهم',
    }),
    testMessage({ id: 95, ...sealed, _plaintext: encodePrivateTextPayload({ body: 'coffee!' }) }),
    testMessage({ id: -1, ...sealed, _plaintext: 'coffee, on its way' }),
  ];
  const hidden = new Set([70, 10]);
  const conversation = { ...emptyDialogEntry, items, hasMore: true, nextBeforeId: 40 };
  const find = (query: string, hasMore = true) =>
    findMessages(query, { ...conversation, hasMore }, index, hidden);
  // Of the loaded messages only 95 matches: 90 is at revision 2, so its stored text of revision 1
  // gives way to the new words, and -1 is passed over as an id that is not positive. Of the
  // others, 20 lies below 40 and stays, while 50 lies above it without being loaded and so counts
  // as cleared.
  expect(find(' coffee ')).toEqual([95, 20]);
  // With the whole history loaded, whatever is not in it was cleared.
  expect(find('coffee', false)).toEqual([95]);
  // The message has a zero-width non-joiner where the query has a space; folding must make the two
  // match.
  expect([find('after the edit'), find('می خواهم')]).toEqual([[90], [90]]);
  expect([find('c'), find('☕'), find('OMP1')]).toEqual([[], [], []]);
});
