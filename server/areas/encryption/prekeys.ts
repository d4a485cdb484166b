/*
 * Takes in signed prekeys and hands them out as bundles with which somebody can begin to write to
 * a person. An upload is checked in full against the account's signing key, then the one-time keys
 * go to their pools, while the signed and the KEM prekey replace the ones on the account row.
 * `nextKeyId` links uploads with one another: it rises past the ids received, and the pools use it
 * to tell new keys from ones already handed out. A signing key must therefore be registered before
 * the first upload.
 */
import type { KeyObject } from 'node:crypto';
import type {
  PrekeyBundle,
  PrekeyStatus,
  PrekeyUpload,
  PublishedPrekey,
  SignedPrekey,
} from '../../../src/contract/encryption.ts';
import { type Api, answer, idParam, Refusal, readBody, requireUserId } from '../../http.ts';
import { type AccountKeys, hasFullIdentity, keysOf, saveKeys } from '../../rows/accountKeys.ts';
import { findUser } from '../../rows/users.ts';
import type { World } from '../../world.ts';
import {
  fromBase64,
  importP256Key,
  isMilliseconds,
  isSignedBy,
  isU32,
  joinBytes,
  ML_KEM_KEY_BYTES,
  P256_POINT_BYTES,
  u32,
  u64,
} from './bytes.ts';
import { raiseLevelsOf } from './dialogSecurity.ts';
import {
  addOneTimePrekeys,
  countOneTimePrekeys,
  dropOneTimePrekeys,
  takeOneTimePrekey,
} from './oneTimePrekeys.ts';

const keyBytes = {
  spk: P256_POINT_BYTES,
  opk: P256_POINT_BYTES,
  kpk: ML_KEM_KEY_BYTES,
  kopk: ML_KEM_KEY_BYTES,
};

function readPrekey(raw: unknown, kind: keyof typeof keyBytes, signer: KeyObject): SignedPrekey {
  // A null entry becomes an object without fields, so it meets the checks below instead of failing
  // while it is taken apart.
  const { keyId, publicKey, createdAt, signature } = (raw ?? {}) as SignedPrekey;
  if (!isU32(keyId) || keyId === 0 || !isMilliseconds(createdAt)) {
    throw new Refusal(400, 'A prekey is not valid.');
  }
  const key = fromBase64(publicKey, keyBytes[kind]);
  // The kind is part of the signed bytes. 'spk' and 'opk' keys have the same length, and without
  // it a one-time key could be passed off as the signed prekey.
  const signed = joinBytes('osmire/prekey/v1', null, kind, null, u32(keyId), u64(createdAt), key);
  if (!isSignedBy(signer, signed, signature)) {
    throw new Refusal(
      409,
      'A prekey is not signed by the signing key of this account.',
      'PREKEY_SIGNATURE_MISMATCH',
    );
  }
  // Builds a new object, so further fields that the client sent are not stored.
  return { keyId, publicKey, createdAt, signature };
}

function readPrekeys(raw: unknown, kind: keyof typeof keyBytes, signer: KeyObject): SignedPrekey[] {
  if (raw === undefined) return [];
  // The limit holds for one list: a single upload can bring 100 'opk' and 100 'kopk' keys.
  if (!Array.isArray(raw) || raw.length > 100) throw new Refusal(400, 'The prekeys are not valid.');
  return raw.map((prekey) => readPrekey(prekey, kind, signer));
}

function requireSigner(keys: AccountKeys): KeyObject {
  if (keys.signingKey !== null) return importP256Key(keys.signingKey);
  throw new Refusal(
    409,
    'This account has no signing key for prekeys.',
    'PREKEY_SIGNING_KEY_UNUSABLE',
  );
}

/**
 * Before a pool is replaced, the client names the public keys it believes are published. If
 * another upload has changed either of them since, its picture is out of date and the pool stays.
 * With nothing published the left side is undefined, which a field left out equals.
 */
function requireReplaceable(keys: AccountKeys, expected: unknown): void {
  const { signedPreKey, kemPreKey } = (expected ?? {}) as Record<string, unknown>;
  const published = keys.signedPreKey?.publicKey === signedPreKey;
  if (!published || keys.kemPreKey?.publicKey !== kemPreKey) {
    throw new Refusal(409, 'Other prekeys have been published in the meantime.');
  }
}

const idAndKey = (prekey: SignedPrekey | null): PublishedPrekey | null =>
  prekey && { keyId: prekey.keyId, publicKey: prekey.publicKey };

/** What somebody gets who begins to write to this person. */
export function takeBundle(world: World, userId: number, withOneTime = true): PrekeyBundle {
  if (findUser(world, userId) === undefined) throw new Refusal(404, 'This person was not found.');
  const keys = keysOf(world, userId);
  if (!hasFullIdentity(keys)) {
    throw new Refusal(
      409,
      'This person has not finished setting up encryption.',
      'PREKEY_IDENTITY_INCOMPLETE',
    );
  }
  if (keys.signedPreKey === null || keys.kemPreKey === null) {
    throw new Refusal(409, 'This person has published no prekeys.', 'PREKEY_NONE_PUBLISHED');
  }
  // One-time keys are taken after the refusals above, so a failed request uses none up. An empty
  // pool gives undefined, and the bundle goes out without that key.
  return {
    userId,
    identityKeyVersion: keys.keyVersion,
    identityKey: keys.publicKey,
    signingKey: keys.signingKey,
    kemIdentityKey: keys.pqPublicKey,
    signedPreKey: keys.signedPreKey,
    kemPreKey: keys.kemPreKey,
    ...(withOneTime && {
      oneTimePreKey: takeOneTimePrekey(world, userId, 'opk'),
      kemOneTimePreKey: takeOneTimePrekey(world, userId, 'kopk'),
    }),
  };
}

export function addPrekeyRoutes(api: Api): void {
  api.get('/api/e2ee/prekeys/status', (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const keys = keysOf(world, userId);
    return answer<PrekeyStatus>(call, {
      identityKey: keys.publicKey,
      signingKey: keys.signingKey,
      hasSigningKey: keys.signingKey !== null,
      hasSignedPrekey: keys.signedPreKey !== null,
      hasKemPrekey: keys.kemPreKey !== null,
      signedPreKey: idAndKey(keys.signedPreKey),
      kemPreKey: idAndKey(keys.kemPreKey),
      nextKeyId: keys.nextKeyId,
      available: {
        opk: countOneTimePrekeys(world, userId, 'opk'),
        kopk: countOneTimePrekeys(world, userId, 'kopk'),
      },
    });
  });

  api.post('/api/e2ee/prekeys', async (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const body = await readBody<PrekeyUpload>(call);
    const keys = keysOf(world, userId);
    // From here to `requireReplaceable` nothing is written: one bad prekey refuses the whole
    // upload and leaves pools and account untouched.
    const signer = requireSigner(keys);
    const signedPreKey = body.signedPreKey ? readPrekey(body.signedPreKey, 'spk', signer) : null;
    const kemPreKey = body.kemPreKey ? readPrekey(body.kemPreKey, 'kpk', signer) : null;
    const opk = readPrekeys(body.oneTimePreKeys, 'opk', signer);
    const kopk = readPrekeys(body.kemOneTimePreKeys, 'kopk', signer);
    const replacesPool = body.replaceMismatchedPool !== undefined;
    if (replacesPool) requireReplaceable(keys, body.replaceMismatchedPool);

    if (replacesPool) dropOneTimePrekeys(world, userId);
    // With `nextKeyId` at 41, key 41 is added, while key 40 is taken only if it is still in the
    // pool. A replaced pool starts empty, and 0 lets its ids in whatever their number.
    const nextUnused = replacesPool ? 0 : keys.nextKeyId;
    addOneTimePrekeys(world, userId, 'opk', opk, nextUnused);
    addOneTimePrekeys(world, userId, 'kopk', kopk, nextUnused);
    if (signedPreKey) keys.signedPreKey = signedPreKey;
    if (kemPreKey) keys.kemPreKey = kemPreKey;
    // Comes after the pools are filled, since a number raised earlier would make the new keys look
    // used. If the highest id is 57, the next is 58; a replacement with lower ids does not bring
    // it down.
    for (const prekey of [signedPreKey, kemPreKey, ...opk, ...kopk]) {
      if (prekey) keys.nextKeyId = Math.max(keys.nextKeyId, prekey.keyId + 1);
    }
    saveKeys(world, keys);
    // Follows `saveKeys`, so the new prekeys are already stored when the levels are raised.
    raiseLevelsOf(world, userId);
    return answer(call, {});
  });

  api.get('/api/e2ee/prekeys/bundle/:userId', (call) => {
    requireUserId(call);
    // Although this is a GET, it removes a key from each pool that has a usable one. With
    // `omitOneTime=1` the pools stay as they are.
    const withOneTime = call.req.query('omitOneTime') !== '1';
    return answer(call, takeBundle(call.get('world'), idParam(call, 'userId'), withOneTime));
  });
}
