import type { ChatMessage, MessagePage } from '@/contract/messages';
import { getMessages, type MessageQuery } from '@/messaging/api/messages';
import { readFirst, whenLineIsFree } from '@/messaging/api/readFirst';
import { knownText } from '@/messaging/decrypt/messageText';
import { hydrateDialogPlaintext } from '@/messaging/decrypt/plaintextCache';
import { acknowledgeOutboxItem, pendingOutboxMessages } from '@/messaging/outbox/outbox';
import { forgetTexts } from '@/messaging/store/forgetMessages';
import { isLeftBehind } from '@/messaging/store/localMessage';
import { isSameMessage, operationKeyOf } from '@/messaging/store/messageIdentity';
import { type DialogMessages, dialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { readSyncCursor } from '@/messaging/store/syncCursor';
import { takeUpFiles } from '@/messaging/uploads/takeUpFiles';
import { uploadRetryRequests } from '@/messaging/uploads/uploadRegistry';
import { currentSession } from '@/session/session';

export const PAGE_SIZE = 50;
/** A message weighs some 14 KB, so that a slow line brings these within a second, and a page in four. */
const NEWS_SIZE = 10;
/** How long a conversation counts as just read from the server, in milliseconds. */
const FRESH_FOR = 45_000;

/** Work for one visit to a conversation. It ends with the visit or with the session. */
export interface Visit {
  userId: number;
  dialogId: number;
  signal: AbortSignal;
  /** Whether what has arrived may still be applied. */
  isCurrent: () => boolean;
}

export function beginVisit(userId: number, dialogId: number, signal: AbortSignal): Visit {
  const session = currentSession(userId);
  const isCurrent = () => !signal.aborted && session?.ended.aborted === false;
  return { userId, dialogId, signal, isCurrent };
}

/** A page with its stored texts in memory; null when nobody waits for it any more. */
export async function fetchPage(
  { userId, dialogId, signal, isCurrent }: Visit,
  { isCheck = false, ...query }: MessageQuery & { isCheck?: boolean } = {},
): Promise<MessagePage | null> {
  // Nobody waits for what only confirms what is on the screen.
  if (isCheck) await whenLineIsFree();
  if (!isCurrent()) return null;
  const reading = getMessages(dialogId, { limit: PAGE_SIZE, ...query }, signal);
  const page = await (isCheck ? reading : readFirst(reading));
  if (!isCurrent()) return null;
  forgetTexts(page.messages.filter(({ isDeleted }) => isDeleted).map(({ id }) => id));
  await hydrateDialogPlaintext(userId, page.messages).catch(() => undefined);
  return isCurrent() ? page : null;
}

/** Nobody sends what the server has refused, or what a page was still preparing when it was closed. */
function giveUpAbandoned(dialogId: number, waiting: readonly ChatMessage[]): void {
  const { removeOptimistic, setSendStatus } = useMessageStore.getState();
  for (const row of dialogEntry(dialogId).items) {
    const operationId = operationKeyOf(row) ?? '';
    if (!isLeftBehind(row) || uploadRetryRequests.has(operationId)) continue;
    if (waiting.some((message) => isSameMessage(row, message))) continue;
    const isReadable = row.type !== 'text' || knownText(row) !== undefined;
    if (isReadable) setSendStatus(dialogId, operationId, 'failed');
    else removeOptimistic(dialogId, operationId);
  }
}

/** Messages that wait to be sent are on this device only, with a text that the saved rows lack. */
async function showWaitingMessages({ dialogId, isCurrent }: Visit): Promise<void> {
  const queued = pendingOutboxMessages(dialogId).catch(() => null);
  const [waiting] = await Promise.all([queued, takeUpFiles()]);
  if (waiting === null || !isCurrent()) return;
  const { addOptimistic } = useMessageStore.getState();
  for (const message of waiting) {
    const rows = dialogEntry(dialogId).items.filter((row) => isSameMessage(row, message));
    if (rows.some(({ id }) => id > 0)) continue;
    const _status = rows[0]?._status ?? message._status;
    addOptimistic(dialogId, { ...message, _status });
  }
  giveUpAbandoned(dialogId, waiting);
}

/** Forgets what the server no longer has of these messages: cleared on another device, or purged. */
function forgetMissing(
  dialogId: number,
  before: readonly ChatMessage[],
  { messages, nextBeforeId }: MessagePage,
  end = Number.POSITIVE_INFINITY,
): void {
  const covers = (id: number) => id > 0 && id >= (nextBeforeId ?? 0) && id < end;
  const missing = new Set(before.map(({ id }) => id).filter(covers));
  for (const { id } of messages) missing.delete(id);
  if (missing.size > 0) useMessageStore.getState().removeMessages(dialogId, missing);
}

/**
 * Reads again what this device had saved: a page that was closed, or a tab that was behind, may have saved messages as
 * they were before an edit or a deletion, and others not at all.
 */
async function checkSavedMessages(
  visit: Visit,
  items: readonly ChatMessage[],
  from: number,
  beforeId: number | null,
): Promise<void> {
  for (let start = beforeId; start !== null && start > from; ) {
    const page = await fetchPage(visit, { beforeId: start, isCheck: true });
    if (page === null) return;
    const stretch = { from: page.nextBeforeId ?? 0, to: start - 1 };
    useMessageStore.getState().addStretch(visit.dialogId, page.messages, stretch);
    forgetMissing(visit.dialogId, items, page, start);
    start = page.nextBeforeId;
  }
}

/**
 * Adds what has come since the conversation was saved: whoever comes from a notification waits for the one message that
 * it told of. False when there is more.
 */
async function showNews(visit: Visit, { items, nextBeforeId }: DialogMessages): Promise<boolean> {
  const newest = items.findLast(({ id }) => id > 0);
  if (newest === undefined) return false;
  const page = await fetchPage(visit, { limit: NEWS_SIZE, since: newest.createdAt });
  if (page === null) return false;
  // What was read since counts as changed, and fills the page. Without a known one in it, others would be missing.
  const first = page.messages[0]?.id ?? 0;
  if (page.hasMore && first > newest.id) return false;
  // An old message may have changed that is not here.
  const messages = page.messages.filter(({ id }) => id >= (nextBeforeId ?? 0));
  useMessageStore.getState().mergeSearchPage(visit.dialogId, { ...page, messages });
  return true;
}

/** Brings a conversation up to date when it is opened. `onNews` hears when it is known what is new. */
export async function openConversation(visit: Visit, onNews?: () => void): Promise<void> {
  const { userId, dialogId, isCurrent } = visit;
  const saved = dialogEntry(dialogId);
  const { loaded, syncedAt, items } = saved;
  const shown = showWaitingMessages(visit);
  if (loaded && Date.now() - syncedAt < FRESH_FOR) return shown;
  // What changes after this page was made is found behind this place, however far another tab goes meanwhile.
  readSyncCursor(userId);
  useMessageStore.getState().expectMessages(dialogId);
  const hasNews = loaded && (await showNews(visit, saved));
  // What was unread here may have been read on another device, which only the whole page tells.
  const isTold = hasNews && items.every(({ senderId, isRead }) => senderId === userId || isRead);
  if (isTold && isCurrent()) onNews?.();
  const page = await fetchPage(visit, { isCheck: isTold });
  if (page === null) return;
  // A slow device has read the saved messages only now: they want a look as well.
  if (!loaded && dialogEntry(dialogId).loaded) return openConversation(visit, onNews);
  const { mergeSearchPage, setInitial } = useMessageStore.getState();
  const isContinued = !page.hasMore || items.some(({ id }) => id === page.nextBeforeId);
  if (loaded && syncedAt === 0 && isContinued) {
    mergeSearchPage(dialogId, page);
    await checkSavedMessages(visit, items, saved.nextBeforeId ?? 0, page.nextBeforeId);
    if (!isCurrent()) return;
  }
  setInitial(dialogId, page);
  forgetMissing(dialogId, items, page);
  for (const message of page.messages) {
    const { operationId, senderId } = message;
    if (operationId && senderId === userId) acknowledgeOutboxItem(operationId, message);
  }
  await shown;
  if (isCurrent()) await showWaitingMessages(visit);
  if (syncedAt > 0) return;
  onNews?.();
  for (const { from, to } of dialogEntry(dialogId).found ?? []) {
    await checkSavedMessages(visit, items, from, to + 1);
  }
}

/** Adds the next older page, if there is one. */
export async function loadOlderMessages(visit: Visit): Promise<void> {
  const { nextBeforeId } = dialogEntry(visit.dialogId);
  if (nextBeforeId === null) return;
  const page = await fetchPage(visit, { beforeId: nextBeforeId });
  if (page !== null) {
    useMessageStore.getState().prependOlder(visit.dialogId, page, nextBeforeId);
  }
}

/** Adds what arrived while the connection was away, without moving the cursor of the older pages. */
export async function refreshMessages(visit: Visit): Promise<void> {
  const page = await fetchPage(visit);
  if (page !== null) useMessageStore.getState().mergeSearchPage(visit.dialogId, page);
}
