/*
 * Makes, rebuilds and imports the keys of an identity: a P-256 pair for ECDH and an ML-KEM-768
 * pair for the post-quantum part. The ML-KEM pair follows entirely from its seed, while the P-256
 * private key is carried as a JWK. Public points leave as Base64 of their raw export and come back
 * through a check of their form.
 */
import { loadMlKem768, ML_KEM_SEED_BYTES } from '@/crypto/protocol/mlKem';
import { decodeP256Point } from '@/crypto/protocol/p256';
import { type Bytes, base64Decode, base64Encode, randomBytes, wipe } from '@/lib/bytes';

export interface MlKemIdentity {
  seedB64: string;
  publicKeyB64: string;
  secretKeyB64: string;
}

export interface GeneratedIdentity {
  publicKeyB64: string;
  /** Extractable. */
  privateKey: CryptoKey;
  privateJwk: JsonWebKey;
  pqSeedB64: string;
  pqPublicKeyB64: string;
  pqSecretKeyB64: string;
}

const ECDH = { name: 'ECDH', namedCurve: 'P-256' } as const;

async function exportPoint(publicKey: CryptoKey): Promise<string> {
  return base64Encode(new Uint8Array(await crypto.subtle.exportKey('raw', publicKey)));
}

/** The ML-KEM-768 key pair of a stored seed, or of a new one. */
export async function deriveMlKemIdentity(seedB64?: string): Promise<MlKemIdentity> {
  const seed = seedB64 === undefined ? randomBytes(ML_KEM_SEED_BYTES) : base64Decode(seedB64);
  // Declared outside the `try` so that `finally` can reach it. It is still undefined when the seed
  // has the wrong length or key generation throws.
  let secretKey: Bytes | undefined;
  try {
    if (seed.length !== ML_KEM_SEED_BYTES) throw new Error('Invalid ML-KEM-768 identity seed');
    const pair = (await loadMlKem768()).keygen(seed);
    secretKey = pair.secretKey;
    // The Base64 texts are made before `finally` clears the byte arrays, so the returned strings
    // stay whole.
    return {
      seedB64: base64Encode(seed),
      publicKeyB64: base64Encode(pair.publicKey),
      secretKeyB64: base64Encode(secretKey),
    };
  } finally {
    wipe(seed, secretKey);
  }
}

export async function generateIdentity(): Promise<GeneratedIdentity> {
  // The P-256 pair is extractable because its private key is exported as a JWK below. Neither pair
  // depends on the other, so they are made side by side.
  const [{ publicKey, privateKey }, mlKem] = await Promise.all([
    crypto.subtle.generateKey(ECDH, true, ['deriveBits']),
    deriveMlKemIdentity(),
  ]);
  return {
    publicKeyB64: await exportPoint(publicKey),
    privateKey,
    privateJwk: await crypto.subtle.exportKey('jwk', privateKey),
    pqSeedB64: mlKem.seedB64,
    pqPublicKeyB64: mlKem.publicKeyB64,
    pqSecretKeyB64: mlKem.secretKeyB64,
  };
}

export function importPrivateKey({ kty, crv, x, y, d }: JsonWebKey): Promise<CryptoKey> {
  // Without `key_ops`: older versions exported their keys for other uses than deriving bits.
  return crypto.subtle.importKey('jwk', { kty, crv, x, y, d }, ECDH, false, ['deriveBits']);
}

export async function importPeerPublicKey(publicKeyB64: string): Promise<CryptoKey> {
  const point = decodeP256Point(publicKeyB64);
  // Browsers import compressed points too, which no check of a peer's identity can recognise.
  if (point === null) throw new Error('Malformed P-256 public key');
  // Web Crypto takes an ECDH public key only with an empty list of usages; `deriveBits` belongs to
  // the private key.
  return crypto.subtle.importKey('raw', point, ECDH, true, []);
}

/**
 * Leaving `d` out of the JWK makes the import yield a public key, which can then be exported as a
 * point.
 */
export async function publicKeyB64FromPrivateJwk({ kty, crv, x, y }: JsonWebKey): Promise<string> {
  return exportPoint(await crypto.subtle.importKey('jwk', { kty, crv, x, y }, ECDH, true, []));
}
