/*
 * Checks that rows in the stored format can still be read by the features that own them. Each case
 * names the store, purpose, context and text of one row; the test seals the text, puts the row in
 * raw, and compares what the feature's own loading function returns. Since nothing goes through
 * the features' write functions, a change made to writing and reading alike still fails here.
 */
import { expect, test } from 'vitest';
import { loadSession } from '@/crypto/direct/sessionStore';
import { loadGroupState, loadReceiverKey, openReceiverKey } from '@/crypto/group/groupStateStore';
import { loadIdentity } from '@/crypto/identity/keystore';
import { readPrivateReactions } from '@/crypto/payload/privateReactions';
import { loadPrivatePrekeys } from '@/crypto/prekeys/privatePrekeys';
import { generateIdentity } from '@/crypto/protocol/envelopes/identityKeys';
import { getAppSecret } from '@/crypto/vault/appSecrets';
import { readPlaintext } from '@/crypto/vault/plaintextStore';
import { base64Encode, sha256, utf8Encode } from '@/lib/bytes';
import { loadComposerDrafts } from '@/messaging/drafts/draftRecords';
import { readOutboxRecords } from '@/messaging/outbox/outboxRecords';
import {
  sealLocalText,
  type VaultSealedRecord,
  type VaultStoreName,
  vaultRequest,
} from './localVault';

const { publicKeyB64, privateJwk } = await generateIdentity();
/**
 * The first 16 bytes of the SHA-256 of `cipher`, in base64. The plaintext row carries it, and
 * `readPlaintext` is asked with the same `cipher`.
 */
const wire = base64Encode((await sha256(utf8Encode('cipher'))).subarray(0, 16));

const session = {
  id: '7:8',
  userId: 7,
  peerUserId: 8,
  peerIdentityKey: 'key',
  peerSigningKey: '',
  establishedFromEk: null,
  state: { rk: 'secret' },
  createdAt: 1,
  updatedAt: 2,
};
const groupState = { id: '7:5', userId: 7, dialogId: 5, own: null, receivers: {}, updatedAt: 2 };
const receiverPlace = { userId: 7, dialogId: 6, senderId: 8, distributionId: 'name' };
/**
 * Its `skipped` is empty on purpose for the skipped keys case below, where the key for 70 has to
 * come from a row of its own.
 */
const receiverKey = { senderId: 8, distributionId: 'name', iteration: 90, skipped: {} };
const prekeys = {
  userId: 7,
  nextKeyId: 3,
  signedPreKey: null,
  previousSignedPreKey: null,
  kemPreKey: null,
  previousKemPreKey: null,
  oneTimePreKeys: [],
  kemOneTimePreKeys: [],
};
const reaction = { dialogId: 5, messageId: 6, reactorId: 8, emoji: ':)', active: true, at: 1 };

interface StoredRow {
  store: VaultStoreName;
  purpose: string;
  /**
   * Has to equal, character for character, what the feature derives when it reads, or the sealed
   * text does not open. Several join their parts with a null character.
   */
  context: string;
  /**
   * What is sealed, exactly: a bare text for drafts and secrets, JSON written out for the features
   * that keep objects.
   */
  text: string;
  /**
   * Puts the sealed part where the feature looks for it: spread among the other fields, or under
   * one field, as `value` for app secrets and `protectedSecrets` for identities.
   */
  row: (sealed: VaultSealedRecord) => object;
  read: () => Promise<unknown>;
  expected: unknown;
}

/**
 * Store names, purposes, contexts and ids are written out and not imported, so that renaming one
 * in a feature fails here instead of changing both sides at once.
 */
const rows: StoredRow[] = [
  {
    store: 'composer-drafts',
    purpose: 'composer-draft',
    context: 'dialog:5',
    text: 'a draft',
    row: (sealed) => ({ id: '7:5', userId: 7, dialogId: 5, updatedAt: 1, ...sealed }),
    read: () => loadComposerDrafts(7),
    expected: new Map([[5, 'a draft']]),
  },
  {
    store: 'message-outbox',
    purpose: 'message-outbox',
    context: 'operation:op-1',
    text: '{"waits":true}',
    row: (sealed) => ({ id: '7:op-1', userId: 7, tempId: 'op-1', storedAt: 1, ...sealed }),
    read: () => readOutboxRecords(7),
    expected: new Map([['op-1', '{"waits":true}']]),
  },
  {
    store: 'app-secrets',
    purpose: 'app-secret',
    context: 'memory-v1',
    text: 'a secret',
    row: (value) => ({ id: '7:memory-v1', userId: 7, name: 'memory-v1', value, updatedAt: 1 }),
    read: () => getAppSecret(7, 'memory-v1', true),
    expected: 'a secret',
  },
  {
    store: 'private-reactions',
    purpose: 'private-reactions',
    context: '5:6:8::)',
    text: JSON.stringify(reaction),
    // The parts are dialog 5, message 6, reactor 8 and the emoji `:)`, joined by colons; the
    // double colon is a separator followed by the emoji's own.
    row: (sealed) => ({ id: '7:5:6:8::)', userId: 7, dialogKey: '7:5', ...sealed }),
    read: () => readPrivateReactions(7, 5),
    expected: { 6: { ':)': { count: 1, userIds: [8] } } },
  },
  {
    store: 'message-plaintext',
    purpose: 'message-plaintext',
    context: 'dialog:5\0message:6',
    text: 'a text',
    row: (sealed) => ({
      ...{ id: '7:6', userId: 7, dialogId: 5, messageId: 6, storedAt: 1 },
      ...{ wire, revision: 1, senderId: 8 },
      ...sealed,
    }),
    read: () => readPlaintext(7, 6, 'cipher'),
    expected: 'a text',
  },
  {
    store: 'ratchet-sessions',
    purpose: 'omr1-session',
    context: 'account:7\0peer:8',
    text: JSON.stringify(session),
    row: (sealed) => ({
      ...{ id: '7:8', userId: 7, peerUserId: 8, createdAt: 1, updatedAt: 2 },
      ...sealed,
    }),
    read: () => loadSession(7, 8),
    expected: session,
  },
  {
    store: 'group-keys',
    purpose: 'ogs1-group-state',
    context: 'account:7\0dialog:5',
    text: JSON.stringify(groupState),
    row: (sealed) => ({ id: '7:5', userId: 7, dialogId: 5, updatedAt: 2, ...sealed }),
    read: () => loadGroupState(7, 5),
    expected: groupState,
  },
  {
    store: 'group-keys',
    purpose: 'ogs1-receiver-key',
    context: 'account:7\0dialog:6\0sender:8\0key:name',
    text: JSON.stringify(receiverKey),
    row: (sealed) => ({ id: '7:6:8:name', ...receiverPlace, updatedAt: 2, ...sealed }),
    read: () => loadReceiverKey(receiverPlace),
    expected: receiverKey,
  },
  {
    store: 'group-keys',
    purpose: 'ogs1-skipped-keys',
    context: 'account:7\0dialog:6\0sender:8\0key:name\0block:1',
    text: '{"70":"key"}',
    // The id is that of the receiver key with the block number added, padded to six digits: block
    // 1 gives `000001`. No row is removed between the cases here, so the receiver key from the
    // case above is still stored at this place.
    row: (sealed) => ({
      ...{ id: '7:6:8:name:000001', ...receiverPlace, block: 1, updatedAt: 2 },
      ...sealed,
    }),
    read: async () => (await openReceiverKey(receiverPlace, 70))?.key.skipped,
    expected: { 70: 'key' },
  },
  {
    store: 'group-keys',
    purpose: 'ogs1-earlier-keys',
    context: 'account:7\0dialog:4',
    text: JSON.stringify({ '8:name': receiverKey }),
    // One row holds several keys, by sender and distribution: `8:name`. Dialog 4 gets no receiver
    // key row of its own in these cases, so the key that is read has to come out of this map.
    row: (sealed) => ({ id: '7:4:earlier', userId: 7, dialogId: 4, updatedAt: 2, ...sealed }),
    read: () => loadReceiverKey({ ...receiverPlace, dialogId: 4 }),
    expected: receiverKey,
  },
  {
    store: 'prekeys',
    purpose: 'omr1-private-prekeys',
    context: 'account:7',
    text: JSON.stringify(prekeys),
    row: (sealed) => ({ userId: 7, ...sealed }),
    read: () => loadPrivatePrekeys(7),
    expected: prekeys,
  },
  {
    store: 'identities',
    purpose: 'e2ee-account-identity',
    context: `public:${publicKeyB64.length}:${publicKeyB64}\0version:3`,
    text: JSON.stringify({ privateJwk }),
    // The context above is built from the public key, its length and the version, so
    // `publicKeyB64` and `keyVersion` must be the same in the row.
    row: (protectedSecrets) => ({
      ...{ userId: 7, publicKeyB64, keyVersion: 3, createdAt: '2026-01-02T03:04:05.000Z' },
      protectedSecrets,
    }),
    read: () => loadIdentity(7),
    expected: expect.objectContaining({ publicKeyB64, keyVersion: 3, privateJwk }),
  },
];

test.each(rows)('$store: what devices hold can still be read', async (stored) => {
  const { store, purpose, context, text, row, read, expected } = stored;
  // Sealed as text in every case: where a feature keeps JSON, the text is that JSON already, and
  // sealing it as JSON would encode it twice.
  const sealed = await sealLocalText(7, purpose, context, text);
  await vaultRequest(store, 'readwrite', (rows) => rows.put(row(sealed)));
  expect(await read()).toEqual(expected);
});
