/*
 * Derives the keys of a session in stages. Each DH output turns the root key and starts a chain,
 * each message steps its chain, and each KEM secret moves the post-quantum root. The message key
 * and the post-quantum root then meet in `deriveMessageKey`, so opening a message takes both.
 */
import { type Bytes, utf8Encode, wipe } from '@/lib/bytes';

const MESSAGE_KEY_INPUT = Uint8Array.of(1);
const CHAIN_KEY_INPUT = Uint8Array.of(2);
/**
 * The labels keep outputs for different uses apart. Both sides must use identical ones, or their
 * keys no longer match.
 */
const ROOT_INFO = utf8Encode('osmire/omr1/root/v1');
const PQ_ROOT_INFO = utf8Encode('osmire/omr1/pq-root/v1');
const MESSAGE_INFO = utf8Encode('osmire/omr1/message/v1');

/** RFC 5869, section 2, with SHA-256: extract and expand in one step. */
export async function hkdf(
  salt: Bytes,
  inputKeyMaterial: Bytes,
  info: Bytes,
  length: number,
): Promise<Bytes> {
  // Web Crypto accepts HKDF keys only as non-extractable.
  const key = await crypto.subtle.importKey('raw', inputKeyMaterial, 'HKDF', false, ['deriveBits']);
  const algorithm = { name: 'HKDF', hash: 'SHA-256', salt, info };
  return new Uint8Array(await crypto.subtle.deriveBits(algorithm, key, length * 8));
}

export async function kdfRoot(
  rootKey: Bytes,
  dhOutput: Bytes,
): Promise<{ rootKey: Bytes; chainKey: Bytes }> {
  const output = await hkdf(rootKey, dhOutput, ROOT_INFO, 64);
  // `slice` copies, so the wipe below leaves both keys intact.
  const keys = { rootKey: output.slice(0, 32), chainKey: output.slice(32) };
  wipe(output);
  return keys;
}

/** Two outputs of HMAC-SHA-256 (RFC 2104) under the chain key: neither tells the other, nor the key before. */
export async function kdfChain(
  chainKey: Bytes,
): Promise<{ messageKey: Bytes; nextChainKey: Bytes }> {
  const algorithm = { name: 'HMAC', hash: 'SHA-256' };
  const key = await crypto.subtle.importKey('raw', chainKey, algorithm, false, ['sign']);
  const [messageKey, nextChainKey] = await Promise.all([
    crypto.subtle.sign('HMAC', key, MESSAGE_KEY_INPUT),
    crypto.subtle.sign('HMAC', key, CHAIN_KEY_INPUT),
  ]);
  return { messageKey: new Uint8Array(messageKey), nextChainKey: new Uint8Array(nextChainKey) };
}

/**
 * With the old root as salt, each epoch's root depends on all KEM secrets before it.
 */
export function mixPqRoot(pqRoot: Bytes, kemSecret: Bytes): Promise<Bytes> {
  return hkdf(pqRoot, kemSecret, PQ_ROOT_INFO, 32);
}

/** Key and nonce for AES-GCM, of one message alone. */
export async function deriveCipher(
  salt: Bytes,
  messageKey: Bytes,
  info: Bytes,
): Promise<{ key: CryptoKey; iv: Bytes }> {
  // 44 bytes are 32 for the AES-256 key and 12 for the nonce.
  const output = await hkdf(salt, messageKey, info, 44);
  try {
    const key = await crypto.subtle.importKey('raw', output.subarray(0, 32), 'AES-GCM', false, [
      'encrypt',
      'decrypt',
    ]);
    // This must be a copy: `finally` clears `output` before the caller sees the result.
    return { key, iv: output.slice(32) };
  } finally {
    wipe(output);
  }
}

export const deriveMessageKey = (messageKey: Bytes, pqRoot: Bytes) =>
  deriveCipher(pqRoot, messageKey, MESSAGE_INFO);
