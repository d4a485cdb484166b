/*
 * Runs the encryption routes from the client's side: identities, prekeys, key backups and
 * capability statements. The tests sign real keys, then check both what is accepted and what a
 * refusal leaves behind. Time and proof of identity are steered through controlServer, which moves
 * the clock or acts as an account anew, so the order of those calls decides which refusal is met.
 */
import { expect, test } from 'vitest';
import { apiGet, apiPost, apiPut } from '@/api/client';
import { base64Encode, concatBytes, utf8Encode } from '@/lib/bytes';
import { connectTestSocket, createTestDialog, nextEvent } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import {
  createIdentity,
  createSigner,
  publishKeys,
  signPrekey,
  u32,
  u64,
  zero,
} from '@/testing/signedKeys';
import { controlServer } from '@/testing/world';

const DAY = 24 * 3600_000;

interface PrekeyStatus {
  hasSignedPrekey: boolean;
  nextKeyId: number;
  available: { opk: number; kopk: number };
}
const prekeyStatus = () => apiGet<PrekeyStatus>('/api/e2ee/prekeys/status');

interface Bundle {
  identityKeyVersion: number;
  identityKey: string;
  signedPreKey: { keyId: number };
  oneTimePreKey?: { keyId: number };
  kemOneTimePreKey?: { keyId: number };
}
const bundleOf = (userId: number, query = '') =>
  apiGet<Bundle>(`/api/e2ee/prekeys/bundle/${userId}${query}`);

test('an identity is replaced only on purpose, and takes its prekeys with it', async () => {
  const { id } = await registerTestAccount();
  await expect(bundleOf(id)).rejects.toMatchObject({ serverCode: 'PREKEY_IDENTITY_INCOMPLETE' });
  const { identity } = await publishKeys();
  const post = (body: object) => apiPost('/api/e2ee/public-key', body);
  // Posting the same identity again is no rotation, so it passes without permission and the
  // version stays at 1.
  expect(await post({ ...identity, allowRotation: false })).toEqual({ keyVersion: 1 });

  const peer = await registerTestAccount();
  await createTestDialog(id, peer.id);
  const peers = await connectTestSocket(peer.id);
  await controlServer({ actAs: id });
  const other = await createIdentity(await createSigner());
  await expect(post({ ...other, allowRotation: false })).rejects.toMatchObject({ status: 409 });
  // The refused post has left the first identity in place. The query asks for a bundle without
  // one-time keys, so that looking does not use any up.
  expect((await bundleOf(id, '?omitOneTime=1')).identityKey).toBe(identity.publicKey);

  // Listening begins before the post that causes the event, otherwise it might arrive too early to
  // be seen.
  const told = nextEvent(peers, 'e2ee_peer_key_rotated');
  expect(await post({ ...other, allowRotation: true })).toEqual({ keyVersion: 2 });
  expect(await told).toMatchObject({
    ...{ userId: id, keyVersion: 2 },
    ...{ newPublicKey: other.publicKey, newSigningKey: other.signingKey },
  });
  peers.disconnect();
  // The prekeys were signed for the old identity and are gone, but nextKeyId does not start over,
  // so old ids are not given out again.
  expect(await prekeyStatus()).toMatchObject({
    hasSignedPrekey: false,
    nextKeyId: 4,
    available: { opk: 0, kopk: 0 },
  });
  // The identity is complete this time, unlike at the start of the test, so the error names the
  // missing prekeys instead.
  await expect(bundleOf(id)).rejects.toMatchObject({ serverCode: 'PREKEY_NONE_PUBLISHED' });

  const again = { ...identity, allowRotation: true };
  // Permission to rotate is not enough so soon after the last rotation; that has to be
  // acknowledged as well.
  await expect(post(again)).rejects.toMatchObject({ serverCode: 'E2EE_RECENTLY_ROTATED' });
  await controlServer({ moveClock: 3600_000 });
  const acknowledged = { ...again, acknowledgeRecentRotation: true };
  // The acknowledgement gets past the first check, but after an hour the proof of identity is too
  // old. Acting as the account again renews it.
  await expect(post(acknowledged)).rejects.toMatchObject({ serverCode: 'REAUTH_REQUIRED' });
  await controlServer({ actAs: id });
  // Going back to the first identity still counts as a change, so the version becomes 3 and not 1.
  expect(await post(acknowledged)).toEqual({ keyVersion: 3 });
});

test('each one-time key is handed out once, also when its upload is repeated', async () => {
  const { id } = await registerTestAccount();
  const { prekeys } = await publishKeys(2);
  await registerTestAccount();
  // Three requests at once compete for two keys of each kind. Two of them get the ids 2 and 3, and
  // the third gets a bundle without one-time keys instead of an error. The sort puts undefined
  // last.
  const bundles = await Promise.all([bundleOf(id), bundleOf(id), bundleOf(id)]);
  expect(bundles.map((bundle) => bundle.oneTimePreKey?.keyId).sort()).toEqual([2, 3, undefined]);
  expect(bundles.filter((bundle) => bundle.kemOneTimePreKey)).toHaveLength(2);

  await controlServer({ actAs: id });
  // The same upload once more must not bring back keys that were handed out already.
  await apiPost('/api/e2ee/prekeys', prekeys);
  expect((await bundleOf(id)).oneTimePreKey).toBeUndefined();
});

test('a prekey pool is checked whole, replaced only as seen, and grows old', async () => {
  const { id } = await registerTestAccount();
  const { signer, prekeys } = await publishKeys(2);
  const opk = await signPrekey(signer, 'opk', 10);
  const kopk = await signPrekey(signer, 'kopk', 10);
  // Fields of the body replace the two default lists, so each call below states only what differs.
  const upload = (body: object) =>
    apiPost('/api/e2ee/prekeys', { oneTimePreKeys: [opk], kemOneTimePreKeys: [kopk], ...body });

  // The time is part of what was signed, so moving it by one millisecond breaks the signature.
  const forged = { ...kopk, createdAt: kopk.createdAt + 1 };
  await expect(upload({ kemOneTimePreKeys: [kopk, forged] })).rejects.toMatchObject({
    serverCode: 'PREKEY_SIGNATURE_MISMATCH',
  });
  // The valid key in the same upload was not stored either: both counts are still 2, and nextKeyId
  // is still 4 although the upload carried id 10.
  expect(await prekeyStatus()).toMatchObject({ nextKeyId: 4, available: { opk: 2, kopk: 2 } });

  // The replacement names the public keys of the pool it expects to find, and the server goes
  // ahead only if they are the current ones.
  const next = {
    signedPreKey: await signPrekey(signer, 'spk', 11),
    kemPreKey: await signPrekey(signer, 'kpk', 11),
    replaceMismatchedPool: {
      signedPreKey: prekeys.signedPreKey.publicKey,
      kemPreKey: prekeys.kemPreKey.publicKey,
    },
  };
  await upload(next);
  // The old pool of two is gone and the one new key of each kind remains. The highest id is now
  // 11, so the next is 12.
  expect(await prekeyStatus()).toMatchObject({ nextKeyId: 12, available: { opk: 1, kopk: 1 } });
  // The named pool was replaced a moment ago, so the same request no longer fits what is stored.
  await expect(upload(next)).rejects.toMatchObject({ status: 409 });

  await controlServer({ moveClock: 29 * DAY });
  // After 29 days the one-time keys no longer count as available, while the signed prekey 11 is
  // still served below.
  expect((await prekeyStatus()).available).toEqual({ opk: 0, kopk: 0 });
  const bundle = await bundleOf(id);
  expect([bundle.signedPreKey.keyId, bundle.oneTimePreKey]).toEqual([11, undefined]);
  await controlServer({ moveClock: -29 * DAY });
});

test('a key backup only moves forward', async () => {
  const { id } = await registerTestAccount();
  // The other fields stay the same from call to call, so two posts with equal arguments are exact
  // repetitions.
  const post = (generation: number, identityKeyVersion: number, encryptedKey = 'AAAA') =>
    apiPost('/api/e2ee/key-backup', {
      ...{ encryptedKey, salt: 'AAAA', iv: 'AAAA', formatVersion: 7 },
      ...{ generation, identityKeyVersion },
    });
  await post(2, 1);
  // The numbers are the same but the content is not, so this is neither a repetition nor newer.
  await expect(post(2, 1, 'BBBB')).rejects.toMatchObject({ status: 409 });
  await expect(post(1, 1)).rejects.toMatchObject({ status: 409 });
  // The generation falls from 2 to 1, yet the higher identity version makes this backup newer.
  expect(await post(1, 2)).toEqual({ generation: 1, identityKeyVersion: 2 });
  await controlServer({ moveClock: 3600_000 });
  // An hour later the exact repetition still passes without a fresh proof, while the newer backup
  // after it needs one.
  await post(1, 2);
  await expect(post(2, 2)).rejects.toMatchObject({ serverCode: 'REAUTH_REQUIRED' });
  await controlServer({ actAs: id });
  await post(2, 2);
  expect(await apiGet('/api/e2ee/key-backup')).toMatchObject({ hasBackup: true, generation: 2 });
});

test('a capability statement needs the signature of its account and a sequence that never falls', async () => {
  const { id } = await registerTestAccount();
  const { signer } = await publishKeys();
  // With signedCaps, the list that is signed can differ from the list in the statement, which
  // gives a signature that does not fit. The bytes must follow the same layout that the server
  // builds.
  const sign = async (seq: number, caps: string[], signedCaps = caps) => {
    const issuedAt = Date.now();
    const statement = JSON.stringify({ v: 1, userId: id, seq, issuedAt, minimum: 'omr1', caps });
    const bytes = concatBytes(
      ...[utf8Encode('osmire/ocap1/statement/v1'), zero, u32(1), u32(id), u32(seq), u64(issuedAt)],
      ...[zero, utf8Encode('omr1'), zero, utf8Encode(signedCaps.join(','))],
    );
    return { statement, signature: await signer.sign(bytes) };
  };
  const put = (body: object) => apiPut('/api/e2ee/capabilities', body);
  const current = await sign(2, ['kt1', 'omp1-ctrl']);
  await put(current);
  // The sequence 3 would be high enough, so it is the signature over an empty list that fails
  // here.
  await expect(put(await sign(3, ['kt1'], []))).rejects.toMatchObject({ status: 400 });
  await expect(put(await sign(1, ['kt1']))).rejects.toMatchObject({ status: 409 });
  // Neither refused statement has touched the stored one, which comes back with the very text and
  // signature that were sent.
  expect(await apiGet(`/api/e2ee/capabilities/${id}`)).toEqual({ capabilities: current });
});

test('key texts come back as they were posted, and bytes that are no key are refused', async () => {
  const { id } = await registerTestAccount();
  const identity = await createIdentity(await createSigner());
  // The length of 65 and the first byte 4 are both right, so only the check that the point lies on
  // the curve can refuse it.
  const noPoint = base64Encode(new Uint8Array(65).fill(4));
  await expect(
    apiPost('/api/e2ee/public-key', { ...identity, publicKey: noPoint }),
  ).rejects.toMatchObject({ status: 400 });
  await apiPost('/api/e2ee/public-key', identity);
  expect(await apiGet(`/api/e2ee/public-key/${id}`)).toEqual({
    publicKey: identity.publicKey,
    pqPublicKey: identity.pqPublicKey,
  });
});
