/*
 * Checks which copy of a message may use a text held in memory, which text is dropped first, and
 * how stored texts get in. `cachedPlaintextFor` compares the state of the whole message, while
 * `peekDecryptedText` goes by the id alone, so the tests choose between them on purpose. The cache
 * belongs to the module and outlives a test; the epoch event after each one empties it. The
 * signed-in user is not reset by that, so tests that hydrate set it themselves.
 */
import { afterEach, expect, test } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import {
  encodePrivateControlPayload,
  encodePrivateTextPayload,
} from '@/crypto/protocol/privatePayload';
import { writePlaintext } from '@/crypto/vault/plaintextStore';
import { useAuthStore } from '@/session/authStore';
import { testMessage } from '@/testing/messages';
import {
  cachedPlaintextFor,
  hydrateDialogPlaintext,
  hydrateListedText,
  peekDecryptedText,
  rememberPlaintext,
} from './plaintextCache';

const changeEpoch = () => window.dispatchEvent(new Event('osmire:e2ee-epoch-changed'));
afterEach(changeEpoch);

const sealed = (id: number, content = `cipher ${id}`) =>
  testMessage({ id, content, e2eeEncrypted: true, e2eeProtocol: 'OMR1' });

test('a text counts for the state of the message that it was read from', () => {
  const message = sealed(1);
  rememberPlaintext(message, 'text');
  expect(cachedPlaintextFor({ ...message, seenAt: 'now' })).toBe('text');
  // Each copy is a new object, so its source is worked out afresh. `seenAt` is no part of that
  // source, but all three of these changes are.
  for (const change of [{ revision: 2 }, { content: 'other' }, { e2eeSelfCopy: 'copy' }]) {
    expect(cachedPlaintextFor({ ...message, ...change })).toBeUndefined();
  }
  changeEpoch();
  expect(cachedPlaintextFor(message)).toBeUndefined();
  // Negative ids are turned away by `rememberPlaintext`, so even the very same object finds
  // nothing.
  const waiting = sealed(-1);
  rememberPlaintext(waiting, 'text');
  expect(cachedPlaintextFor(waiting)).toBeUndefined();
});

test('keeps the 1,200 texts that were used last', () => {
  for (let id = 1; id <= 1200; id += 1) rememberPlaintext(sealed(id), `${id}`);
  // Reading moves 1 to the end and leaves 2 as the oldest. Text 1201 exceeds the limit by one, so
  // only 2 goes.
  cachedPlaintextFor(sealed(1));
  rememberPlaintext(sealed(1201), '1201');
  expect([1, 2, 3, 1201].map(peekDecryptedText)).toEqual(['1', undefined, '3', '1201']);
});

test('a look at a text shows what people read', () => {
  const token = encodePrivateControlPayload({ kind: 'delivery-token', token: 'A'.repeat(44) });
  const texts = ['plain', encodePrivateTextPayload({ body: 'body' }), token, 'OMP1:broken'];
  for (const [i, text] of texts.entries()) rememberPlaintext(sealed(i + 1), text);
  expect([1, 2, 3, 4, 5].map(peekDecryptedText)).toEqual([
    'plain',
    'body',
    undefined,
    undefined,
    undefined,
  ]);
});

test('stored texts come into memory for who is signed in, and not across a change of keys', async () => {
  const signIn = (id: number) => useAuthStore.setState({ user: { id } as CurrentUser });
  await writePlaintext(1, 7, 5, 'stored', 'cipher 5');
  signIn(2);
  await hydrateDialogPlaintext(1, [sealed(5)]);
  signIn(1);
  // Deliberately not awaited: the call notes its epoch before it waits for the store, so the
  // change on the next line makes it discard what it read.
  const late = hydrateDialogPlaintext(1, [sealed(5)]);
  changeEpoch();
  await late;
  expect(peekDecryptedText(5)).toBeUndefined();
  await hydrateDialogPlaintext(1, [sealed(5), sealed(6)]);
  expect([5, 6].map(peekDecryptedText)).toEqual(['stored', undefined]);
});

test('the list, which has a message in part, hides its text from nobody who has the whole', async () => {
  useAuthStore.setState({ user: { id: 1 } as CurrentUser });
  await writePlaintext(1, 7, 5, 'stored', 'cipher 5');
  const part = { id: 5, content: 'cipher 5' };
  await hydrateListedText(1, part);
  expect(peekDecryptedText(5)).toBe('stored');
  // The entry made from the part does not answer for the whole message, so the store is read again
  // and the entry replaced. The listed read after it finds id 5 taken and must leave it alone.
  await hydrateDialogPlaintext(1, [sealed(5)]);
  await hydrateListedText(1, part);
  expect(cachedPlaintextFor(sealed(5))).toBe('stored');
});
