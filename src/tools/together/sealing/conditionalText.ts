/*
 * Encrypts a text under a one-time key and seals that key separately, so that the text can be
 * delivered before it can be read. Sealing returns the ciphertext, its IV and the wrapped key;
 * opening needs all three on the item. Both directions tie the text to its dialog and operation
 * twice: through the additional data of the cipher and through the ids stored beside the key.
 */
import type { SealedTogetherPayload, TogetherItem } from '@/contract/together';
import { text as english } from '@/i18n/text';
import {
  type Bytes,
  base64Decode,
  base64Encode,
  randomBytes,
  utf8Decode,
  utf8Encode,
  wipe,
} from '@/lib/bytes';
import { isRecord } from '@/lib/isRecord';
import { openPayloadOf, sealTogetherPayload } from './sealedPayload';
import { TogetherError } from './togetherError';

/** What is sealed into `wrappedKey`. It names the item, so that the server cannot hand it out with another one. */
interface ConditionalKeyPayload {
  /** Base64 */
  key: string;
  dialogId: number;
  operationId: string;
}

/**
 * Authenticated but not encrypted. Opening must rebuild exactly these bytes, so a change to the
 * format makes texts sealed earlier unreadable.
 */
const conditionalAdditionalData = (dialogId: number, operationId: string): Bytes =>
  utf8Encode(`osmire/conditional/v1:${dialogId}:${operationId}`);

/**
 * Shared by both directions, because decryption fails if any of these parameters differs.
 */
const cipher = (iv: Bytes, dialogId: number, operationId: string): AesGcmParams => ({
  name: 'AES-GCM',
  iv,
  additionalData: conditionalAdditionalData(dialogId, operationId),
  tagLength: 128,
});

/**
 * The imported key cannot be exported again and serves the one given usage only.
 */
const importKey = (key: Bytes, usage: 'encrypt' | 'decrypt') =>
  crypto.subtle.importKey('raw', key, 'AES-GCM', false, [usage]);

interface SealedConditionalText {
  ciphertext: string;
  iv: string;
  wrappedKey: SealedTogetherPayload;
}

/** The recipient gets the text at once, and its key from the server when the time has come. */
export async function sealConditionalText(
  text: string,
  dialogId: number,
  operationId: string,
  peerPublicKey: string | null | undefined,
  peerPqPublicKey: string | null | undefined,
): Promise<SealedConditionalText> {
  // Fresh for each call: AES-GCM must not use the same key and IV for two texts. 32 bytes make an
  // AES-256 key.
  const key = randomBytes(32);
  const iv = randomBytes(12);
  try {
    const ciphertext = await crypto.subtle.encrypt(
      cipher(iv, dialogId, operationId),
      await importKey(key, 'encrypt'),
      utf8Encode(text),
    );
    const payload: ConditionalKeyPayload = { key: base64Encode(key), dialogId, operationId };
    return {
      ciphertext: base64Encode(new Uint8Array(ciphertext)),
      iv: base64Encode(iv),
      wrappedKey: await sealTogetherPayload(payload, peerPublicKey, peerPqPublicKey),
    };
  } finally {
    // Runs after a failure too. The wrapped key is awaited inside the `try`, so the bytes are
    // wiped only once sealing has ended.
    wipe(key);
  }
}

export async function openConditionalText(item: TogetherItem): Promise<string> {
  const { dialogId, operationId, wrappedKey, ciphertext, iv } = item;
  // Any missing part counts as not released, which callers can tell from a failed decryption by
  // the code.
  if (!wrappedKey || !ciphertext || !iv) {
    throw new TogetherError(
      english('The decryption key has not been released yet.'),
      'NOT_RELEASED',
    );
  }
  // A key in the clear is from the server itself.
  const payload = wrappedKey.encrypted === true ? await openPayloadOf(item, wrappedKey) : null;
  // A wrapped key can open correctly and still belong to another message, so its ids are compared
  // before it is used. A null payload fails here as well.
  const isBound =
    isRecord(payload) && payload.dialogId === dialogId && payload.operationId === operationId;
  if (!isBound || typeof payload.key !== 'string') {
    throw new TogetherError('The key belongs to another message.', 'CONDITIONAL_BINDING_MISMATCH');
  }
  const key = base64Decode(payload.key);
  try {
    // Rejects when the key, IV, additional data or ciphertext do not fit together; the key bytes
    // are wiped even then.
    const text = await crypto.subtle.decrypt(
      cipher(base64Decode(iv), dialogId, operationId),
      await importKey(key, 'decrypt'),
      base64Decode(ciphertext),
    );
    return utf8Decode(new Uint8Array(text));
  } finally {
    wipe(key);
  }
}
