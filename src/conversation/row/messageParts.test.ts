/*
 * Checks which payloads `parseChatArtifact` accepts as cards and which references
 * `messageReferences` lets through. A table sets accepted payloads beside near misses, and the
 * last test gives the same forged fields to an encrypted and to a plain message.
 */
import { expect, test } from 'vitest';
import { testMessage } from '@/testing/messages';
import { parseChatArtifact } from './chatArtifact';
import { messageReferences } from './messageReferences';

/**
 * Its letters come in both cases, so the accepted rows also require that the case of hex digits
 * does not matter.
 */
const id = '3f2504e0-4f89-11d3-9a0c-0305E82C3301';
const poll = { v: 1, kind: 'chat_poll', pollId: id, options: ['Thursday', 'Friday'] };

test.each([
  [{ v: 1, kind: 'chat_board', boardId: id }, true],
  [{ v: 1, kind: 'chat_board', boardId: id, title: 'Trip' }, false],
  [{ v: '1', kind: 'chat_board', boardId: id }, false],
  [{ v: 1, kind: 'chat_together', itemId: 'mine' }, false],
  [poll, true],
  [{ ...poll, options: ['Thursday'] }, false],
  [{ ...poll, options: ['Thursday', '  '] }, false],
  [{ ...poll, options: ['Thursday', 'x'.repeat(81)] }, false],
  [{ ...poll, options: Array.from({ length: 9 }, String) }, false],
  [[poll], false],
])('%j is a card: %s', (payload, isCard) => {
  expect(parseChatArtifact(JSON.stringify(payload)) !== null).toBe(isCard);
});

test('nothing is read of a payload that is broken or too long', () => {
  expect(parseChatArtifact('{"v":1')).toBeNull();
  // Trailing spaces are valid JSON, so this text would still parse; its length is what has to be
  // refused.
  expect(parseChatArtifact(JSON.stringify(poll) + ' '.repeat(4000))).toBeNull();
});

test('the server cannot put an answer, a source or a card under sealed words', () => {
  const forged = {
    replyTo: { id: 9, content: 'Shall I pay?', type: 'text' as const, senderUsername: 'eve' },
    forwardedFrom: { id: 9, senderUsername: 'eve' },
    payload: JSON.stringify(poll),
  };
  const sealed = testMessage({ ...forged, e2eeEncrypted: true, e2eeProtocol: 'OMR1' });
  // Only message 4 can be found. Its type and sender fill the reply below, while the content stays
  // null.
  const find = (asked: number) => (asked === 4 ? testMessage({ id: 4, type: 'image' }) : undefined);
  const nothing = { replyTo: null, forwardedFrom: null, payload: null };
  const unread = { privatePayload: null, repliedId: null };
  expect(messageReferences(sealed, unread, find)).toEqual(nothing);
  expect(messageReferences(sealed, { privatePayload: {}, repliedId: 4 }, find)).toEqual({
    ...nothing,
    replyTo: { id: 4, content: null, type: 'image', senderUsername: 'ada' },
  });
  // Without encryption and without a private payload, the same fields come through untouched.
  expect(messageReferences(testMessage(forged), unread, find)).toEqual(forged);
});
