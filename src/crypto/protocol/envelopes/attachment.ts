/*
 * Encrypts a file under a key of its own and packs that key, the IV, an optional caption and an
 * optional description into a JSON payload that travels apart from the ciphertext. The receiver
 * parses the payload first, which checks its shape and lengths, and hands the result to decryption
 * and to the caption and metadata readers. A descriptor makes the payload version 2, and the
 * version decides both the additional data of the cipher and whether the decrypted length is
 * compared. The same descriptor check runs when sealing, parsing and reading the metadata.
 */
import { text } from '@/i18n/text';
import { type Bytes, base64Decode, base64Encode, randomBytes, utf8Encode, wipe } from '@/lib/bytes';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';

export class MediaPayloadError extends Error {
  override readonly name = 'MediaPayloadError';
}

export interface MediaDescriptor {
  mime: string;
  name: string;
  /**
   * Length of the unencrypted file in bytes; decryption refuses a version 2 file of any other
   * length.
   */
  size: number;
  /** What the media screens need to draw it before it is there; not checked here. */
  media?: Record<string, unknown>;
  replyToMessageId?: number;
}

interface AttachmentKey {
  /** The AES-256 key, in Base64. */
  k: string;
  /**
   * Base64 of exactly 12 bytes, which the parser checks.
   */
  iv: string;
  cap?: string;
}

/** The body of the encrypted message that an attachment belongs to. */
type AttachmentKeyPayload =
  ({ v: 1 } & AttachmentKey) | ({ v: 2 } & AttachmentKey & { meta: MediaDescriptor });

/**
 * 200 MiB, that is 200 × 1,048,576. It limits both the bytes to encrypt and the size a descriptor
 * may state.
 */
export const maxAttachmentBytes = 209_715_200;
const MAX_CAPTION = 5000;
const MAX_MIME = 127;
const MAX_NAME = 255;
/**
 * One type and one subtype without parameters: "image/png" passes, "text/plain; charset=utf-8"
 * fails at the semicolon.
 */
const MIME_TYPE = /^[A-Za-z0-9\-!#$&^_.+]+\/[A-Za-z0-9\-!#$&^_.+]+$/;

/**
 * Part of the format: with a single byte changed, version 2 attachments sealed before would fail
 * authentication.
 */
const CONTENT_BINDING = utf8Encode('Osmire attachment content\0v2');

/** AES-256-GCM (NIST SP 800-38D). */
function attachmentCipher(version: 1 | 2, iv: Bytes): AesGcmParams {
  const cipher = { name: 'AES-GCM', iv, tagLength: 128 };
  // As only version 2 has additional data, a payload whose version was altered fails the tag
  // check.
  return version === 2 ? { ...cipher, additionalData: CONTENT_BINDING } : cipher;
}

function hasControlCharacter(name: string): boolean {
  for (let i = 0; i < name.length; i += 1) {
    const code = name.charCodeAt(i);
    // Codes 0 to 31 and 127, so line breaks and DEL are found.
    if (code < 32 || code === 127) return true;
  }
  return false;
}

/** A checked copy that holds the known fields only. */
function normalizeDescriptor(value: unknown): MediaDescriptor {
  if (!isRecord(value)) throw new MediaPayloadError(text('Attachment metadata is malformed'));
  const { mime, name, size, media, replyToMessageId } = value;
  if (typeof mime !== 'string' || mime.length > MAX_MIME || !MIME_TYPE.test(mime)) {
    throw new MediaPayloadError(text('Attachment MIME type is malformed'));
  }
  if (
    typeof name !== 'string' ||
    name === '' ||
    name.length > MAX_NAME ||
    hasControlCharacter(name)
  ) {
    throw new MediaPayloadError(text('Attachment name is malformed'));
  }
  if (
    typeof size !== 'number' ||
    !Number.isSafeInteger(size) ||
    size < 0 ||
    size > maxAttachmentBytes
  ) {
    throw new MediaPayloadError(text('Attachment size is malformed'));
  }
  const descriptor: MediaDescriptor = { mime, name, size };
  if (media !== undefined) {
    if (!isRecord(media)) {
      throw new MediaPayloadError(text('Attachment render metadata is malformed'));
    }
    // A deep copy, so later changes to the caller's object do not reach the descriptor. A value
    // that cannot be cloned, such as a function, throws a DataCloneError instead of a
    // MediaPayloadError.
    descriptor.media = structuredClone(media);
  }
  // Null counts as absent and leaves the field off the copy.
  if (replyToMessageId !== undefined && replyToMessageId !== null) {
    if (!isPositiveId(replyToMessageId)) {
      throw new MediaPayloadError(text('Attachment reply identifier is malformed'));
    }
    descriptor.replyToMessageId = replyToMessageId;
  }
  return descriptor;
}

/** With a descriptor the file is bound to it: type, name and exact size. */
export async function encryptAttachment(
  bytes: Bytes,
  caption?: string | null,
  descriptor?: MediaDescriptor | null,
): Promise<{ ciphertext: Bytes; payload: string }> {
  if (bytes.length > maxAttachmentBytes) {
    throw new MediaPayloadError(text('Attachment is too large'));
  }
  // Checked before a key exists, so a malformed descriptor throws with nothing to wipe.
  const meta = descriptor ? normalizeDescriptor(descriptor) : null;
  // A new key for each file means that no key meets a second IV or a second plaintext.
  const rawKey = randomBytes(32);
  const iv = randomBytes(12);
  try {
    const key = await crypto.subtle.importKey('raw', rawKey, 'AES-GCM', false, ['encrypt']);
    const cipher = attachmentCipher(meta ? 2 : 1, iv);
    const ciphertext = new Uint8Array(await crypto.subtle.encrypt(cipher, key, bytes));
    const secrets: AttachmentKey = {
      k: base64Encode(rawKey),
      iv: base64Encode(iv),
      ...(caption ? { cap: caption } : {}),
    };
    const payload: AttachmentKeyPayload = meta ? { v: 2, ...secrets, meta } : { v: 1, ...secrets };
    return { ciphertext, payload: JSON.stringify(payload) };
  } finally {
    // Runs on success and on failure. The payload has its own Base64 copy by then, which the
    // receiver needs.
    wipe(rawKey);
  }
}

function decodeKeyPart(part: string): Bytes {
  try {
    return base64Decode(part);
  } catch {
    throw new MediaPayloadError('Attachment key payload is not valid base64');
  }
}

export function parseAttachmentKeyPayload(payload: string): AttachmentKeyPayload {
  const malformed = () => new MediaPayloadError('Attachment key payload is malformed');
  let value: unknown;
  try {
    value = JSON.parse(payload);
  } catch {
    throw malformed();
  }
  // The version must be the number 1 or 2; the string "2" is refused.
  if (!isRecord(value) || (value.v !== 1 && value.v !== 2)) throw malformed();
  const { v, k, iv, cap } = value;
  if (typeof k !== 'string' || typeof iv !== 'string') throw malformed();
  const rawKey = decodeKeyPart(k);
  // Only the length is wanted here. The key stays in its Base64 form, and decryptAttachment
  // decodes it again.
  const keyLength = rawKey.length;
  wipe(rawKey);
  const ivLength = decodeKeyPart(iv).length;
  if (keyLength !== 32) throw new MediaPayloadError('Attachment key has the wrong length');
  if (ivLength !== 12) throw new MediaPayloadError('Attachment IV has the wrong length');
  const secrets: AttachmentKey = { k, iv };
  if (cap !== undefined && cap !== null) {
    if (typeof cap !== 'string' || cap.length > MAX_CAPTION) {
      throw new MediaPayloadError('Attachment caption is malformed');
    }
    secrets.cap = cap;
  }
  // Builds a new object, so unknown fields are dropped, and in version 1 "meta" as well.
  return v === 2 ? { v, ...secrets, meta: normalizeDescriptor(value.meta) } : { v: 1, ...secrets };
}

export async function decryptAttachment(
  ciphertext: Bytes,
  payload: AttachmentKeyPayload,
): Promise<Bytes> {
  const rawKey = base64Decode(payload.k);
  let bytes: Bytes;
  try {
    const key = await crypto.subtle.importKey('raw', rawKey, 'AES-GCM', false, ['decrypt']);
    const cipher = attachmentCipher(payload.v, base64Decode(payload.iv));
    // AES-GCM checks the tag before it gives out any plaintext, so a changed ciphertext, key, IV
    // or version ends in the catch below.
    bytes = new Uint8Array(await crypto.subtle.decrypt(cipher, key, ciphertext));
  } catch {
    throw new MediaPayloadError('Attachment failed authentication');
  } finally {
    wipe(rawKey);
  }
  // Version 1 states no size to compare. In version 2, a 20-byte file with a stated size of 3 is
  // refused.
  if (payload.v === 2 && bytes.length !== payload.meta.size) {
    throw new MediaPayloadError('Attachment length does not match authenticated metadata');
  }
  return bytes;
}

export function attachmentCaption(payload: AttachmentKeyPayload): string {
  return payload.cap ?? '';
}

/** They turn the text after them around: a program could pass for "photoexe.jpg". */
const directionOverrides = /[\u202A-\u202E\u2066-\u2069]/g;

export function withoutDirectionOverrides(name: string): string {
  return name.replace(directionOverrides, '') || 'file';
}

/**
 * Null means the payload is version 1 and describes nothing. Otherwise the caller gets a fresh
 * copy, and the payload keeps the name as it was sent.
 */
export function attachmentMetadata(payload: AttachmentKeyPayload): MediaDescriptor | null {
  if (payload.v === 1) return null;
  const descriptor = normalizeDescriptor(payload.meta);
  return { ...descriptor, name: withoutDirectionOverrides(descriptor.name) };
}
