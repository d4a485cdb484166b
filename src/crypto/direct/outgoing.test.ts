/*
 * Sends direct messages through the real encryption code against a test server and opens the
 * results again with the keys of either side. People are registered with published keys, one of
 * them is unlocked into the key store, and requests are built from account objects, which may be
 * deliberately out of date or mixed. Later tests replace or refuse server answers to see which
 * identity changes are accepted, refused or left waiting for the user.
 */
import { afterEach, expect, test } from 'vitest';
import type { SignedPrekey } from '@/contract/encryption';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { getPrekeyBundle, getPrekeyStatus } from '@/crypto/keyServer';
import { decryptHistoryCopy } from '@/crypto/protocol/envelopes/historyCopy';
import { decryptMessage } from '@/crypto/protocol/envelopes/staticEnvelope';
import { createSigningKeyPair, signPrekey } from '@/crypto/protocol/prekeys';
import { base64Decode, base64Encode } from '@/lib/bytes';
import { serve } from '@/testing/network';
import {
  type EncryptedAccount,
  publishIdentity,
  registerPerson,
  registerTestAccount,
  unlock,
} from '@/testing/people';
import { controlServer } from '@/testing/world';
import { decryptDirectMessage, encryptDirectMessage } from './directMessages';
import { healPeerIdentityChange, recordPeerIdentityChange } from './identityChange';
import { encryptOutgoingMessage, type OutgoingRequest } from './outgoing';
import { getPeerIdentityPin, observationOf } from './peerPins';

// The key store is shared by all tests here. Keys left unlocked would carry over, and the test
// that expects KEYS_LOCKED needs an empty store.
afterEach(() => useE2eeStore.getState().clear());

/**
 * A request that qualifies for both copies; tests spread one change over it. The peer's keys come
 * from the object passed in and not from the server, so an old account object plays a conversation
 * that still names old keys.
 */
const requestTo = (from: EncryptedAccount, to: EncryptedAccount): OutgoingRequest => ({
  level: 'ratchet',
  body: 'hello',
  userId: from.userId,
  peerUserId: to.userId,
  peerPublicKey: to.identity.publicKeyB64,
  peerPqPublicKey: to.pqPublicKeyB64,
  historyBinding: 'operation-1',
});

/**
 * Returns the account with its new keys, while the object passed in keeps the old ones for
 * comparison. The server is left acting as this account, so a test that goes on as somebody else
 * must switch back.
 */
const changeKeys = async (account: EncryptedAccount) => {
  await controlServer({ actAs: account.userId });
  return publishIdentity(account.userId, (await getPrekeyStatus()).nextKeyId);
};

test('a message travels with a copy for either side', async () => {
  const bob = await registerPerson();
  const alice = await registerPerson();
  unlock(alice);
  const result = await encryptOutgoingMessage(requestTo(alice, bob));
  if (!result.ok) throw new Error(result.code);
  const { content, selfCopy, recipientCopy, ...rest } = result.envelope;
  const aliceKey = alice.identity.publicKeyB64;
  const bobKey = bob.identity.publicKeyB64;
  // Compared whole, so that a further field with a value, such as the iv or hmac of a static
  // envelope, would fail here.
  expect(rest).toEqual({
    protocol: 'OMR1',
    encrypted: true,
    senderPublicKey: aliceKey,
    peerPublicKey: bobKey,
  });
  const opened = await decryptDirectMessage(
    bob.identity,
    bob.userId,
    alice.userId,
    content,
    aliceKey,
  );
  expect(opened.plaintext).toBe('hello');

  const own = JSON.parse(selfCopy ?? '');
  // Alice sealed this copy to herself, with her key as both sender and peer, so she opens it in
  // the role of the peer.
  const pq = {
    envelope: own.pqEnvelope,
    role: 'peer',
    secretKeyB64: alice.pqSecretKeyB64,
  } as const;
  expect(await decryptMessage(own, alice.identity.privateKey, aliceKey, pq)).toBe('hello');
  const { privateKey } = bob.identity;
  // All keys stay the same between the two calls below; only the binding differs, so the refusal
  // of the second shows that a copy belongs to one operation.
  const open = (binding: string) =>
    decryptHistoryCopy(
      JSON.parse(recipientCopy ?? ''),
      privateKey,
      aliceKey,
      bobKey,
      bob.pqSecretKeyB64,
      binding,
    );
  expect(await open('operation-1')).toBe('hello');
  await expect(open('operation-2')).rejects.toThrow();

  // The two cases fail at different places. Without a post-quantum key no copy is attempted,
  // whereas 'short' passes that check and is refused by the sealing itself, whose error is
  // swallowed. The message goes out both times.
  for (const change of [{ peerPqPublicKey: null }, { historyBinding: 'short' }]) {
    const without = await encryptOutgoingMessage({ ...requestTo(alice, bob), ...change });
    expect(without).toMatchObject({ ok: true, envelope: { recipientCopy: undefined } });
  }
});

/** The form of a key that starts with 2 or 3: browsers import it, though nothing here writes it. */
function compress(publicKeyB64: string): string {
  const point = base64Decode(publicKeyB64);
  // Expects an uncompressed point of 65 bytes: a lead byte, 32 of X, 32 of Y. The first 33 are
  // kept and the lead byte becomes 2 plus the parity of Y, read from its last byte: a Y ending in
  // 7 gives 3, one ending in 8 gives 2.
  return base64Encode(point.slice(0, 33).with(0, 2 + ((point[64] ?? 0) % 2)));
}

test('no copy is made for keys that the server names and this device does not know', async () => {
  const mallory = await registerPerson();
  const bob = await registerPerson();
  const alice = await registerPerson();
  unlock(alice);
  // With the ratchet a foreign key costs only the copy. The second case names Bob's real P-256 key
  // beside Mallory's post-quantum key, so a check of the first key alone would not be enough.
  for (const named of [
    { peerPublicKey: compress(mallory.identity.publicKeyB64) },
    { peerPqPublicKey: mallory.pqPublicKeyB64 },
  ]) {
    const result = await encryptOutgoingMessage({ ...requestTo(alice, bob), ...named });
    expect(result).toMatchObject({ ok: true, envelope: { recipientCopy: undefined } });
  }
  // Static levels seal straight to the named key, so here the whole message is refused. This
  // relies on the sends above, through which Bob's real keys became known.
  for (const level of ['hybrid', 'classic'] as const) {
    const named = { level, peerPublicKey: mallory.identity.publicKeyB64 };
    const result = await encryptOutgoingMessage({ ...requestTo(alice, bob), ...named });
    expect(result).toMatchObject({ code: 'IDENTITY_CHANGED' });
  }
});

test('says why a message cannot be sent', async () => {
  const nobody = await registerTestAccount();
  const bob = await registerPerson();
  const alice = await registerPerson();
  // Reduces both outcomes to one value: the code of a failure, or the `encrypted` flag of a
  // success. So `false` means sent as plain text, not failed.
  const codeFor = async (change: Partial<OutgoingRequest>) => {
    const result = await encryptOutgoingMessage({ ...requestTo(alice, bob), ...change });
    return result.ok ? result.envelope.encrypted : result.code;
  };
  expect(await codeFor({})).toBe('KEYS_LOCKED');
  // Works while the keys are still locked, because this level is answered before the key store is
  // read.
  expect(await codeFor({ level: 'off' })).toBe(false);
  unlock(alice);
  expect(await codeFor({ peerPublicKey: null })).toBe('PEER_NOT_READY');
  expect(await codeFor({ peerUserId: null })).toBe('PEER_UNKNOWN');
  // This account has published no keys. The request still names Bob's, so the code comes from the
  // server's answer and not from a missing field.
  expect(await codeFor({ peerUserId: nobody.id })).toBe('PEER_NOT_RATCHET_READY');
  expect(await codeFor({ level: 'hybrid', peerPqPublicKey: null })).toBe('PEER_NOT_PQ_READY');
  // Nothing has been sent to Bob successfully so far, so there is no pin to compare with, and his
  // key passes as current.
  expect(await codeFor({ level: 'classic', peerPqPublicKey: null })).toBe(true);
  expect(await codeFor({ level: 'hybrid' })).toBe(true);
  await controlServer({
    fault: { path: '/api/e2ee/prekeys', times: 1, kind: 'refuse', status: 503 },
  });
  // The code stays general for a server that is merely busy; `isUnanswered` is what tells the two
  // apart.
  expect(await codeFor({})).toBe('ENCRYPT_FAILED');
  useE2eeStore.getState().setSigningKeyConflict(true);
  expect(await codeFor({})).toBe('SIGNING_KEY_CONFLICT');
});

test('new keys of a peer wait for the user, who accepts only the ones that were compared', async () => {
  const bob = await registerPerson();
  const alice = await registerPerson();
  unlock(alice);
  // Makes Bob's first keys known to Alice. Without this send the new ones would be no change.
  expect(await encryptOutgoingMessage(requestTo(alice, bob))).toMatchObject({ ok: true });
  const newBob = await changeKeys(bob);
  await controlServer({ actAs: alice.userId });
  const { userId } = alice;
  // The server already has newer keys, but the ones observed here are those Alice knows, so
  // nothing is recorded.
  expect(
    await recordPeerIdentityChange(userId, bob.userId, observationOf(bob.publicIdentity)),
  ).toBe('ignored');
  expect(pendingIdentityChanges.isPending(bob.userId)).toBe(false);

  // The attempts take different ways to the same code: the first meets the changed identity while
  // encrypting and records it as pending, the second is stopped by that record before it encrypts.
  for (let attempt = 0; attempt < 2; attempt += 1) {
    const blocked = await encryptOutgoingMessage(requestTo(alice, newBob));
    expect(blocked).toMatchObject({ ok: false, code: 'IDENTITY_CHANGED' });
    expect(pendingIdentityChanges.isPending(bob.userId)).toBe(true);
  }
  // The conversation still gives the old ones, with which Bob could open nothing.
  expect(await encryptOutgoingMessage(requestTo(alice, bob))).toMatchObject({
    code: 'IDENTITY_CHANGED',
  });
  const heal = (compared: EncryptedAccount) =>
    healPeerIdentityChange(alice.identity, userId, bob.userId, 'Bob', {
      approval: 'user-confirmed',
      compared: compared.publicIdentity,
    });
  // The user compared the old code while the server gives the new keys, so nothing may be
  // accepted.
  expect(await heal(bob)).toBe('changed');
  // That the server does not answer is not said of Bob.
  const fault = { path: '/api/e2ee/prekeys/bundle', kind: 'refuse', status: 503 } as const;
  // Four refusals outlast the repeated asking, and the error comes through instead of
  // 'unavailable'. The single refusal further down is overcome by asking again.
  await controlServer({ fault: { ...fault, times: 4 } });
  await expect(heal(newBob)).rejects.toMatchObject({ status: 503 });
  await controlServer({ fault: { ...fault, times: 1 } });
  expect(await heal(newBob)).toBe('healed');
  expect(pendingIdentityChanges.isPending(bob.userId)).toBe(false);
  expect(await encryptOutgoingMessage(requestTo(alice, newBob))).toMatchObject({ ok: true });
  // Late news of the old keys must not make Bob pending again after the new ones were accepted.
  expect(
    await recordPeerIdentityChange(userId, bob.userId, observationOf(bob.publicIdentity)),
  ).toBe('ignored');
});

test('Saved Messages follows the account to its new keys', async () => {
  const alice = await registerPerson();
  unlock(alice);
  expect(await encryptOutgoingMessage(requestTo(alice, alice))).toMatchObject({ ok: true });
  const newAlice = await changeKeys(alice);
  // The store still holds the old keys, so the new ones cannot be confirmed as the account's own,
  // even though they are.
  expect(await encryptOutgoingMessage(requestTo(alice, newAlice))).toMatchObject({
    code: 'SELF_IDENTITY_MISMATCH',
  });
  unlock(newAlice);
  const { identity, userId } = newAlice;
  const path = `/api/e2ee/prekeys/bundle/${userId}`;
  // Lets the first request for the bundle pass and refuses the second. The result must say that
  // the server did not answer, not that the identity is wrong.
  await controlServer({ fault: { path, skip: 1, times: 1, kind: 'refuse', status: 503 } });
  expect(await encryptOutgoingMessage(requestTo(newAlice, newAlice))).toMatchObject({
    isUnanswered: true,
  });
  // Sender and receiver are one account, so each message is opened before the next is sent, to
  // show that opening one does not spoil the session for the following.
  for (const body of ['one', 'two', 'three']) {
    const result = await encryptOutgoingMessage({ ...requestTo(newAlice, newAlice), body });
    if (!result.ok) throw new Error(result.code);
    const opened = await decryptDirectMessage(identity, userId, userId, result.envelope.content);
    expect(opened.plaintext).toBe(body);
  }
});

test('no server passes other keys off as the account’s own', async () => {
  const mallory = await registerPerson();
  const alice = await registerPerson();
  const { userId } = alice;
  const theirs = await getPrekeyBundle(mallory.userId);
  unlock(alice);
  const path = `/api/e2ee/prekeys/bundle/${userId}`;
  // Mallory's complete bundle under Alice's user id: consistent in itself, but with none of the
  // keys that Alice's device holds.
  serve(path, () => ({ ...theirs, userId }));
  expect(await encryptOutgoingMessage(requestTo(alice, { ...mallory, userId }))).toMatchObject({
    code: 'SELF_IDENTITY_MISMATCH',
  });
  serve(path);

  const { publicKeyB64: signingKey, privateJwk } = await createSigningKeyPair();
  const sign = async (kind: 'spk' | 'kpk', { keyId, publicKey, createdAt }: SignedPrekey) => {
    const signature = await signPrekey(privateJwk, kind, keyId, publicKey, createdAt);
    return { keyId, publicKey, createdAt, signature };
  };
  const own = await getPrekeyBundle(userId, { omitOneTime: true });
  const signedPreKey = await sign('spk', own.signedPreKey);
  const kemPreKey = await sign('kpk', own.kemPreKey);
  // Now the identity keys and prekeys are Alice's own, signed afresh with a signing key that is
  // not hers. The message may go, but that signing key must not end up in her pin.
  serve(path, () => ({ ...own, signingKey, signedPreKey, kemPreKey }));
  expect(await encryptOutgoingMessage(requestTo(alice, alice))).toMatchObject({ ok: true });
  expect((await getPeerIdentityPin(userId, userId))?.signingPublicKey).toBeNull();
  serve(path);
});

test('a message that the server calls the account’s own begins no session for Saved Messages', async () => {
  const mallory = await registerPerson();
  const alice = await registerPerson();
  const { identity, userId } = alice;
  const malloryKey = mallory.identity.publicKeyB64;
  const lure = await encryptDirectMessage(mallory.identity, mallory.userId, userId, 'a note');
  // Alice is told that Mallory's message came from her own account. Whether it opens does not
  // matter here; what counts is that later notes to herself do not use a session begun by it.
  await decryptDirectMessage(identity, userId, userId, lure.wire, malloryKey).catch(() => null);
  unlock(alice);
  for (const named of [{ ...mallory, userId }, alice]) {
    const result = await encryptOutgoingMessage(requestTo(alice, named));
    if (!result.ok) throw new Error(result.code);
    const { content, recipientCopy } = result.envelope;
    const opened = decryptDirectMessage(mallory.identity, mallory.userId, userId, content);
    await expect(opened).rejects.toThrow();
    // Both messages are sent, but only the request that names Alice's real keys gets a recipient's
    // copy.
    expect(recipientCopy !== undefined).toBe(named === alice);
  }
});
