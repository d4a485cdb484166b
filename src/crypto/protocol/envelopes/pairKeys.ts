/*
 * Derives an encryption key and a MAC key for two parties and uses them to seal and open texts.
 * The classic way runs ECDH through HKDF and keeps the result in a cache; the hybrid way adds a
 * contribution to the same ECDH secret and derives anew for each envelope. Secret bytes pass
 * through `importKeyMaterial`, which clears them, so what remains are non-extractable keys. When
 * opening, the HMAC check and the decryption are separate steps, and their order is up to the
 * caller.
 */
import { type Bytes, base64Encode, concatBytes, randomBytes, utf8Encode, wipe } from '@/lib/bytes';
import { importPeerPublicKey } from './identityKeys';

export interface PairKeys {
  encryption: CryptoKey;
  mac: CryptoKey;
}

/**
 * Every HKDF derivation here uses this salt. Other bytes would give other keys, and what was
 * sealed before would no longer open.
 */
const NO_SALT = new Uint8Array(32);

/** HKDF: RFC 5869, section 2. */
export async function deriveAesKey(keyMaterial: CryptoKey, info: string): Promise<CryptoKey> {
  return crypto.subtle.deriveKey(
    { name: 'HKDF', hash: 'SHA-256', salt: NO_SALT, info: utf8Encode(info) },
    keyMaterial,
    { name: 'AES-GCM', length: 256 },
    false,
    ['encrypt', 'decrypt'],
  );
}

/** HKDF input from the parts joined. The parts and the joined bytes are wiped. */
export async function importKeyMaterial(...parts: Bytes[]): Promise<CryptoKey> {
  const joined = concatBytes(...parts);
  try {
    // The `await` holds `finally` back until the import has settled; without it the bytes would be
    // cleared as soon as the call had returned its promise.
    return await crypto.subtle.importKey('raw', joined, 'HKDF', false, ['deriveKey']);
  } finally {
    wipe(joined, ...parts);
  }
}

async function expand(keyMaterial: CryptoKey, label: string): Promise<PairKeys> {
  // One key material gives two independent keys because the info texts differ: the label
  // `osmire/e2ee/v1` becomes `osmire/e2ee/v1/enc` and `osmire/e2ee/v1/mac`.
  const [encryption, mac] = await Promise.all([
    deriveAesKey(keyMaterial, `${label}/enc`),
    crypto.subtle.deriveKey(
      { name: 'HKDF', hash: 'SHA-256', salt: NO_SALT, info: utf8Encode(`${label}/mac`) },
      keyMaterial,
      { name: 'HMAC', hash: 'SHA-256', length: 256 },
      false,
      ['sign', 'verify'],
    ),
  ]);
  return { encryption, mac };
}

async function agree(ownPrivateKey: CryptoKey, peerPublicKeyB64: string): Promise<Bytes> {
  const algorithm = { name: 'ECDH', public: await importPeerPublicKey(peerPublicKeyB64) };
  // 256 bits are the whole shared secret of P-256, 32 bytes. The caller owns them and hands them
  // to `importKeyMaterial`, which wipes them.
  return new Uint8Array(await crypto.subtle.deriveBits(algorithm, ownPrivateKey, 256));
}

async function deriveClassic(ownPrivateKey: CryptoKey, peerPublicKeyB64: string) {
  const keyMaterial = await importKeyMaterial(await agree(ownPrivateKey, peerPublicKeyB64));
  return expand(keyMaterial, 'osmire/e2ee/v1');
}

/**
 * The outer key is the `CryptoKey` object itself, so importing the same private key twice gives
 * two separate caches, and a cache can be collected together with its key.
 */
let classicPairs = new WeakMap<CryptoKey, Map<string, Promise<PairKeys>>>();

/** After the own keys or a peer's have been replaced. */
export function invalidateAllPeers(): void {
  classicPairs = new WeakMap();
}

/** One derivation serves a whole conversation, and everybody who asks for it at the same moment. */
export function classicPairKeys(
  ownPrivateKey: CryptoKey,
  peerPublicKeyB64: string,
): Promise<PairKeys> {
  let pairs = classicPairs.get(ownPrivateKey);
  if (pairs === undefined) {
    pairs = new Map();
    classicPairs.set(ownPrivateKey, pairs);
  }
  const known = pairs.get(peerPublicKeyB64);
  if (known !== undefined) return known;
  const derived = deriveClassic(ownPrivateKey, peerPublicKeyB64);
  pairs.set(peerPublicKeyB64, derived);
  // A failed derivation is taken out so that the next call tries again. The callers still see the
  // failure, since they hold `derived` itself. `pairs` is the map that the entry went into, so a
  // late failure leaves a cache made after `invalidateAllPeers` alone.
  derived.catch(() => pairs.delete(peerPublicKeyB64));
  return derived;
}

/**
 * Each use has its own prefix in the key material and its own label in the info, so a message and
 * a history copy get different keys even from equal secrets. Changing a text here makes existing
 * envelopes of that use unreadable.
 */
const hybridLabels = {
  message: { prefix: 'osmire/hybrid/v2', keys: 'osmire/e2ee/v2/hybrid' },
  historyCopy: { prefix: 'osmire/history-copy/v1/hybrid', keys: 'osmire/history-copy/v1' },
} as const;

/** Keys for one envelope, from the static pair and the contribution of its post-quantum part, which is wiped. */
export async function hybridPairKeys(
  use: keyof typeof hybridLabels,
  ownPrivateKey: CryptoKey,
  peerPublicKeyB64: string,
  contribution: Bytes,
): Promise<PairKeys> {
  const { prefix, keys } = hybridLabels[use];
  try {
    const shared = await agree(ownPrivateKey, peerPublicKeyB64);
    // `importKeyMaterial` clears each part it is given, so the prefix must be encoded afresh each
    // time; an array shared between calls would hold zeros from the second call on. The order of
    // the parts is part of the derivation.
    return await expand(await importKeyMaterial(utf8Encode(prefix), shared, contribution), keys);
  } finally {
    // Also covers the case where `agree` fails, before `importKeyMaterial` has had the
    // contribution.
    wipe(contribution);
  }
}

export interface SealedText {
  content: string;
  iv: string;
  hmac: string;
}

const UNBOUND = new Uint8Array(0);

/**
 * Encrypts with AES-256-GCM (NIST SP 800-38D), then authenticates the ciphertext and the text that it is bound to with
 * HMAC-SHA-256 (RFC 2104).
 */
export async function sealText(
  keys: PairKeys,
  text: string,
  binding: Bytes = UNBOUND,
): Promise<SealedText> {
  // A new IV for each text is essential, because classic keys are cached and serve many messages,
  // and AES-GCM must not meet one IV twice under the same key.
  const iv = randomBytes(12);
  const cipher = { name: 'AES-GCM', iv, additionalData: binding, tagLength: 128 };
  const content = new Uint8Array(
    await crypto.subtle.encrypt(cipher, keys.encryption, utf8Encode(text)),
  );
  // The MAC covers the ciphertext with its tag: `hello` is 5 bytes, so `content` has 21. The order
  // of binding, IV and content must be the same in `hasValidHmac`.
  const hmac = await crypto.subtle.sign('HMAC', keys.mac, concatBytes(binding, iv, content));
  return {
    content: base64Encode(content),
    iv: base64Encode(iv),
    hmac: base64Encode(new Uint8Array(hmac)),
  };
}

export function hasValidHmac(
  keys: PairKeys,
  hmac: Bytes,
  iv: Bytes,
  content: Bytes,
  binding: Bytes = UNBOUND,
): Promise<boolean> {
  // A mismatch resolves to false instead of rejecting, so the caller has to act on the result.
  return crypto.subtle.verify('HMAC', keys.mac, hmac, concatBytes(binding, iv, content));
}

/**
 * Checks only the AES-GCM tag and rejects if key, IV, content or binding differ. Callers that hold
 * an HMAC verify it first.
 */
export async function openBytes(
  keys: PairKeys,
  iv: Bytes,
  content: Bytes,
  binding: Bytes = UNBOUND,
): Promise<Bytes> {
  const cipher = { name: 'AES-GCM', iv, additionalData: binding, tagLength: 128 };
  return new Uint8Array(await crypto.subtle.decrypt(cipher, keys.encryption, content));
}
