/*
 * Makes the public keys of an account and uploads them. One ECDSA signer stands behind the whole
 * set: its public key goes out with the identity, and it signs each prekey together with its kind,
 * id and time. The identity is sent first and the prekeys after it. The signer comes back with
 * what was sent, so that a caller can sign more prekeys for the same account.
 */
import { apiPost } from '@/api/client';
import { type Bytes, base64Encode, concatBytes, randomBytes, utf8Encode } from '@/lib/bytes';

/**
 * Typed arrays use the byte order of the machine, little-endian on common ones, so reversing gives
 * big-endian: 258 becomes 0, 0, 1, 2.
 */
export const u32 = (value: number) => new Uint8Array(new Uint32Array([value]).buffer).reverse();
/**
 * `BigInt` throws on a fraction, so the value has to be whole.
 */
export const u64 = (value: number) =>
  new Uint8Array(new BigUint64Array([BigInt(value)]).buffer).reverse();
export const zero = new Uint8Array(1);

export interface Signer {
  publicKey: string;
  sign: (bytes: Bytes) => Promise<string>;
}

export async function createSigner(): Promise<Signer> {
  const algorithm = { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' };
  const pair = await crypto.subtle.generateKey(algorithm, false, ['sign', 'verify']);
  const point = await crypto.subtle.exportKey('raw', pair.publicKey);
  return {
    publicKey: base64Encode(new Uint8Array(point)),
    sign: async (bytes) =>
      base64Encode(new Uint8Array(await crypto.subtle.sign(algorithm, pair.privateKey, bytes))),
  };
}

/**
 * The private half is dropped here: nothing can be derived with these points later.
 */
async function createPoint(): Promise<Bytes> {
  const algorithm = { name: 'ECDH', namedCurve: 'P-256' };
  const pair = await crypto.subtle.generateKey(algorithm, false, ['deriveBits']);
  return new Uint8Array(await crypto.subtle.exportKey('raw', pair.publicKey));
}

/** The server checks only the length of an ML-KEM key. */
const createKemKey = () => randomBytes(1184);

export async function signPrekey(
  signer: Signer,
  kind: 'spk' | 'kpk' | 'opk' | 'kopk',
  keyId: number,
  createdAt = Date.now(),
) {
  // 'kpk' and 'kopk' get random bytes, 'spk' and 'opk' a real point of 65 bytes.
  const key = kind.startsWith('k') ? createKemKey() : await createPoint();
  // The signature covers exactly these bytes in this order. For 'spk' they are 16 + 1 + 3 + 1 + 4
  // + 8 + 65 = 98.
  const bytes = concatBytes(
    ...[utf8Encode('osmire/prekey/v1'), zero, utf8Encode(kind), zero],
    ...[u32(keyId), u64(createdAt), key],
  );
  return { keyId, publicKey: base64Encode(key), createdAt, signature: await signer.sign(bytes) };
}

export async function createIdentity(signer: Signer) {
  return {
    publicKey: base64Encode(await createPoint()),
    pqPublicKey: base64Encode(createKemKey()),
    signingKey: signer.publicKey,
  };
}

/** Gives the signed-in account keys and `count` one-time prekeys of each kind. */
export async function publishKeys(count = 2) {
  const signer = await createSigner();
  const identity = await createIdentity(signer);
  await apiPost('/api/e2ee/public-key', { ...identity, allowRotation: false });
  const signedPreKey = await signPrekey(signer, 'spk', 1);
  const kemPreKey = await signPrekey(signer, 'kpk', 1);
  // Id 1 belongs to the two signed prekeys above, so a count of 2 gives the ids 2 and 3, used for
  // both one-time kinds.
  const ids = Array.from({ length: count }, (_, index) => index + 2);
  const oneTimePreKeys = await Promise.all(ids.map((id) => signPrekey(signer, 'opk', id)));
  const kemOneTimePreKeys = await Promise.all(ids.map((id) => signPrekey(signer, 'kopk', id)));
  const prekeys = { signedPreKey, kemPreKey, oneTimePreKeys, kemOneTimePreKeys };
  await apiPost('/api/e2ee/prekeys', prekeys);
  return { signer, identity, prekeys };
}
