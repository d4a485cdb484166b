import { normalizeMlKemKey } from './mlKem';
import { normalizeP256Key } from './p256';

/** A person's three public keys, each as the one text by which it can be compared. */
export interface PublicIdentity {
  /** Others agree on secrets with it. */
  p256: string;
  /** Others encapsulate secrets for it. */
  mlKem: string;
  /** Checks the signatures of prekeys and of changes of groups. */
  signing: string;
}

type KeyTexts = { [Key in keyof PublicIdentity]?: string | null };

/** Keys as the server or the key store names them; null unless all three are there and well-formed. */
export function readPublicIdentity(keys: KeyTexts): PublicIdentity | null {
  const p256 = normalizeP256Key(keys.p256);
  const mlKem = keys.mlKem ? normalizeMlKemKey(keys.mlKem) : null;
  const signing = normalizeP256Key(keys.signing);
  return p256 && mlKem && signing ? { p256, mlKem, signing } : null;
}

const MEMO_LIMIT = 256;
/** Thousands of saved messages name the same few keys, and every start asks for all of them. */
const normalizedTexts = new Map<string, string>();

/** One text for one key of either kind, whichever way its Base64 was written. */
export function normalizePublicKeyText(publicKeyB64: string): string {
  let key = normalizedTexts.get(publicKeyB64);
  if (key === undefined) {
    key = normalizeP256Key(publicKeyB64) ?? normalizeMlKemKey(publicKeyB64) ?? publicKeyB64.trim();
    if (normalizedTexts.size >= MEMO_LIMIT) normalizedTexts.clear();
    normalizedTexts.set(publicKeyB64, key);
  }
  return key;
}

export function isSamePublicKey(a?: string | null, b?: string | null): boolean {
  return Boolean(a && b) && normalizePublicKeyText(a ?? '') === normalizePublicKeyText(b ?? '');
}
