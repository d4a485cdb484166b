import { type Bytes, concatBytes } from '@/lib/bytes';
import { deleteCacheFamilies } from '@/storage/deleteCacheFamilies';
import { openLocal, sealLocal, type VaultSealedRecord } from '@/storage/localVault';

export interface MediaCacheReference {
  userId: number;
  dialogId: number;
  messageId: number;
  /** The message's `fileUrl`, or an empty text. */
  source: string;
}

const CACHE_NAME = 'osmire-media-v4-encrypted';
const PURPOSE = 'private-media';
const ENTRY_VERSION = 1;
const IV_END = 13;
const MIN_ENTRY_BYTES = 29;
const MAX_MEDIA_BYTES = 33_554_432;
const MAX_ENTRIES = 180;

function dialogAddress(userId: number, dialogId: number): string {
  return `${location.origin}/__osmire_encrypted_media_cache__/u${userId}/d${dialogId}/`;
}

/** Null where there is no Cache Storage, and for messages that the server does not know yet. */
export function mediaCacheKey(reference: MediaCacheReference): Request | null {
  const { userId, dialogId, messageId, source } = reference;
  if (typeof caches === 'undefined' || messageId < 0) return null;
  // The cut may halve a surrogate pair, which cannot be escaped.
  const tail = source.slice(-96).replace(/\p{Cs}/gu, '\uFFFD');
  return new Request(
    `${dialogAddress(userId, dialogId)}m${messageId}?source=${encodeURIComponent(tail)}`,
  );
}

function mediaCacheContext({ dialogId, messageId, source }: MediaCacheReference): string {
  return `dialog:${dialogId}\0message:${messageId}\0source:${source.length}:${source}`;
}

function packMediaCacheEntry({ iv, ciphertext }: VaultSealedRecord): Bytes {
  return concatBytes(Uint8Array.of(ENTRY_VERSION), iv, ciphertext);
}

function unpackMediaCacheEntry(bytes: Bytes): VaultSealedRecord {
  if (bytes.length < MIN_ENTRY_BYTES || bytes[0] !== ENTRY_VERSION) {
    throw new Error('Invalid encrypted media cache entry');
  }
  return { version: 1, iv: bytes.slice(1, IV_END), ciphertext: bytes.slice(IV_END) };
}

export async function deleteEncryptedMediaEntry(reference: MediaCacheReference): Promise<void> {
  const key = mediaCacheKey(reference);
  if (key === null) return;
  try {
    await (await caches.open(CACHE_NAME)).delete(key);
  } catch {
    // What cannot be deleted cannot be read either.
  }
}

/** The decrypted file, or null when it has to be downloaded. */
export async function readEncryptedMediaCache(
  reference: MediaCacheReference,
  mimeType?: string | null,
): Promise<Blob | null> {
  const key = mediaCacheKey(reference);
  if (key === null) return null;
  try {
    const stored = await (await caches.open(CACHE_NAME)).match(key);
    if (stored === undefined) return null;
    const sealed = unpackMediaCacheEntry(new Uint8Array(await stored.arrayBuffer()));
    const context = mediaCacheContext(reference);
    const bytes = await openLocal(reference.userId, PURPOSE, context, sealed);
    return new Blob([bytes], { type: mimeType || 'application/octet-stream' });
  } catch {
    await deleteEncryptedMediaEntry(reference);
    return null;
  }
}

export async function writeEncryptedMediaCache(
  reference: MediaCacheReference,
  media: Blob,
): Promise<void> {
  const key = mediaCacheKey(reference);
  if (key === null || media.size > MAX_MEDIA_BYTES) return;
  try {
    const bytes = new Uint8Array(await media.arrayBuffer());
    const sealed = await sealLocal(reference.userId, PURPOSE, mediaCacheContext(reference), bytes);
    const headers = {
      'Content-Type': 'application/octet-stream',
      'X-Osmire-Local-Cache': 'encrypted-v1',
    };
    const cache = await caches.open(CACHE_NAME);
    await cache.put(key, new Response(packMediaCacheEntry(sealed), { headers }));
    const oldest = (await cache.keys()).slice(0, -MAX_ENTRIES);
    await Promise.all(oldest.map((request) => cache.delete(request)));
  } catch {
    // Storage is full or blocked: the file is downloaded again next time.
  }
}

async function deleteEntries(isGone: (url: string) => boolean): Promise<void> {
  try {
    const cache = await caches.open(CACHE_NAME);
    const entries = (await cache.keys()).filter(({ url }) => isGone(url));
    await Promise.all(entries.map((request) => cache.delete(request)));
  } catch {
    // Nothing is cached where there is no Cache Storage.
  }
}

const messageIdIn = (url: string) => Number(/\/m(\d+)\?/.exec(url)?.[1]);

/** Deletes the files of a conversation; with `until`, those up to this message. */
export function purgeDialogMediaCache(
  userId: number,
  dialogId: number,
  until = Number.POSITIVE_INFINITY,
): Promise<void> {
  const address = dialogAddress(userId, dialogId);
  return deleteEntries((url) => url.startsWith(address) && messageIdIn(url) <= until);
}

export function deleteCachedMedia(userId: number, messageIds: readonly number[]): Promise<void> {
  const account = new RegExp(`/u${userId}/d\\d+/m`);
  return deleteEntries((url) => account.test(url) && messageIds.includes(messageIdIn(url)));
}

/** Deletes the caches of earlier versions. */
export const purgeStaleMediaCaches = () =>
  deleteCacheFamilies(new RegExp(`^(?!${CACHE_NAME}$)osmire-media-`));
