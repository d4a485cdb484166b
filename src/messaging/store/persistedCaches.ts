import { hydrate } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { isSavedQuery, queriesToSave } from '@/api/savedQueries';
import { restoreEpoch } from '@/crypto/identity/epoch';
import { sendPageEvent } from '@/lib/pageEvents';
import { settledWithin } from '@/lib/settledWithin';
import { readCachedUser } from '@/session/cachedUser';
import { deleteCacheEntry, readOwnCache, saveCacheEntry } from '@/storage/cacheEntries';
import { deleteCacheFamilies } from '@/storage/deleteCacheFamilies';
import { useMessageStore } from './messageStore';
import { clearSavedDialogs, restoreDialogs, saveDialogs } from './savedDialogs';
import {
  clearSavedMessages,
  restoreConversations,
  savedConversationKeys,
  saveMessageCache,
} from './savedMessages';

const QUERY_CACHE = 'query-cache';
/** A store that another page blocks must not hold up what waits for it. */
const RESTORE_PATIENCE = 10_000;
const QUERY_SAVE_DELAY = 450;
const MESSAGE_SAVE_DELAY = 500;
/** Where something changes all the time, there is no quiet moment to wait for. */
const LONGEST_SAVE_DELAY = 5000;

let restoration: Promise<unknown> = Promise.resolve();

export function restorePersistedCaches(onFirstScreen?: () => void): Promise<void> {
  const running = restoreCaches(onFirstScreen);
  restoration = running.catch(() => undefined);
  return running;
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
  const dialogs = Promise.all([restoreDialogs(userId), restoreEpoch(userId)]);
  const queries = await readOwnCache(QUERY_CACHE, userId);
  if (queries !== null) hydrate(queryClient, queries);
  await dialogs;
  const { keys, onScreen } = await savedConversationKeys();
  // One at a time: they weigh enough to stop the page together.
  for (const key of keys) {
    if (key !== onScreen) onFirstScreen?.();
    if (readCachedUser()?.id !== userId) return;
    await restoreConversations(key, userId);
  }
}

/** Saves when nothing has changed for `delay`. */
function savedAfter(delay: number, save: () => Promise<void>) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let latest: number | undefined;
  let isWaiting = false;
  const cancel = () => {
    clearTimeout(timer);
    latest = undefined;
  };
  const saveNow = () => {
    cancel();
    if (isWaiting) return;
    isWaiting = true;
    // What has not been read yet would be missing in what is written, and gone for good.
    void restoration.then(() => {
      isWaiting = false;
      return save();
    });
  };
  const schedule = () => {
    const now = Date.now();
    latest ??= now + LONGEST_SAVE_DELAY;
    clearTimeout(timer);
    timer = setTimeout(saveNow, Math.min(delay, latest - now));
  };
  return { schedule, saveNow, cancel };
}

/** Saves both caches shortly after they change, until the returned function is called. */
export function startCachePersistence(): () => void {
  const queries = savedAfter(QUERY_SAVE_DELAY, () => saveCacheEntry(QUERY_CACHE, queriesToSave));
  const messages = savedAfter(MESSAGE_SAVE_DELAY, saveMessageCache);
  const dialogs = savedAfter(QUERY_SAVE_DELAY, saveDialogs);
  const stopQueries = queryClient.getQueryCache().subscribe(({ type, query }) => {
    if (type !== 'updated' && type !== 'removed') return;
    if (query.queryKey[0] === queryKeys.dialogs[0]) dialogs.schedule();
    else if (isSavedQuery(query)) queries.schedule();
  });
  const stopMessages = useMessageStore.subscribe(messages.schedule);
  const saveNow = () => {
    queries.saveNow();
    dialogs.saveNow();
    messages.saveNow();
  };
  window.addEventListener('pagehide', saveNow);
  return () => {
    stopQueries();
    stopMessages();
    window.removeEventListener('pagehide', saveNow);
    queries.cancel();
    dialogs.cancel();
    messages.cancel();
  };
}

/** Removes what was saved of the account, in memory and on the device. */
export async function clearPersistedCaches(): Promise<void> {
  queryClient.clear();
  useMessageStore.getState().clearAll();
  sendPageEvent('osmire:e2ee-epoch-changed');
  await Promise.all([
    deleteCacheEntry(QUERY_CACHE),
    clearSavedMessages(),
    clearSavedDialogs(),
    deleteCacheFamilies(/^osmire-(media|shell)-/),
  ]);
}
