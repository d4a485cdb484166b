import { type Bytes, base64Decode, concatBytes } from '@/lib/bytes';

const UNCOMPRESSED = Uint8Array.of(4);

/** The 65-byte point of a public key text, which may lack the leading 0x04; null for anything else. */
export function decodeP256Point(publicKeyB64: string): Bytes | null {
  let bytes: Bytes;
  try {
    bytes = base64Decode(publicKeyB64.trim());
  } catch {
    return null;
  }
  const point = bytes.length === 64 ? concatBytes(UNCOMPRESSED, bytes) : bytes;
  return point.length === 65 && point[0] === 4 ? point : null;
}
