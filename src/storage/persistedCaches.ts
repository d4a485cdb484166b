import { dehydrate, hydrate, type Query } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';
import type { ChatMessage } from '@/contract/messages';
import { isRecord } from '@/lib/ids';
import { settledWithin } from '@/lib/settledWithin';
import { timeOf } from '@/lib/timeOf';
import {
  type DialogMessages,
  type MessagesByDialog,
  useMessageStore,
} from '@/messaging/store/messageStore';
import { readCachedUser } from '@/session/cachedUser';
import { currentSession } from '@/session/session';

const DATABASE = 'osmire-cache';
const STORE = 'state';
const QUERY_CACHE = 'query-cache';
const MESSAGE_CACHE = 'message-cache';
const EPOCH = 'e2ee-epoch';
const ENTRY_VERSION = 2;
const MAX_AGE = 30 * 86_400_000;
/** A store that another page blocks must not hold up what waits for it. */
const RESTORE_PATIENCE = 10_000;
const QUERY_SAVE_DELAY = 450;
const MESSAGE_SAVE_DELAY = 500;
const MAX_DIALOGS = 40;
const MAX_MESSAGES = 180;

const savedQueries: ReadonlySet<unknown> = new Set([
  'dialogs',
  'dialog',
  'contacts',
  'folders',
  'profile',
  'preferences',
  'account-info',
  'wallpaper',
  'notifications',
]);

interface CacheEntry {
  version: number;
  userId: number;
  savedAt: number;
  value: unknown;
}

let opened: Promise<IDBDatabase> | null = null;

function openDatabase(): Promise<IDBDatabase> {
  opened ??= new Promise((resolve, reject) => {
    const request = indexedDB.open(DATABASE, 1);
    request.onupgradeneeded = () => {
      if (!request.result.objectStoreNames.contains(STORE)) request.result.createObjectStore(STORE);
    };
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(new Error('IndexedDB unavailable'));
  });
  return opened;
}

async function beginTransaction(mode: IDBTransactionMode): Promise<IDBTransaction> {
  const tried = openDatabase();
  try {
    return (await tried).transaction(STORE, mode);
  } catch {
    // Browsers close databases behind the page's back. Signing out must reach what is in there all the same.
    if (opened === tried) opened = null;
    return (await openDatabase()).transaction(STORE, mode);
  }
}

async function withStore<T>(
  mode: IDBTransactionMode,
  ask: (store: IDBObjectStore) => IDBRequest<T>,
): Promise<T | undefined> {
  try {
    const transaction = await beginTransaction(mode);
    const request = ask(transaction.objectStore(STORE));
    return await new Promise((resolve, reject) => {
      transaction.oncomplete = () => resolve(request.result);
      transaction.onerror = () => reject(transaction.error);
      transaction.onabort = () => reject(transaction.error);
    });
  } catch {
    // Without its caches the app starts empty and reads everything from the server.
    return undefined;
  }
}

export function readCacheEntry(key: string): Promise<unknown> {
  return withStore('readonly', (store) => store.get(key));
}

export async function writeCacheEntry(key: string, value: unknown): Promise<void> {
  await withStore('readwrite', (store) => store.put(value, key));
}

export async function deleteCacheEntry(key: string | IDBKeyRange): Promise<void> {
  await withStore('readwrite', (store) => store.delete(key));
}

/** What an entry holds for this account, unless it is too old. */
export function validCacheValue(entry: unknown, userId: number): unknown {
  const valid =
    isRecord(entry) &&
    entry.version === ENTRY_VERSION &&
    entry.userId === userId &&
    Number.isFinite(entry.savedAt) &&
    Date.now() - Number(entry.savedAt) <= MAX_AGE;
  return valid ? entry.value : undefined;
}

/**
 * Each conversation has an entry of its own: together they hold up to 100 MB, and to write that with every new
 * message would stop the page for seconds. Earlier versions kept them in one entry, under the bare name.
 */
const conversationKey = (dialogId: string) => `${MESSAGE_CACHE}:${dialogId}`;
const allConversationKeys = () => IDBKeyRange.bound(MESSAGE_CACHE, conversationKey('\uffff'));

/** The conversations as they were last saved; what has not changed since is not written again. */
const savedConversations = new Map<string, DialogMessages>();

async function readOwnEntry(key: string, userId: number): Promise<Record<string, unknown> | null> {
  const value = validCacheValue(await readCacheEntry(key), userId);
  // The account may have signed out while a slow database was answering.
  return isRecord(value) && readCachedUser()?.id === userId ? value : null;
}

async function restoreConversations(key: string, userId: number): Promise<void> {
  const saved = await readOwnEntry(key, userId);
  const { byDialog: before, restoreCache } = useMessageStore.getState();
  if (saved !== null) restoreCache(saved as MessagesByDialog);
  if (saved === null || key === MESSAGE_CACHE) return deleteCacheEntry(key);
  for (const [dialogId, entry] of Object.entries(useMessageStore.getState().byDialog)) {
    const isAsSaved = dialogId in saved && !(dialogId in before);
    if (isAsSaved) savedConversations.set(dialogId, entry);
  }
}

let restoration = Promise.resolve();

export function restorePersistedCaches(onFirstScreen?: () => void): Promise<void> {
  restoration = restoreCaches(onFirstScreen);
  return restoration;
}

/** Resolves once the caches hold what the first screen shows; the other conversations follow behind it. */
export function restoreFirstScreen(): Promise<void> {
  return new Promise((resolve) => restorePersistedCaches(resolve).finally(resolve));
}

/** Full caches take a slow device seconds, in which the app is in use already. */
export function cachesRestored(): Promise<void> {
  return settledWithin(RESTORE_PATIENCE, restoration);
}

async function restoreCaches(onFirstScreen?: () => void): Promise<void> {
  const userId = readCachedUser()?.id;
  if (userId === undefined) return;
  const queries = await readOwnEntry(QUERY_CACHE, userId);
  if (queries !== null) hydrate(queryClient, queries);
  const keys = await withStore('readonly', (store) => store.getAllKeys(allConversationKeys()));
  const onScreen = conversationKey(/^\/chat\/(\d+)/.exec(location.pathname)?.[1] ?? '');
  const inOrder = (keys ?? []).map(String).sort((a, b) => +(b === onScreen) - +(a === onScreen));
  // One at a time: they weigh enough to stop the page together.
  for (const key of inOrder) {
    if (key !== onScreen) onFirstScreen?.();
    if (readCachedUser()?.id !== userId) return;
    await restoreConversations(key, userId);
  }
}

function newestTime({ items }: DialogMessages): number {
  return timeOf(items.at(-1)?.createdAt);
}

function withoutLocalFields(message: ChatMessage): ChatMessage {
  const { _plaintext, _captionPlain, _localPreviewUrl, _uploadProgress, ...saved } = message;
  // The server's copy of a private message names no file; that of one on its way still does.
  return saved.id <= 0 && saved.e2eeEncrypted ? { ...saved, fileName: null } : saved;
}

function trimDialog(entry: DialogMessages): DialogMessages {
  const kept = entry.items.slice(-MAX_MESSAGES);
  let { hasMore, nextBeforeId } = entry;
  if (kept.length < entry.items.length) {
    // Older pages are asked for by server id, so at least one has to stay.
    if (!kept.some(({ id }) => id > 0)) {
      const newestSent = entry.items.findLast(({ id }) => id > 0);
      if (newestSent !== undefined) kept[0] = newestSent;
    }
    const sentIds = kept.map(({ id }) => id).filter((id) => id > 0);
    if (sentIds.length > 0) {
      // Messages that a search has found stand before the cursor, with a gap behind them.
      nextBeforeId = Math.max(Math.min(...sentIds), nextBeforeId ?? 0);
      hasMore = true;
    }
  }
  return { ...entry, hasMore, nextBeforeId, items: kept.map(withoutLocalFields) };
}

function newestConversations(conversations: MessagesByDialog): [string, DialogMessages][] {
  return Object.entries(conversations)
    .filter(([, entry]) => entry.loaded && entry.items.length > 0)
    .sort(([, a], [, b]) => newestTime(b) - newestTime(a))
    .slice(0, MAX_DIALOGS);
}

export function trimMessageCacheForPersist(conversations: MessagesByDialog): MessagesByDialog {
  return Object.fromEntries(
    newestConversations(conversations).map(([dialogId, entry]) => [dialogId, trimDialog(entry)]),
  );
}

export async function saveCacheEntry(key: string, value: () => unknown): Promise<void> {
  const userId = currentSession()?.userId;
  // After a switch in another tab, what this one holds still belongs to the account before.
  if (userId === undefined || readCachedUser()?.id !== userId) return;
  const entry: CacheEntry = {
    version: ENTRY_VERSION,
    userId,
    savedAt: Date.now(),
    value: value(),
  };
  await writeCacheEntry(key, entry);
}

function saveQueryCache(): Promise<void> {
  return saveCacheEntry(QUERY_CACHE, () =>
    dehydrate(queryClient, {
      shouldDehydrateQuery: ({ state, queryKey }: Query) =>
        state.status === 'success' && savedQueries.has(queryKey[0]),
    }),
  );
}

export async function saveMessageCache(): Promise<void> {
  const kept = new Map(newestConversations(useMessageStore.getState().byDialog));
  const writes: Promise<void>[] = [];
  for (const dialogId of savedConversations.keys()) {
    if (kept.has(dialogId)) continue;
    savedConversations.delete(dialogId);
    writes.push(deleteCacheEntry(conversationKey(dialogId)));
  }
  for (const [dialogId, entry] of kept) {
    if (savedConversations.get(dialogId) === entry) continue;
    savedConversations.set(dialogId, entry);
    const value = () => trimMessageCacheForPersist({ [dialogId]: entry });
    writes.push(saveCacheEntry(conversationKey(dialogId), value));
  }
  await Promise.all(writes);
}

function debounced(save: () => Promise<void>, delay: number) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return {
    schedule: () => {
      clearTimeout(timer);
      timer = setTimeout(save, delay);
    },
    cancel: () => clearTimeout(timer),
  };
}

/** Saves both caches shortly after they change, until the returned function is called. */
export function startCachePersistence(): () => void {
  const queries = debounced(saveQueryCache, QUERY_SAVE_DELAY);
  const messages = debounced(saveMessageCache, MESSAGE_SAVE_DELAY);
  const stopQueries = queryClient.getQueryCache().subscribe(queries.schedule);
  const stopMessages = useMessageStore.subscribe(messages.schedule);
  const cancel = () => {
    queries.cancel();
    messages.cancel();
  };
  const saveNow = () => {
    cancel();
    void saveQueryCache();
    void saveMessageCache();
  };
  window.addEventListener('pagehide', saveNow);
  return () => {
    stopQueries();
    stopMessages();
    window.removeEventListener('pagehide', saveNow);
    cancel();
  };
}

export async function deleteCacheFamilies(family: RegExp): Promise<void> {
  try {
    const names = await caches.keys();
    const ours = names.filter((name) => family.test(name));
    await Promise.all(ours.map((name) => caches.delete(name)));
  } catch {
    // Cache Storage is missing outside secure contexts.
  }
}

/** Removes what was saved of the account, in memory and on the device. */
export async function clearPersistedCaches(): Promise<void> {
  queryClient.clear();
  useMessageStore.getState().clearAll();
  savedConversations.clear();
  // Every cache of decrypted data listens to this.
  window.dispatchEvent(new Event('osmire:e2ee-epoch-changed'));
  await Promise.all([
    ...[QUERY_CACHE, allConversationKeys(), EPOCH].map(deleteCacheEntry),
    deleteCacheFamilies(/^osmire-(media|shell)-/),
  ]);
}
