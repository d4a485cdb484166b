import type { MLKEM } from '@noble/post-quantum/ml-kem.js';
import { type Bytes, base64DecodeExactly, base64Encode } from '@/lib/bytes';

/** ML-KEM-768: FIPS 203, section 8, table 3. */
export const ML_KEM_PUBLIC_KEY_BYTES = 1184;
export const ML_KEM_CIPHERTEXT_BYTES = 1088;
/** d and z of FIPS 203, section 7.1, from which the whole key pair follows. */
export const ML_KEM_SEED_BYTES = 64;

export function decodeMlKemPublicKey(publicKeyB64: string): Bytes | null {
  return base64DecodeExactly(publicKeyB64, ML_KEM_PUBLIC_KEY_BYTES);
}

/** Null for whatever is no such key. */
export function normalizeMlKemKey(publicKeyB64: string): string | null {
  const key = decodeMlKemPublicKey(publicKeyB64);
  return key && base64Encode(key);
}

let loading: Promise<MLKEM> | undefined;

/** ML-KEM-768, fetched when it is first needed. */
export function loadMlKem768(): Promise<MLKEM> {
  loading ??= import('@noble/post-quantum/ml-kem.js').then(
    ({ ml_kem768 }) => ml_kem768,
    (error: unknown) => {
      // The network may be back at the next call.
      loading = undefined;
      throw error;
    },
  );
  return loading;
}
