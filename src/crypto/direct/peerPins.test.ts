/*
 * Runs the functions of `peerPins` against pins kept in the local vault, and `hasIdentityChanged`
 * against a pin built by hand. Keys are byte arrays filled with one number, so equal numbers mean
 * equal keys. The vault tests begin with an observation that creates the pin, then change it
 * through the exported functions and read it back. They stay apart because `peer` moves on before
 * each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { base64Encode } from '@/lib/bytes';
import {
  checkPeerIdentity,
  classifySenderIdentity,
  getPeerIdentityPin,
  hasIdentityChanged,
  isPinnedIdentity,
  markPeerVerified,
  markPeerVerifiedByDirectory,
  type ObservedIdentity,
  observePeerIdentity,
  type PeerIdentityPin,
  recordPeerCapability,
  replacePeerIdentity,
} from './peerPins';

/** Keys that differ in their filling; only their form is checked here. */
const point = (filling: number) => base64Encode(new Uint8Array(65).fill(filling).with(0, 4));
/**
 * 1184 bytes is the length of an ML-KEM-768 public key.
 */
const kemKey = (filling: number) => base64Encode(new Uint8Array(1184).fill(filling));
/**
 * The signing key is filled with 100 more, so it differs from the P-256 key of the same identity:
 * 1 gives `point(1)` and `point(101)`.
 */
const identity = (filling: number) => ({
  p256PublicKey: point(filling),
  signingPublicKey: point(100 + filling),
  mlKem768PublicKey: kemKey(filling),
});

const me = 1;
let peer = 1;
beforeEach(() => {
  peer += 1;
});

test('a pin learns what it did not know, and refuses what contradicts it', async () => {
  const first = await observePeerIdentity(me, peer, { p256PublicKey: point(1) });
  expect(first).toMatchObject({
    signingPublicKey: null,
    mlKem768PublicKey: null,
    verifiedAt: null,
  });
  // Without its leading 4 the key is 64 bare bytes. It has to be normalized before the comparison,
  // or the pin would take it for another key and throw.
  const withoutPrefix = btoa(atob(point(1)).slice(1));
  const learnt = await observePeerIdentity(me, peer, {
    ...identity(1),
    p256PublicKey: withoutPrefix,
    identityKeyVersion: 2,
    signedPreKeyId: 9,
  });
  expect(learnt).toMatchObject({ ...identity(1), identityKeyVersion: 2, highestSignedPreKeyId: 9 });

  // Each entry contradicts one thing the pin holds by now; the last offers prekey 5 where 9 has
  // been seen.
  const refused: [ObservedIdentity, string][] = [
    [{ p256PublicKey: point(2) }, 'PEER_IDENTITY_CHANGED'],
    [{ p256PublicKey: point(1), signingPublicKey: point(2) }, 'PEER_IDENTITY_CHANGED'],
    [{ p256PublicKey: point(1), mlKem768PublicKey: kemKey(2) }, 'PEER_IDENTITY_CHANGED'],
    [{ p256PublicKey: point(1), signedPreKeyId: 5 }, 'PEER_PREKEY_ROLLBACK'],
  ];
  for (const [observation, code] of refused) {
    await expect(checkPeerIdentity(me, peer, observation)).rejects.toMatchObject({ code });
    await expect(observePeerIdentity(me, peer, observation)).rejects.toMatchObject({ code });
  }
  // Equal down to `updatedAt`, so no refused observation has written anything.
  expect(await getPeerIdentityPin(me, peer)).toEqual(learnt);
});

test('an ML-KEM key is pinned before anything is sealed for it, and no other one is taken after that', async () => {
  const named = (filling: number) => ({ ...identity(1), mlKem768PublicKey: kemKey(filling) });
  // With no pin the answer is false before anything is observed, so this call pins no key either.
  expect(await isPinnedIdentity(me, peer, named(1))).toBe(false);
  await observePeerIdentity(me, peer, { p256PublicKey: point(1) });
  // This call itself pins `kemKey(1)`, which the next one then contradicts; the rejection comes
  // back as false.
  expect(await isPinnedIdentity(me, peer, named(1))).toBe(true);
  expect(await isPinnedIdentity(me, peer, named(2))).toBe(false);
});

test('accepted keys replace the old ones, which stay known and verify nothing', async () => {
  await observePeerIdentity(me, peer, identity(1));
  await markPeerVerified(me, peer);
  // Nine replacements retire the keys 1 to 9. The history holds eight, newest first, so key 1
  // drops out and counts as `changed` below, like a key never seen.
  for (let i = 2; i <= 10; i += 1) await replacePeerIdentity(me, peer, identity(i));
  const pin = await getPeerIdentityPin(me, peer);
  expect(pin?.verifiedAt).toBeNull();
  expect(pin?.previousP256Keys).toEqual([9, 8, 7, 6, 5, 4, 3, 2].map(point));
  expect(classifySenderIdentity(pin, point(10))).toBe('current');
  expect(classifySenderIdentity(pin, point(9))).toBe('superseded');
  expect(classifySenderIdentity(pin, point(1))).toBe('changed');

  // Key 10 goes to the front and key 9, current again, leaves the history, so eight remain and key
  // 2 is not pushed out.
  const back = await replacePeerIdentity(me, peer, identity(9));
  expect(back.previousP256Keys).toEqual([10, 8, 7, 6, 5, 4, 3, 2].map(point));
  await markPeerVerified(me, peer);
  // Accepting the keys already pinned is no replacement: verification and history stay.
  const same = await replacePeerIdentity(me, peer, identity(9));
  expect(same.verifiedVia).toBe('manual');
  expect(same.previousP256Keys).toEqual(back.previousP256Keys);
});

test('whoever observes at the same moment takes back no verification', async () => {
  await observePeerIdentity(me, peer, identity(1));
  const observers = Array.from({ length: 10 }, () => observePeerIdentity(me, peer, identity(1)));
  await Promise.all([...observers, markPeerVerified(me, peer)]);
  // The directory's mark gives way to a manual one, in whichever order the two calls run.
  await Promise.all([
    observePeerIdentity(me, peer, identity(1)),
    markPeerVerifiedByDirectory(me, peer),
  ]);
  expect(await getPeerIdentityPin(me, peer)).toMatchObject({ verifiedVia: 'manual' });
});

const pin = {
  ...identity(1),
  identityKeyVersion: 3,
  previousP256Keys: [point(5)],
  previousSigningKeys: [point(105)],
} as PeerIdentityPin;

// Another P-256 key counts without any version, unless it is a previous one, the version is lower
// or the ML-KEM key is malformed. Another signing key alone needs versions on both sides: 4
// against 3 will do, none at all will not.
test.each<[string, Partial<ObservedIdentity>, boolean]>([
  ['the same keys', identity(1), false],
  ['a new key', { p256PublicKey: point(2) }, true],
  ['a key from before', { p256PublicKey: point(5) }, false],
  ['a new key of an older version', { p256PublicKey: point(2), identityKeyVersion: 2 }, false],
  ['only another signing key', { ...identity(1), signingPublicKey: point(2) }, false],
  [
    'another signing key of a later version',
    { ...identity(1), signingPublicKey: point(2), identityKeyVersion: 4 },
    true,
  ],
  [
    'a signing key from before',
    { ...identity(1), signingPublicKey: point(105), identityKeyVersion: 4 },
    false,
  ],
  ['a malformed ML-KEM key', { p256PublicKey: point(2), mlKem768PublicKey: 'x' }, false],
])('tells a changed identity from an old one: %s', (_, observation, expected) => {
  expect(hasIdentityChanged(pin, observation)).toBe(expected);
  expect(hasIdentityChanged(undefined, observation)).toBe(false);
});

test('capabilities are recorded with the pin and never fall', async () => {
  const statement = { v: 1, userId: peer, seq: 5, caps: [], minimum: 'omr1', issuedAt: 0 } as const;
  const record = (change: object) =>
    recordPeerCapability(me, peer, { ...statement, caps: [], ...change });
  await expect(record({})).rejects.toThrow('No peer identity has been observed');
  await observePeerIdentity(me, peer, identity(1));
  await record({});
  await expect(record({ seq: 4 })).rejects.toMatchObject({ code: 'CAPABILITY_ROLLBACK' });
  await expect(record({ seq: 6, minimum: 'legacy' })).rejects.toMatchObject({
    code: 'CAPABILITY_DOWNGRADE',
  });
  // The same `seq` may still raise the minimum. `capabilitySeq` stays 5, as the refused statement
  // with 6 left no trace.
  await record({ minimum: 'omr2' });
  expect(await getPeerIdentityPin(me, peer)).toMatchObject({
    capabilitySeq: 5,
    capabilityMinimum: 'omr2',
  });
});
