import type { ChatMessage } from '@/contract/messages';
import { isTooLargeToDraw } from '@/lib/isTooLargeToDraw';
import { onPageEvent } from '@/lib/pageEvents';
import { isMessageEpochCurrent } from '@/messaging/decrypt/messageKeys';
import {
  deleteEncryptedMediaEntry,
  type MediaCacheReference,
  readEncryptedMediaCache,
  writeEncryptedMediaCache,
} from '@/messaging/store/mediaCache';
import {
  cachedKeys,
  dropAllBlobUrls,
  dropCachedBlobUrl,
  getCachedBlobUrl,
  putCachedBlobUrl,
} from './blobUrls';
import { enqueueMediaLoad } from './loadQueue';
import { MediaLoadError } from './mediaLoadError';
import { createMediaUrl, mimeForMessageFile, retypeMediaBlob } from './mediaTypes';
import { openMediaFile } from './openMediaFile';

/** Whoever comes back so soon, in milliseconds, finds the load still going. */
const LINGER = 250;

interface RunningLoad {
  url: Promise<string>;
  controller: AbortController;
  allowNetwork: boolean;
  consumers: number;
  cancel?: ReturnType<typeof setTimeout>;
}

const running = new Map<string, RunningLoad>();
/** Copies on their way to the encrypted cache, by load key. */
const writing = new Map<string, Promise<void>>();
/** Addresses of pictures that would take all the memory of a phone. They can be saved. */
const undrawable = new Set<string>();
const purgeListeners = new Set<() => void>();
let generation = 0;

export const isUndrawable = (url: string) => undrawable.has(url);

/** Names one message's file for one account. */
export function mediaLoadKey(message: ChatMessage, userId: number): string {
  return [userId, message.dialogId, message.id, message.fileUrl ?? ''].join(':');
}

function cacheReference(message: ChatMessage, userId: number): MediaCacheReference {
  const { dialogId, id: messageId, fileUrl } = message;
  return { userId, dialogId, messageId, source: fileUrl ?? '' };
}

/** Nothing that was decrypted under other keys, or for another account, stays. */
export function purgeMediaLoader(): void {
  generation += 1;
  dropAllBlobUrls();
  undrawable.clear();
  for (const { controller, cancel } of running.values()) {
    clearTimeout(cancel);
    controller.abort();
  }
  running.clear();
  for (const listener of [...purgeListeners]) listener();
}
onPageEvent('osmire:e2ee-epoch-changed', purgeMediaLoader);

/** Rises when all addresses have been taken away, also those of files that are on the screen. */
export const mediaGeneration = () => generation;

export function onMediaPurged(listener: () => void): () => void {
  purgeListeners.add(listener);
  return () => purgeListeners.delete(listener);
}

async function persistMedia(
  message: ChatMessage,
  userId: number,
  file: Blob,
  isCurrent: () => boolean,
): Promise<void> {
  if (!isCurrent()) return;
  const reference = cacheReference(message, userId);
  await writeEncryptedMediaCache(reference, file);
  if (!isCurrent()) await deleteEncryptedMediaEntry(reference);
}

function startLoad(
  key: string,
  message: ChatMessage,
  userId: number,
  allowNetwork: boolean,
  knownType: string | null,
): RunningLoad {
  const controller = new AbortController();
  const { signal } = controller;
  const startedIn = generation;
  const isCurrent = () => generation === startedIn && isMessageEpochCurrent(message, userId);
  const requireCurrent = () => {
    signal.throwIfAborted();
    if (!isCurrent()) throw new MediaLoadError('The keys have changed', 'locked');
  };

  const publish = async (file: Blob) => {
    const isTooLarge = await isTooLargeToDraw(file, message.type === 'image' || undefined);
    const url = await createMediaUrl(file, message.type);
    if (signal.aborted || !isCurrent()) {
      URL.revokeObjectURL(url);
      throw new DOMException('Aborted', 'AbortError');
    }
    if (isTooLarge) undrawable.add(url);
    if (message.id >= 0) putCachedBlobUrl(key, url, file.size, file);
    return url;
  };

  const load = async () => {
    const type = mimeForMessageFile(message, knownType);
    const stored = await readEncryptedMediaCache(cacheReference(message, userId), type);
    requireCurrent();
    if (stored !== null) return publish(await retypeMediaBlob(stored, message.type, type));
    if (!allowNetwork) throw new MediaLoadError('Not loaded yet', 'deferred');
    const file = await openMediaFile(message, userId, knownType, signal);
    const url = await publish(file);
    const written = persistMedia(message, userId, file, isCurrent);
    writing.set(key, written);
    void written.finally(() => writing.delete(key));
    return url;
  };

  const started: RunningLoad = {
    url: enqueueMediaLoad(load, signal),
    controller,
    allowNetwork,
    consumers: 0,
  };
  const end = () => {
    clearTimeout(started.cancel);
    if (running.get(key) === started) running.delete(key);
  };
  started.url.then(end, end);
  running.set(key, started);
  return started;
}

/** Waits for a load that others may wait for, too. The last one to leave ends it. */
function join(load: RunningLoad, signal: AbortSignal | undefined): Promise<string> {
  clearTimeout(load.cancel);
  load.consumers += 1;
  return new Promise<string>((resolve, reject) => {
    const leave = () => {
      signal?.removeEventListener('abort', abort);
      load.consumers -= 1;
      if (load.consumers === 0) load.cancel = setTimeout(() => load.controller.abort(), LINGER);
    };
    const abort = () => {
      leave();
      reject(signal?.reason);
    };
    signal?.addEventListener('abort', abort);
    load.url.then(
      (url) => {
        if (signal?.aborted) return;
        leave();
        resolve(url);
      },
      (error) => {
        if (signal?.aborted) return;
        leave();
        reject(error);
      },
    );
  });
}

/**
 * Gives an address for the file of a message: from memory, from the encrypted cache, or from the server. One load serves
 * everybody who asks meanwhile. Rejects with a `MediaLoadError`, or with an abort.
 */
export async function loadMessageMedia(
  message: ChatMessage,
  userId: number,
  allowNetwork: boolean,
  knownType: string | null = null,
  signal?: AbortSignal,
): Promise<string> {
  signal?.throwIfAborted();
  if (!isMessageEpochCurrent(message, userId)) {
    throw new MediaLoadError('The message is for other keys', 'locked');
  }
  const key = mediaLoadKey(message, userId);
  const known = message.id >= 0 ? getCachedBlobUrl(key) : undefined;
  if (known !== undefined) return known;
  const other = running.get(key);
  const load =
    other === undefined || other.controller.signal.aborted
      ? startLoad(key, message, userId, allowNetwork, knownType)
      : other;
  try {
    return await join(load, signal);
  } catch (error) {
    const isDeferred = error instanceof MediaLoadError && error.code === 'deferred';
    if (!isDeferred || !allowNetwork || load.allowNetwork) throw error;
    return loadMessageMedia(message, userId, true, knownType, signal);
  }
}

/** Lets go of the files of deleted messages; their copies on the device go with the messages. */
export function dropMediaOf(userId: number, messageIds: readonly number[]): void {
  const isGone = new Set(messageIds.map(String));
  for (const key of cachedKeys()) {
    const [account, , messageId = ''] = key.split(':');
    if (account === String(userId) && isGone.has(messageId)) dropCachedBlobUrl(key);
  }
}

/** The next load fetches the file anew. */
export async function forgetMessageMedia(message: ChatMessage, userId: number): Promise<void> {
  const key = mediaLoadKey(message, userId);
  dropCachedBlobUrl(key);
  await writing.get(key);
  await deleteEncryptedMediaEntry(cacheReference(message, userId));
}
