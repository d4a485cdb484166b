/*
 * Runs real key generation, signing and verification against one another, with no mocks. One
 * identity, one signing key and a small prekey set are made once before the tests and joined into
 * a bundle such as a server would hand out. The tests share that bundle, so each works on a spread
 * copy and leaves the original as it was. Refusals are told apart by their error code.
 */
import { beforeAll, expect, test } from 'vitest';
import type { PrekeyBundle } from '@/contract/encryption';
import { generateIdentity } from '@/crypto/protocol/envelopes/identityKeys';
import { base64Decode, base64Encode, hexEncode, utf8Decode } from '@/lib/bytes';
import {
  createSigningKeyPair,
  generatePrekeySet,
  type IdentityPin,
  isSignedPrekeyRotationDue,
  type PrekeySet,
  prekeySignatureInput,
  signingPublicKeyFromJwk,
  verifyPrekeyBundle,
} from './prekeys';

let set: PrekeySet;
let bundle: PrekeyBundle;
/**
 * Has the length and first byte of an uncompressed P-256 point, so it decodes as one and reaches
 * the comparison with a pin. As an ML-KEM key it is far too short.
 */
const otherKey = base64Encode(new Uint8Array(65).fill(4));

beforeAll(async () => {
  const [identity, signing] = await Promise.all([generateIdentity(), createSigningKeyPair()]);
  expect(await signingPublicKeyFromJwk(signing.privateJwk)).toBe(signing.publicKeyB64);
  set = await generatePrekeySet(signing.privateJwk, 41, 3);
  bundle = {
    userId: 7,
    identityKeyVersion: 2,
    identityKey: identity.publicKeyB64,
    signingKey: signing.publicKeyB64,
    kemIdentityKey: identity.pqPublicKeyB64,
    signedPreKey: set.signedPreKey,
    kemPreKey: set.kemPreKey,
    oneTimePreKey: set.oneTimePreKeys[0],
    kemOneTimePreKey: set.kemOneTimePreKeys[0],
  };
});

test('a prekey is signed over its kind, number, time and key', () => {
  const point = new Uint8Array(65).fill(9);
  point[0] = 4;
  const input = prekeySignatureInput('opk', 258, base64Encode(point), 2 ** 33 + 1);
  // The label takes 16 bytes and the kind 3, each followed by a zero: 21 in all. Then come 4 bytes
  // of number (258 is 0x0102) and 8 of time, so the key starts at byte 33.
  expect(utf8Decode(input.subarray(0, 21))).toBe('osmire/prekey/v1\0opk\0');
  expect(hexEncode(input.subarray(21, 33))).toBe('000001020000000200000001');
  expect(input.subarray(33)).toEqual(point);
});

test('the numbers of a set run on from the first one', () => {
  const ids = [set.signedPreKey, set.kemPreKey, ...set.oneTimePreKeys, ...set.kemOneTimePreKeys];
  expect(ids.map(({ keyId }) => keyId)).toEqual([41, 42, 43, 44, 45, 46, 47, 48]);
});

test('a bundle verifies, whichever way its keys are written', async () => {
  // Drops the leading 0x04, leaving the bare 64 bytes of the coordinates. The pin keeps the long
  // form, so the two agree only once both are normalised.
  const short = (key: string) => base64Encode(base64Decode(key).slice(1));
  const { identityKey } = bundle;
  const verified = await verifyPrekeyBundle(
    { ...bundle, identityKey: short(identityKey), oneTimePreKey: null },
    identityKey,
  );
  expect(verified).toMatchObject({ userId: 7, identityKeyVersion: 2, identityKey });
  expect([verified.signedPreKeyId, verified.kemPreKeyId]).toEqual([41, 42]);
  expect([verified.oneTimePreKey, verified.oneTimePreKeyId]).toEqual([null, null]);
  expect(verified.kemOneTimePreKeyId).toBe(46);
  // A pin speaks only of the keys that it names.
  await verifyPrekeyBundle(bundle, { identityKey });
});

test('a bundle with anything wrong is refused', async () => {
  const { signedPreKey, identityKey } = bundle;
  // Each row holds a change to the good bundle, the pin and the expected code. A number of 2 ** 32
  // cannot be put into the signed bytes, yet it comes out as a bad signature, not as a bad id.
  const refusals: [Partial<PrekeyBundle>, string | IdentityPin | null, string][] = [
    [{ kemIdentityKey: '' }, null, 'PREKEY_INCOMPLETE'],
    [{ userId: 0 }, null, 'PREKEY_BAD_OWNER'],
    [{ identityKeyVersion: 0 }, null, 'PREKEY_BAD_IDENTITY'],
    [{ kemPreKey: undefined }, null, 'PREKEY_INCOMPLETE'],
    [{ signingKey: 'AAAA' }, null, 'PREKEY_BAD_IDENTITY'],
    [{ kemIdentityKey: otherKey }, null, 'PREKEY_BAD_IDENTITY'],
    [{}, '', 'PREKEY_BAD_PIN'],
    [{}, otherKey, 'PREKEY_IDENTITY_CHANGED'],
    [{}, { identityKey, signingKey: otherKey }, 'PREKEY_IDENTITY_CHANGED'],
    [{ signingKey: identityKey }, null, 'PREKEY_BAD_SIGNATURE'],
    [{ signedPreKey: { ...signedPreKey, keyId: 2 ** 32 } }, null, 'PREKEY_BAD_SIGNATURE'],
    [{ signedPreKey: { ...signedPreKey, createdAt: 1 } }, null, 'PREKEY_BAD_SIGNATURE'],
    // Properly signed, but for another use.
    [{ signedPreKey: set.oneTimePreKeys[0] }, null, 'PREKEY_BAD_SIGNATURE'],
    [{ kemOneTimePreKey: set.kemPreKey }, null, 'PREKEY_BAD_SIGNATURE'],
  ];
  for (const [change, pin, code] of refusals) {
    const changed = { ...bundle, ...change } as PrekeyBundle;
    await expect(verifyPrekeyBundle(changed, pin), code).rejects.toMatchObject({ code });
  }
});

test('a signed prekey serves for seven days', () => {
  const week = 604_800_000;
  // The limit itself counts as due: one millisecond less and the key still serves.
  expect([week - 1, week].map((now) => isSignedPrekeyRotationDue(0, now))).toEqual([false, true]);
  expect(isSignedPrekeyRotationDue(undefined)).toBe(true);
});
