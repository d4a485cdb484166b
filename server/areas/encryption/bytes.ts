/*
 * Turns numbers, texts and Base64 into the exact bytes that signatures and hashes are computed
 * over, and checks keys and signatures that arrive from clients. Malformed Base64 and bad keys end
 * in a Refusal with status 400, while a well-formed signature that does not match gives false.
 */
import { createPublicKey, type KeyObject, verify } from 'node:crypto';
import { Refusal } from '../../http.ts';

export const P256_POINT_BYTES = 65;
export const ML_KEM_KEY_BYTES = 1184;
const ZERO = Buffer.alloc(1);

/**
 * Big-endian, so 1 becomes 00 00 00 01. Numbers outside the range throw, so values from a client
 * need isU32 first.
 */
export function u32(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
}

export function u64(value: number): Buffer {
  const bytes = Buffer.alloc(8);
  bytes.writeBigUInt64BE(BigInt(value));
  return bytes;
}

/** Texts and bytes in a row; `null` is the zero byte that separates them. */
export function joinBytes(...parts: (string | Buffer | null)[]): Buffer {
  return Buffer.concat(
    parts.map((part) =>
      part === null ? ZERO : typeof part === 'string' ? Buffer.from(part) : part,
    ),
  );
}

export function fromBase64(text: unknown, length?: number): Buffer {
  // Buffer.from skips characters that are not Base64 instead of failing, so the text is checked
  // beforehand. An empty text passes and gives zero bytes, unless a length is asked for.
  if (typeof text === 'string' && /^[A-Za-z0-9+/]*={0,2}$/.test(text) && text.length % 4 === 0) {
    const bytes = Buffer.from(text, 'base64');
    if (length === undefined || bytes.length === length) return bytes;
  }
  throw new Refusal(400, 'The data is not valid Base64 of the expected length.');
}

/** Also refuses bytes that are no point of the curve. */
export function importP256Key(text: unknown): KeyObject {
  const point = fromBase64(text, P256_POINT_BYTES);
  // The 65 bytes are one byte for the form, 32 for x and 32 for y, hence the cuts at 1 and 33.
  const jwk = {
    kty: 'EC',
    crv: 'P-256',
    x: point.toString('base64url', 1, 33),
    y: point.toString('base64url', 33),
  };
  try {
    // 4 marks an uncompressed point. Any other first byte falls through to the same refusal as a
    // point that createPublicKey rejects.
    if (point[0] === 4) return createPublicKey({ key: jwk, format: 'jwk' });
  } catch {
    // Refused below.
  }
  throw new Refusal(400, 'The key is not a P-256 public key.');
}

export function isSignedBy(key: KeyObject, bytes: Buffer, signature: unknown): boolean {
  const raw = fromBase64(signature, 64);
  // The signature is the two 32-byte numbers in a row, not the DER form that Node expects by
  // default.
  return verify('sha256', bytes, { key, dsaEncoding: 'ieee-p1363' }, raw);
}

export function isU32(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 0 && (value as number) <= 0xffffffff;
}

export function isMilliseconds(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0;
}
