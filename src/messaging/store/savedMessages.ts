import type { ChatMessage } from '@/contract/messages';
import { openedDialogId } from '@/lib/openedDialogId';
import { timeOf } from '@/lib/timeOf';
import {
  deleteCacheEntry,
  readCacheKeys,
  readOwnCache,
  saveCacheEntry,
} from '@/storage/cacheEntries';
import { type DialogMessages, type MessagesByDialog, useMessageStore } from './messageStore';
import { foundSince } from './readHistory';

const MESSAGE_CACHE = 'message-cache';
const MAX_DIALOGS = 40;
const MAX_MESSAGES = 180;

/**
 * Each conversation has an entry of its own: together they hold up to 100 MB, and to write that with every new
 * message would stop the page for seconds. Earlier versions kept them in one entry, under the bare name.
 */
const conversationKey = (dialogId: string) => `${MESSAGE_CACHE}:${dialogId}`;
const allConversationKeys = () => IDBKeyRange.bound(MESSAGE_CACHE, conversationKey('\uffff'));

/** The conversations as they were last saved; what has not changed since is not written again. */
const savedConversations = new Map<string, DialogMessages>();

/** The keys of the saved conversations. The one that is on the screen comes first. */
export async function savedConversationKeys(): Promise<{ keys: string[]; onScreen: string }> {
  const onScreen = conversationKey(String(openedDialogId()));
  const keys = await readCacheKeys(allConversationKeys());
  return { keys: keys.sort((a, b) => +(b === onScreen) - +(a === onScreen)), onScreen };
}

export async function restoreConversations(key: string, userId: number): Promise<void> {
  const saved = await readOwnCache(key, userId);
  const { byDialog: before, restoreCache } = useMessageStore.getState();
  if (saved !== null) restoreCache(saved as MessagesByDialog);
  if (saved === null || key === MESSAGE_CACHE) return deleteCacheEntry(key);
  for (const [dialogId, entry] of Object.entries(useMessageStore.getState().byDialog)) {
    const isAsSaved = dialogId in saved && !(dialogId in before);
    if (isAsSaved) savedConversations.set(dialogId, entry);
  }
}

function newestTime({ items }: DialogMessages): number {
  return timeOf(items.at(-1)?.createdAt);
}

function withoutLocalFields(message: ChatMessage): ChatMessage {
  const { _plaintext, _captionPlain, _localPreviewUrl, _uploadProgress, ...saved } = message;
  // The server's copy of a private message says nothing of its file; that of one on its way still does.
  const isOnItsWay = saved.id <= 0 && saved.e2eeEncrypted;
  return isOnItsWay ? { ...saved, fileName: null, payload: null } : saved;
}

/** The newest messages, and where to go on reading before them. */
export function withoutOlder(entry: DialogMessages, count: number): DialogMessages {
  const kept = entry.items.slice(-count);
  if (kept.length === entry.items.length) return entry;
  // Older pages are asked for by server id, so at least one has to stay.
  if (!kept.some(({ id }) => id > 0)) {
    const newestSent = entry.items.findLast(({ id }) => id > 0);
    if (newestSent !== undefined) kept[0] = newestSent;
  }
  const sentIds = kept.map(({ id }) => id).filter((id) => id > 0);
  if (sentIds.length === 0) return { ...entry, items: kept };
  // Messages that a search has found stand before the cursor, with a gap behind them.
  const firstId = Math.min(...sentIds);
  const nextBeforeId = Math.max(firstId, entry.nextBeforeId ?? 0);
  const found = foundSince(entry.found, firstId);
  return { ...entry, items: kept, hasMore: true, nextBeforeId, found };
}

function trimDialog(entry: DialogMessages): DialogMessages {
  const trimmed = withoutOlder(entry, MAX_MESSAGES);
  return { ...trimmed, items: trimmed.items.map(withoutLocalFields) };
}

/** Those that the device keeps for the next start. */
export function newestConversations(conversations: MessagesByDialog): [string, DialogMessages][] {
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

export function clearSavedMessages(): Promise<void> {
  savedConversations.clear();
  return deleteCacheEntry(allConversationKeys());
}
