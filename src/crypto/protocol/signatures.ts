import { type Bytes, base64Decode, base64Encode } from '@/lib/bytes';
import { decodeP256Point } from './p256';

const ECDSA = { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' } as const;

export function importSigningKey({ kty, crv, x, y, d }: JsonWebKey): Promise<CryptoKey> {
  return crypto.subtle.importKey('jwk', { kty, crv, x, y, d }, ECDSA, false, ['sign']);
}

/** ECDSA (FIPS 186-5, section 6) over P-256 with SHA-256; the 64 bytes r‖s in Base64. */
export async function signWith(signingKey: CryptoKey, message: Bytes): Promise<string> {
  return base64Encode(new Uint8Array(await crypto.subtle.sign(ECDSA, signingKey, message)));
}

export async function signBytes(signingJwk: JsonWebKey, message: Bytes): Promise<string> {
  return signWith(await importSigningKey(signingJwk), message);
}

/** False for whatever does not verify, a malformed key or signature included. */
export async function verifyBytes(
  signingKeyB64: string,
  message: Bytes,
  signatureB64: string,
): Promise<boolean> {
  try {
    const point = decodeP256Point(signingKeyB64);
    if (point === null) return false;
    const key = await crypto.subtle.importKey('raw', point, ECDSA, false, ['verify']);
    return await crypto.subtle.verify(ECDSA, key, base64Decode(signatureB64), message);
  } catch {
    return false;
  }
}

/** Whole numbers as signed statements hold them: unsigned and big-endian. */
export function uint32Bytes(...values: number[]): Bytes {
  const bytes = new Uint8Array(values.length * 4);
  const view = new DataView(bytes.buffer);
  values.forEach((value, i) => {
    view.setUint32(i * 4, value);
  });
  return bytes;
}

export function uint64Bytes(value: number): Bytes {
  const bytes = new Uint8Array(8);
  new DataView(bytes.buffer).setBigUint64(0, BigInt(value));
  return bytes;
}

export function isUint32(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) >= 0 && Number(value) <= 0xffffffff;
}

/** Milliseconds since the epoch, as statements state them. */
export function isTimestamp(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) >= 0;
}
