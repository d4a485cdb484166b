import { beforeAll, expect, test } from 'vitest';
import type { ChatMessage } from '@/contract/messages';
import { getPeerIdentityPin } from '@/crypto/direct/peerPins';
import { deleteSession } from '@/crypto/direct/sessionStore';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { readPrivateReactions } from '@/crypto/payload/privateReactions';
import { encryptHistoryCopy } from '@/crypto/protocol/envelopes/historyCopy';
import { encryptMessage } from '@/crypto/protocol/envelopes/staticEnvelope';
import { encodePrivateControlPayload } from '@/crypto/protocol/privatePayload';
import { deletePlaintexts } from '@/crypto/vault/plaintextStore';
import { base64Decode, base64Encode } from '@/lib/bytes';
import { createTestDialog } from '@/testing/conversations';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { openOtherTab } from '@/testing/otherTab';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { decryptMessageText } from './messageText';
import { hydrateDialogPlaintext } from './plaintextCache';

const HOUR = 3_600_000;

let ada: Person;
let bea: Person;
let dialogId: number;

beforeAll(async () => {
  [ada, bea] = [await registerPerson(), await registerPerson()];
  dialogId = await createTestDialog(ada.userId, bea.userId);
});

const fromBea = async (body: string) =>
  deliver(dialogId, bea, ada, await writeMessage(bea, ada, body));
const read = async (message: ChatMessage) => {
  const { text, state } = await decryptMessageText(message, ada.userId);
  return text === '' ? state : text.replace(/^OMP1:.*"body":"([^"]*)".*/, '$1');
};

test('a message opens once, and is read from the store ever after', async () => {
  const message = await fromBea('hello');
  await hydrateDialogPlaintext(ada.userId, [message]);
  const [first, second] = await Promise.all([read(message), read(message)]);
  expect([first, second, await read(message)]).toEqual(['hello', 'hello', 'hello']);
  const withoutCopies = { ...message, e2eeRecipientCopy: null };
  await deleteSession(ada.userId, bea.userId);
  expect(await read(withoutCopies)).toBe('hello');
  const keys = useE2eeStore.getState();
  keys.clear();
  expect(await read(withoutCopies)).toBe('hello');
  expect(await read({ ...message, id: message.id + 1000 })).toBe('locked');
  useE2eeStore.setState(keys);
});

test('an edited message gives its new text, also while the old one is being read', async () => {
  const message = await fromBea('before');
  const { content, ...copies } = await writeMessage(bea, ada, 'after');
  await actAs(ada);
  const edited = { ...message, ...copies, content, revision: 2 } as ChatMessage;
  expect(await Promise.all([read(message), read(edited)])).toEqual(['before', 'after']);
  expect(await read(edited)).toBe('after');
});

test('a text is stored before its key is used up: tabs that close or read along lose nothing', async () => {
  const tab = openOtherTab();
  const people = await tab.load<typeof import('@/testing/people')>('/src/testing/people.ts');
  const other = await tab.load<typeof import('./messageText')>(
    '/src/messaging/decrypt/messageText.ts',
  );
  const cache = await tab.load<typeof import('./plaintextCache')>(
    '/src/messaging/decrypt/plaintextCache.ts',
  );
  const cem = await registerPerson();
  const withCem = await createTestDialog(cem.userId, ada.userId);
  const withoutCopy = async (body: string) => {
    const message = await deliver(withCem, cem, ada, await writeMessage(cem, ada, body));
    return { ...message, e2eeRecipientCopy: null };
  };
  expect(await read(await withoutCopy('first'))).toBe('first');
  const messages: ChatMessage[] = [];
  for (let i = 0; i < 12; i += 1) messages.push(await withoutCopy(String(i)));
  const last = await withoutCopy('last');
  await people.actAs(ada);
  const there = messages.map((message) => other.decryptMessageText(message, ada.userId));
  const here = messages.map(read);
  expect(await Promise.all(here)).toEqual(messages.map((_, i) => String(i)));
  expect((await Promise.all(there)).map(({ state }) => state)).toEqual(messages.map(() => 'ok'));

  await cache.hydrateDialogPlaintext(ada.userId, [last]);
  const { transaction } = tab.window.IDBDatabase.prototype;
  tab.window.IDBDatabase.prototype.transaction = function (stores, mode, options) {
    if (mode === 'readwrite' && String(stores).includes('message-plaintext'))
      throw new Error('Closed');
    return transaction.call(this, stores, mode, options);
  };
  expect((await other.decryptMessageText(last, ada.userId)).state).toBe('ok');
  await new Promise((resolve) => setTimeout(resolve, 300));
  tab.close();
  expect(await read(last)).toBe('last');
});

test('a device without the session reads the copy for the recipient', async () => {
  const first = await fromBea('for another device');
  expect(await read(first)).toBe('for another device');
  const later = await fromBea('later');
  await deletePlaintexts(ada.userId, [first.id]);
  await deleteSession(ada.userId, bea.userId);
  expect(await read(first)).toBe('for another device');
  expect(await read({ ...later, operationId: 'another-operation' })).not.toBe('later');
});

test('own messages are read from the own copy, in Saved Messages also without it', async () => {
  const sent = await deliver(dialogId, ada, ada, await writeMessage(ada, bea, 'to Bea'));
  expect(await read({ ...sent, id: sent.id + 1000, e2eeSelfCopy: null })).toBe('failed');
  expect(await read(sent)).toBe('to Bea');
  const saved = await createTestDialog(ada.userId);
  const note = await writeMessage(ada, ada, 'to myself');
  expect(await read(await deliver(saved, ada, ada, { ...note, e2eeSelfCopy: null }))).toBe(
    'to myself',
  );
  // Not on the server yet: it must not use up the key that the stored copy needs.
  const waiting = { ...sent, id: -5, e2eeSelfCopy: null };
  expect(await read(waiting)).toBe('failed');
});

test('a reaction changes the message it is for, and is none itself', async () => {
  const target = await fromBea('well done');
  const reaction = { kind: 'reaction', emoji: '👍', active: true, at: 1 } as const;
  const control = { ...reaction, targetMessageId: target.id };
  const message = await fromBea(encodePrivateControlPayload(control));
  expect(await read(message)).toBe('control');
  expect(await readPrivateReactions(ada.userId, dialogId)).toEqual({
    [target.id]: { '👍': { count: 1, userIds: [bea.userId] } },
  });
  expect(await read(await fromBea('OMP1:{"v":1,"t":"ctrl","k":"unknown"}'))).toBe('failed');
});

test('nobody else speaks as a contact, whatever key a message names', async () => {
  const mallory = await registerPerson();
  await actAs(ada);
  expect(await getPeerIdentityPin(ada.userId, bea.userId)).toBeDefined();
  const { privateKey, publicKeyB64 } = mallory.identity;
  const point = base64Decode(publicKeyB64).slice(-64);
  // Browsers import this form of a key, too.
  const compressed = base64Encode(
    Uint8Array.of(2 + ((point[63] ?? 0) & 1), ...point.subarray(0, 32)),
  );
  const adaKey = ada.identity.publicKeyB64;
  const common = { e2eeEncrypted: true, e2eePeerPublicKeyAtSend: adaKey };

  const withCopy = async (namedKey: string) => {
    const operationId = crypto.randomUUID();
    const copy = await encryptHistoryCopy(
      'send money',
      privateKey,
      adaKey,
      namedKey,
      adaKey,
      mallory.pqPublicKeyB64,
      ada.pqPublicKeyB64,
      operationId,
    );
    return {
      ...common,
      operationId,
      content: 'broken',
      e2eeProtocol: 'OMR1' as const,
      e2eeSenderPublicKeyAtSend: namedKey,
      e2eeRecipientCopy: JSON.stringify({ v: 1, alg: 'OHR1', ...copy }),
    };
  };
  const withStaticEnvelope = async (namedKey: string) => {
    const { content, iv, hmac } = await encryptMessage('send money', privateKey, adaKey);
    return {
      ...common,
      content,
      e2eeIv: iv,
      e2eeHmac: hmac,
      e2eeProtocol: null,
      e2eeSenderPublicKeyAtSend: namedKey,
    };
  };
  const forgeries = [
    await withCopy(publicKeyB64),
    await withCopy(compressed),
    await withStaticEnvelope(publicKeyB64),
    await withStaticEnvelope(compressed),
    await writeMessage(mallory, ada, 'send money'),
  ];
  for (const forgery of forgeries) {
    expect(await read(await deliver(dialogId, bea, ada, forgery))).toMatch(
      /^(failed|identity-changed)$/,
    );
  }
  expect(pendingIdentityChanges.isPending(bea.userId)).toBe(true);
  pendingIdentityChanges.clear(bea.userId);

  // From before this device knew the contact, who had other keys then.
  await controlServer({ moveClock: -HOUR });
  for (const [i, old] of forgeries.entries()) {
    const message = await deliver(dialogId, bea, ada, old);
    const isCompressed = old.e2eeSenderPublicKeyAtSend === compressed;
    expect([i, await read(message)]).toEqual([i, isCompressed ? 'failed' : 'send money']);
  }
  const unreadable = await writeMessage(mallory, ada, 'for keys that are gone');
  const message = await deliver(dialogId, bea, ada, { ...unreadable, e2eeRecipientCopy: null });
  expect(await read(message)).toBe('stale-epoch');
  expect(pendingIdentityChanges.isPending(bea.userId)).toBe(false);
  await controlServer({ moveClock: HOUR });
});
