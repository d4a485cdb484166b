import { isRecord } from '@/lib/isRecord';
import { readCachedUser } from '@/session/cachedUser';
import { currentSession } from '@/session/session';
import { singleStore } from './singleStore';

/*
 * What an account sees at once at the next start, by key. It can all be read from the server again, so nothing
 * here fails: without its caches the app starts empty.
 */

const ENTRY_VERSION = 2;
const MAX_AGE = 30 * 86_400_000;

interface CacheEntry {
  version: number;
  userId: number;
  savedAt: number;
  value: unknown;
}

const askStore = singleStore('osmire-cache', 'state');

const withStore = <T>(
  mode: IDBTransactionMode,
  ask: (store: IDBObjectStore) => IDBRequest<T>,
): Promise<T | undefined> => askStore(mode, ask).catch(() => undefined);

export function readCacheEntry(key: string): Promise<unknown> {
  return withStore('readonly', (store) => store.get(key));
}

export async function readCacheKeys(range: IDBKeyRange): Promise<string[]> {
  return ((await withStore('readonly', (store) => store.getAllKeys(range))) ?? []).map(String);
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

/** What was saved for the account that this device remembers. */
export async function readOwnCache(
  key: string,
  userId: number,
): Promise<Record<string, unknown> | null> {
  const value = validCacheValue(await readCacheEntry(key), userId);
  // The account may have signed out while a slow database was answering.
  return isRecord(value) && readCachedUser()?.id === userId ? value : null;
}

/** The same for all entries whose keys lie in the range. */
export async function readOwnCaches(
  range: IDBKeyRange,
  userId: number,
): Promise<Record<string, unknown>[]> {
  const entries = (await withStore('readonly', (store) => store.getAll(range))) ?? [];
  const values = entries.map((entry) => validCacheValue(entry, userId)).filter(isRecord);
  return readCachedUser()?.id === userId ? values : [];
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
