/*
 * Makes a device's signed prekeys and checks the bundles that others receive. Generation and
 * verification both build the signed bytes with prekeySignatureInput, so a change to that layout
 * invalidates signatures already made. A prekey's kind is part of those bytes and also decides
 * whether its key is read as a P-256 point or an ML-KEM key. verifyPrekeyBundle first brings the
 * identity keys into one form, compares them with a pin if there is one, and only then checks the
 * signatures under the bundle's signing key. Private halves are returned to the caller; nothing is
 * stored here.
 */
import type { PrekeyBundle, SignedPrekey } from '@/contract/encryption';
import { publicKeyB64FromPrivateJwk } from '@/crypto/protocol/envelopes/identityKeys';
import {
  type Bytes,
  base64Decode,
  base64Encode,
  concatBytes,
  randomBytes,
  sha256,
  utf8Encode,
  wipe,
} from '@/lib/bytes';
import { CodedError } from '@/lib/codedError';
import { isPositiveId } from '@/lib/ids';
import { decodeMlKemPublicKey, loadMlKem768, ML_KEM_SEED_BYTES, normalizeMlKemKey } from './mlKem';
import { decodeP256Point, normalizeP256Key } from './p256';
import {
  isTimestamp,
  isUint32,
  signBytes,
  uint32Bytes,
  uint64Bytes,
  verifyBytes,
} from './signatures';

export class PrekeyError extends CodedError {
  override readonly name = 'PrekeyError';
}

type EcdhPrekeyKind = 'spk' | 'opk';
type KemPrekeyKind = 'kpk' | 'kopk';
type PrekeyKind = EcdhPrekeyKind | KemPrekeyKind;

export interface EcdhPrekey extends SignedPrekey {
  privateJwk: JsonWebKey;
}

/**
 * Holds the seed in place of the secret key, since ML-KEM key generation is deterministic and the
 * same seed yields the same pair again.
 */
export interface KemPrekey extends SignedPrekey {
  seed: string;
}

export interface PrekeySet {
  signedPreKey: EcdhPrekey;
  kemPreKey: KemPrekey;
  oneTimePreKeys: EcdhPrekey[];
  kemOneTimePreKeys: KemPrekey[];
}

/**
 * The three identity keys are in normalised form and can be compared as text. The prekeys are
 * passed on as the bundle wrote them. A one-time key and its id are null together when the bundle
 * has none.
 */
export interface VerifiedPrekeyBundle {
  userId: number;
  identityKeyVersion: number | null;
  identityKey: string;
  signingKey: string;
  kemIdentityKey: string;
  signedPreKey: string;
  signedPreKeyId: number;
  kemPreKey: string;
  kemPreKeyId: number;
  oneTimePreKey: string | null;
  oneTimePreKeyId: number | null;
  kemOneTimePreKey: string | null;
  kemOneTimePreKeyId: number | null;
}

/**
 * Also serves as the shape of a normalised identity. In a pin, an optional key that is absent is
 * not compared.
 */
export interface IdentityPin {
  identityKey: string;
  signingKey?: string | null;
  kemIdentityKey?: string | null;
}

const SIGNED_PREKEY_LIFETIME = 7 * 24 * 60 * 60 * 1000;
const ZERO = Uint8Array.of(0);

async function createKeyPair(
  algorithm: 'ECDSA' | 'ECDH',
  usages: KeyUsage[],
): Promise<{ publicKeyB64: string; privateJwk: JsonWebKey }> {
  const parameters = { name: algorithm, namedCurve: 'P-256' };
  // The pair must be extractable, or the export of the private key below would be rejected.
  const pair = (await crypto.subtle.generateKey(parameters, true, usages)) as CryptoKeyPair;
  const [point, privateJwk] = await Promise.all([
    crypto.subtle.exportKey('raw', pair.publicKey),
    crypto.subtle.exportKey('jwk', pair.privateKey),
  ]);
  return { publicKeyB64: base64Encode(new Uint8Array(point)), privateJwk };
}

/** The key that signs the account's prekeys and capability statements. */
export function createSigningKeyPair(): Promise<{ publicKeyB64: string; privateJwk: JsonWebKey }> {
  return createKeyPair('ECDSA', ['sign', 'verify']);
}

export function signingPublicKeyFromJwk(jwk: JsonWebKey): Promise<string> {
  return publicKeyB64FromPrivateJwk(jwk);
}

function publicKeyBytes(kind: PrekeyKind, publicKeyB64: string): Bytes {
  // The kind picks the decoder. A P-256 key written without its 0x04 gains it here, so both ways
  // of writing it give the same signed bytes.
  const isKem = kind === 'kpk' || kind === 'kopk';
  const key = isKem ? decodeMlKemPublicKey(publicKeyB64) : decodeP256Point(publicKeyB64);
  if (key !== null) return key;
  throw new PrekeyError(`Malformed ${isKem ? 'ML-KEM-768' : 'P-256'} public key`, 'PREKEY_BAD_KEY');
}

/** What a prekey's signature covers. */
export function prekeySignatureInput(
  kind: PrekeyKind,
  keyId: number,
  publicKeyB64: string,
  createdAt: number,
): Bytes {
  if (!isUint32(keyId)) throw new PrekeyError('Prekey id out of range', 'PREKEY_BAD_ID');
  if (!isTimestamp(createdAt)) {
    throw new PrekeyError('Prekey timestamp out of range', 'PREKEY_BAD_TIME');
  }
  // The zeros end the two texts of varying length and the numbers have fixed widths, so no two
  // sets of fields give the same bytes. For 'opk' the id starts at byte 21, the time at 25 and the
  // key at 33, which makes 98 bytes with a P-256 point.
  return concatBytes(
    utf8Encode('osmire/prekey/v1'),
    ZERO,
    utf8Encode(kind),
    ZERO,
    uint32Bytes(keyId),
    uint64Bytes(createdAt),
    publicKeyBytes(kind, publicKeyB64),
  );
}

export async function signPrekey(
  signingJwk: JsonWebKey,
  kind: PrekeyKind,
  keyId: number,
  publicKeyB64: string,
  createdAt: number,
): Promise<string> {
  return signBytes(signingJwk, prekeySignatureInput(kind, keyId, publicKeyB64, createdAt));
}

async function verifyPrekeySignature(
  signingKeyB64: string,
  kind: PrekeyKind,
  keyId: number,
  publicKeyB64: string,
  createdAt: number,
  signatureB64: string,
): Promise<boolean> {
  // An id or time out of range, or a malformed key, makes prekeySignatureInput throw. That counts
  // as a failed signature, so the caller has a single outcome to handle. The await keeps a
  // rejection of verifyBytes inside this try as well.
  try {
    const input = prekeySignatureInput(kind, keyId, publicKeyB64, createdAt);
    return await verifyBytes(signingKeyB64, input, signatureB64);
  } catch {
    return false;
  }
}

async function createEcdhPrekey(
  signingJwk: JsonWebKey,
  kind: EcdhPrekeyKind,
  keyId: number,
  createdAt: number,
): Promise<EcdhPrekey> {
  const { publicKeyB64: publicKey, privateJwk } = await createKeyPair('ECDH', ['deriveBits']);
  const signature = await signPrekey(signingJwk, kind, keyId, publicKey, createdAt);
  return { keyId, publicKey, createdAt, signature, privateJwk };
}

async function createKemPrekey(
  signingJwk: JsonWebKey,
  kind: KemPrekeyKind,
  keyId: number,
  createdAt: number,
): Promise<KemPrekey> {
  const mlKem = await loadMlKem768();
  const seedBytes = randomBytes(ML_KEM_SEED_BYTES);
  const pair = mlKem.keygen(seedBytes);
  // The seed has to be encoded before the wipe, which clears this same array. After that its text
  // is the only form in which the private half is kept.
  const seed = base64Encode(seedBytes);
  wipe(seedBytes, pair.secretKey);
  const publicKey = base64Encode(pair.publicKey);
  const signature = await signPrekey(signingJwk, kind, keyId, publicKey, createdAt);
  return { keyId, publicKey, createdAt, signature, seed };
}

/** Ids run on from `firstKeyId`: the signed pair, then the one-time keys of each kind. */
export async function generatePrekeySet(
  signingJwk: JsonWebKey,
  firstKeyId: number,
  count = 100,
): Promise<PrekeySet> {
  // The whole set shares one time, so its signed keys fall due together.
  const createdAt = Date.now();
  // A set uses 2 + 2 * count numbers. From 41 with a count of 3, the signed pair gets 41 and 42,
  // the ECDH one-time keys 43 to 45 and the ML-KEM ones 46 to 48; the next set can start at 49. An
  // id beyond 32 bits rejects the whole call.
  const idsFrom = (first: number) => Array.from({ length: count }, (_, i) => first + i);
  const set: PrekeySet = {
    signedPreKey: await createEcdhPrekey(signingJwk, 'spk', firstKeyId, createdAt),
    kemPreKey: await createKemPrekey(signingJwk, 'kpk', firstKeyId + 1, createdAt),
    oneTimePreKeys: await Promise.all(
      idsFrom(firstKeyId + 2).map((id) => createEcdhPrekey(signingJwk, 'opk', id, createdAt)),
    ),
    kemOneTimePreKeys: [],
  };
  // One after the other: these are computed on the page's thread, and a hundred at once would hold it up.
  for (const id of idsFrom(firstKeyId + 2 + count)) {
    set.kemOneTimePreKeys.push(await createKemPrekey(signingJwk, 'kopk', id, createdAt));
  }
  return set;
}

/** The short name of an ML-KEM key: the first 8 bytes of its SHA-256 digest. */
export async function kemPrekeyId(publicKeyB64: string): Promise<string> {
  return base64Encode((await sha256(base64Decode(publicKeyB64))).subarray(0, 8));
}

export function isSignedPrekeyRotationDue(createdAt: unknown, now = Date.now()): boolean {
  // The clock may have been ahead when the key was made: it would serve for years.
  const age = Math.abs(now - Number(createdAt));
  // A missing or broken time makes the age NaN or meaningless, so the integer test alone makes it
  // due. With the absolute value, a key dated eight days ahead is due now, while one dated a day
  // ahead is not.
  return !Number.isSafeInteger(createdAt) || age >= SIGNED_PREKEY_LIFETIME;
}

/** The same keys in one way of writing them; null when one is malformed. */
function normalizeIdentity(identity: IdentityPin): IdentityPin | null {
  const identityKey = normalizeP256Key(identity.identityKey);
  const signingKey = normalizeP256Key(identity.signingKey);
  const kemIdentityKey = identity.kemIdentityKey
    ? normalizeMlKemKey(identity.kemIdentityKey)
    : null;
  // A key that is absent and one that cannot be decoded both come out as null above. Only the
  // second spoils the identity, which is why the given text is looked at again. The identity key
  // itself may not be absent.
  const isMalformed =
    identityKey === null ||
    (identity.signingKey && signingKey === null) ||
    (identity.kemIdentityKey && kemIdentityKey === null);
  return isMalformed ? null : { identityKey, signingKey, kemIdentityKey };
}

/**
 * Expects an identity that is already normalised and normalises only the pin. A malformed pin
 * throws instead of returning false, so it is not mistaken for a changed identity.
 */
function matchesPin(identity: IdentityPin, pin: string | IdentityPin): boolean {
  const pinned = normalizeIdentity(typeof pin === 'string' ? { identityKey: pin } : pin);
  if (pinned === null) throw new PrekeyError('Pinned identity is malformed', 'PREKEY_BAD_PIN');
  return (
    identity.identityKey === pinned.identityKey &&
    (!pinned.signingKey || identity.signingKey === pinned.signingKey) &&
    (!pinned.kemIdentityKey || identity.kemIdentityKey === pinned.kemIdentityKey)
  );
}

/** Checks what the server hands out for a person before a session is built on it. */
export async function verifyPrekeyBundle(
  bundle: PrekeyBundle,
  pin?: string | IdentityPin | null,
): Promise<VerifiedPrekeyBundle> {
  const { userId, signedPreKey, kemPreKey } = bundle;
  // A version left out is accepted and reported as null; one that is given must be a positive id.
  const identityKeyVersion = bundle.identityKeyVersion ?? null;
  if (!bundle.identityKey || !bundle.signingKey || !bundle.kemIdentityKey) {
    throw new PrekeyError('Prekey bundle is missing an identity', 'PREKEY_INCOMPLETE');
  }
  if (!isPositiveId(userId)) {
    throw new PrekeyError('Prekey bundle has an invalid owner', 'PREKEY_BAD_OWNER');
  }
  if (identityKeyVersion !== null && !isPositiveId(identityKeyVersion)) {
    throw new PrekeyError('Prekey bundle has an invalid identity version', 'PREKEY_BAD_IDENTITY');
  }
  if (!signedPreKey || !kemPreKey) {
    throw new PrekeyError('Prekey bundle is incomplete', 'PREKEY_INCOMPLETE');
  }
  const identity = normalizeIdentity(bundle);
  // The signing and ML-KEM keys are optional in a pin but required here: the first verifies every
  // prekey below, and both are part of the result.
  if (!identity?.signingKey || !identity.kemIdentityKey) {
    throw new PrekeyError('Prekey bundle has a malformed identity', 'PREKEY_BAD_IDENTITY');
  }
  // Undefined and null both mean that there is no pin. Comparing before the signatures are checked
  // makes a replaced identity show up as PREKEY_IDENTITY_CHANGED even if its prekeys are badly
  // signed.
  if (pin !== undefined && pin !== null && !matchesPin(identity, pin)) {
    throw new PrekeyError('Identity key does not match the pinned key', 'PREKEY_IDENTITY_CHANGED');
  }

  const { signingKey, identityKey, kemIdentityKey } = identity;
  const oneTimePreKey = bundle.oneTimePreKey ?? null;
  const kemOneTimePreKey = bundle.kemOneTimePreKey ?? null;
  const signatures = [
    ['spk', signedPreKey, 'Signed prekey'],
    ['kpk', kemPreKey, 'ML-KEM prekey'],
    ['opk', oneTimePreKey, 'One-time prekey'],
    ['kopk', kemOneTimePreKey, 'One-time ML-KEM prekey'],
  ] as const;
  // The kind comes from the key's place in the bundle, not from the key. A one-time key put in the
  // place of the signed prekey is therefore checked as 'spk' and fails, though its signature is
  // genuine.
  for (const [kind, prekey, name] of signatures) {
    // Only the one-time keys can be null here, as the other two were required above.
    if (prekey === null) continue;
    const { keyId, publicKey, createdAt, signature } = prekey;
    if (!(await verifyPrekeySignature(signingKey, kind, keyId, publicKey, createdAt, signature))) {
      throw new PrekeyError(`${name} signature is invalid`, 'PREKEY_BAD_SIGNATURE');
    }
  }
  return {
    userId,
    identityKeyVersion,
    identityKey,
    signingKey,
    kemIdentityKey,
    signedPreKey: signedPreKey.publicKey,
    signedPreKeyId: signedPreKey.keyId,
    kemPreKey: kemPreKey.publicKey,
    kemPreKeyId: kemPreKey.keyId,
    oneTimePreKey: oneTimePreKey?.publicKey ?? null,
    oneTimePreKeyId: oneTimePreKey?.keyId ?? null,
    kemOneTimePreKey: kemOneTimePreKey?.publicKey ?? null,
    kemOneTimePreKeyId: kemOneTimePreKey?.keyId ?? null,
  };
}
