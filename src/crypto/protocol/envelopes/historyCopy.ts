/*
 * Seals a single text for one recipient under keys made for that copy alone, and opens it again.
 * Both directions turn the caller's binding and the two key texts into the same bytes, which the
 * AES-GCM tag and the HMAC both cover. A fresh contribution travels in the post-quantum envelope
 * and is mixed with the ECDH secret, so opening a copy here takes the recipient's P-256 and ML-KEM
 * private keys.
 */
import { type Bytes, base64Decode, utf8Decode, utf8Encode } from '@/lib/bytes';
import { hasValidHmac, hybridPairKeys, openBytes, type SealedText, sealText } from './pairKeys';
import { createPqEnvelope, openPqEnvelope } from './pqEnvelope';
import { DecryptError } from './staticEnvelope';

export interface HistoryCopy extends SealedText {
  pqEnvelope: string;
}

/** Ties a copy to what the caller names, and to both keys as their texts were written. */
function bindingBytes(binding: string, senderKeyText: string, recipientKeyText: string): Bytes {
  // The pattern admits no `|`, so the binding cannot run into the key texts joined after it. A
  // binding of 7 characters, or one with a space, is refused before any key is derived.
  if (!/^[A-Za-z0-9._:-]{8,128}$/.test(binding)) throw new Error('Invalid history-copy binding');
  return utf8Encode(
    ['osmire/history-copy/v1', binding, senderKeyText.trim(), recipientKeyText.trim()].join('|'),
  );
}

/** A copy that the recipient can read without any session, on a device that never had one. */
export async function encryptHistoryCopy(
  text: string,
  ownPrivateKey: CryptoKey,
  recipientPublicKeyB64: string,
  senderKeyText: string,
  recipientKeyText: string,
  senderPqPublicKeyB64: string,
  recipientPqPublicKeyB64: string,
  binding: string,
): Promise<HistoryCopy> {
  const bound = bindingBytes(binding, senderKeyText, recipientKeyText);
  const { envelope, contribution } = await createPqEnvelope(
    senderPqPublicKeyB64,
    recipientPqPublicKeyB64,
  );
  const keys = await hybridPairKeys(
    'historyCopy',
    ownPrivateKey,
    recipientPublicKeyB64,
    contribution,
  );
  return { ...(await sealText(keys, text, bound)), pqEnvelope: envelope };
}

export async function decryptHistoryCopy(
  copy: HistoryCopy,
  ownPrivateKey: CryptoKey,
  senderPublicKeyB64: string,
  recipientPublicKeyB64: string,
  ownPqSecretKeyB64: string,
  binding: string,
): Promise<string> {
  // Apart from outer white space, these two texts must equal the `senderKeyText` and
  // `recipientKeyText` used for encryption, or the HMAC will not match.
  const bound = bindingBytes(binding, senderPublicKeyB64, recipientPublicKeyB64);
  const iv = base64Decode(copy.iv);
  const content = base64Decode(copy.content);
  // AES-GCM appends a 16-byte tag, so even an empty text gives 16 bytes of content. The HMAC is
  // mandatory for a copy.
  if (iv.length !== 12 || content.length < 16 || !copy.hmac) {
    throw new DecryptError('Invalid history-copy envelope');
  }
  const contribution = await openPqEnvelope(copy.pqEnvelope, 'peer', ownPqSecretKeyB64);
  const keys = await hybridPairKeys('historyCopy', ownPrivateKey, senderPublicKeyB64, contribution);
  if (!(await hasValidHmac(keys, base64Decode(copy.hmac), iv, content, bound))) {
    throw new DecryptError('History-copy authentication failed');
  }
  try {
    return utf8Decode(await openBytes(keys, iv, content, bound));
  } catch {
    throw new DecryptError('Unable to decrypt history copy');
  }
}
