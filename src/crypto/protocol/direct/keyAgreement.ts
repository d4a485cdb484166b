import { importPrivateKey } from '@/crypto/protocol/envelopes/identityKeys';
import {
  decodeMlKemPublicKey,
  loadMlKem768,
  ML_KEM_CIPHERTEXT_BYTES,
  ML_KEM_SEED_BYTES,
} from '@/crypto/protocol/mlKem';
import { decodeP256Point } from '@/crypto/protocol/p256';
import { kemPrekeyId } from '@/crypto/protocol/prekeys';
import {
  type Bytes,
  base64Decode,
  base64DecodeExactly,
  base64Encode,
  randomBytes,
  wipe,
} from '@/lib/bytes';
import { RatchetError } from './errors';

const P256 = { name: 'ECDH', namedCurve: 'P-256' } as const;

export interface RatchetKeyPair {
  pub: string;
  priv: JsonWebKey;
}

/** An ML-KEM-768 key pair, held as the seed that it follows from. */
export interface KemRatchetKey {
  id: string;
  seed: string;
  pub: string;
}

const badKey = () => new RatchetError('Malformed P-256 public key', 'RATCHET_BAD_KEY');

export function requireP256Point(publicKeyB64: string): Bytes {
  const point = decodeP256Point(publicKeyB64);
  if (point === null) throw badKey();
  return point;
}

/** A new pair serves as it was generated. Once it has been stored, it has to be imported. */
const generatedKeys = new WeakMap<RatchetKeyPair, CryptoKey>();

export async function generateRatchetKeyPair(): Promise<RatchetKeyPair> {
  const pair = await crypto.subtle.generateKey(P256, true, ['deriveBits']);
  const [point, priv] = await Promise.all([
    crypto.subtle.exportKey('raw', pair.publicKey),
    crypto.subtle.exportKey('jwk', pair.privateKey),
  ]);
  const keys = { pub: base64Encode(new Uint8Array(point)), priv };
  generatedKeys.set(keys, pair.privateKey);
  return keys;
}

/** The X coordinate that both sides arrive at: ECDH of NIST SP 800-56A, revision 3, section 5.7.1.2. */
export async function ecdh(
  ownKey: CryptoKey | RatchetKeyPair,
  peerPublicKeyB64: string,
): Promise<Bytes> {
  const [own, peer] = await Promise.all([
    'priv' in ownKey ? (generatedKeys.get(ownKey) ?? importPrivateKey(ownKey.priv)) : ownKey,
    importRatchetPublicKey(peerPublicKeyB64),
  ]);
  return new Uint8Array(await crypto.subtle.deriveBits({ name: 'ECDH', public: peer }, own, 256));
}

async function importRatchetPublicKey(publicKeyB64: string): Promise<CryptoKey> {
  const point = requireP256Point(publicKeyB64);
  try {
    return await crypto.subtle.importKey('raw', point, P256, false, []);
  } catch {
    // 65 bytes that are no point of the curve.
    throw badKey();
  }
}

export async function generateKemRatchetKey(): Promise<KemRatchetKey> {
  const seed = randomBytes(ML_KEM_SEED_BYTES);
  const { publicKey, secretKey } = (await loadMlKem768()).keygen(seed);
  const key = { seed: base64Encode(seed), pub: base64Encode(publicKey) };
  wipe(seed, secretKey);
  return { id: await kemPrekeyId(key.pub), ...key };
}

const badKemKey = (owner: string) =>
  new RatchetError(`${owner} is not an ML-KEM-768 public key`, 'RATCHET_BAD_KEM_KEY');

/** `owner` names the key in the error: "Peer KEM prekey" and the like. */
export function requireKemPublicKey(publicKeyB64: string, owner: string): Bytes {
  const key = decodeMlKemPublicKey(publicKeyB64);
  if (key === null) throw badKemKey(owner);
  return key;
}

export function requireKemCiphertext(ciphertextB64: string, source: string): Bytes {
  const ciphertext = base64DecodeExactly(ciphertextB64, ML_KEM_CIPHERTEXT_BYTES);
  if (ciphertext === null) {
    throw new RatchetError(`${source} is not an ML-KEM-768 ciphertext`, 'RATCHET_BAD_KEM_CT');
  }
  return ciphertext;
}

/** FIPS 203, section 7.2. */
export async function kemEncapsulate(
  publicKeyB64: string,
  owner: string,
): Promise<{ ct: string; secret: Bytes }> {
  const publicKey = requireKemPublicKey(publicKeyB64, owner);
  const mlKem = await loadMlKem768();
  try {
    const { cipherText, sharedSecret } = mlKem.encapsulate(publicKey);
    return { ct: base64Encode(cipherText), secret: sharedSecret };
  } catch {
    // The right length, but with coefficients that no key has.
    throw badKemKey(owner);
  }
}

/** FIPS 203, section 7.3. */
export async function kemDecapsulate(ownKey: KemRatchetKey, ciphertext: Bytes): Promise<Bytes> {
  const mlKem = await loadMlKem768();
  const seed = base64Decode(ownKey.seed);
  const { secretKey } = mlKem.keygen(seed);
  try {
    return mlKem.decapsulate(ciphertext, secretKey);
  } finally {
    wipe(seed, secretKey);
  }
}
