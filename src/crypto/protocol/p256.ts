import { type Bytes, base64Decode, base64Encode, concatBytes } from '@/lib/bytes';

const UNCOMPRESSED = Uint8Array.of(4);

/** The uncompressed point (SEC 1, section 2.3.3) of a key text, which may lack the leading 0x04; null for any other. */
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

const KEPT_TEXTS = 256;
/** Each message names the same few keys. */
const knownTexts = new Map<string, string | null>();

/** The one text of a P-256 key by which two of them can be compared; null when there is no such key. */
export function normalizeP256Key(key: string | null | undefined): string | null {
  if (!key) return null;
  const known = knownTexts.get(key);
  if (known !== undefined) return known;
  const point = decodeP256Point(key);
  const text = point && base64Encode(point);
  if (knownTexts.size >= KEPT_TEXTS) knownTexts.clear();
  knownTexts.set(key, text);
  return text;
}
