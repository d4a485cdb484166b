/*
 * Reads conversations page by page and turns their messages into lines for a question and, on
 * request, into records to remember. One pool fetches the newest page of each conversation while a
 * smaller pool reads them in order, taking older pages as far as the limits allow. Each
 * conversation fills one memory object, whose status tells how well that went. Failures stay
 * within their conversation, whereas an aborted signal rejects the whole collection.
 */
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { pageTurns } from '@/lib/pageTurns';
import { cutText } from '@/lib/texts';
import { withProvenSender } from '@/messaging/guards/provenSender';
import type { ConversationMemory, MemoryRecord } from './conversationMemory';
import { inPool } from './inPool';

export interface HistoryPage {
  messages: readonly ChatMessage[];
  hasMore: boolean;
  nextBeforeId?: number | null;
}

export interface ReadAttachment {
  /** Null for photos and recordings that have none of their own. */
  fileName: string | null;
  caption: string;
}

export interface HistoryOptions {
  ids: readonly number[];
  /** For their names. */
  dialogs: readonly DialogSummary[];
  userId: number;
  savedDialogId: number;
  signal: AbortSignal;
  includeMemoryRecords?: boolean;
  maxPages?: number;
  /**
   * Comes before `maxPages`; undefined falls back to it, and without either one page is read.
   */
  maxPagesForId?: (dialogId: number) => number | undefined;
  /** No older page is read once a conversation has so many messages. */
  enoughMessages?: number;
  /** Without `beforeId`, the newest page. */
  getPage: (dialogId: number, signal: AbortSignal, beforeId?: number) => Promise<HistoryPage>;
  /** Called once for each conversation, before any of its messages is read. */
  prepareMessages?: (messages: readonly ChatMessage[], signal: AbortSignal) => Promise<unknown>;
  /** Empty for a message without words, null for one that cannot be read. */
  readText: (message: ChatMessage, signal: AbortSignal) => Promise<string | null>;
  readAttachment?: (message: ChatMessage, signal: AbortSignal) => Promise<ReadAttachment | null>;
  onProgress?: (done: number, total: number) => void;
}

const PAGES_AT_ONCE = 8;
const READERS = 4;
const MOST_PAGES = 100;

const lengths = { dialog: 100, sender: 60, line: 800, text: 1200, fileName: 200, caption: 800 };

export const cancelled = () => new DOMException('Cancelled', 'AbortError');

function throwIfCancelled(signal: AbortSignal): void {
  if (signal.aborted) throw cancelled();
}

function nameOf(dialog: DialogSummary | undefined, isSaved: boolean): string {
  const { title, participant } = dialog ?? {};
  // There the other person is oneself.
  const person = isSaved ? null : participant;
  return cutText(
    title || person?.displayName || person?.username || 'Saved Messages',
    lengths.dialog,
  );
}

/**
 * The username is added when there is one, so records without it lack the field altogether.
 */
function senderOf(message: ChatMessage, userId: number) {
  if (message.senderId === userId) return { sender: 'You' };
  const { displayName, username } = withProvenSender(message).sender ?? {};
  const name = displayName || username || 'Participant';
  return { sender: cutText(name, lengths.sender), ...(username && { username }) };
}

function lineOf({ createdAt }: ChatMessage, sender: string, text: string): string {
  const time = new Date(createdAt);
  // `toISOString` throws for an invalid date, so such a line goes without its time.
  const when = Number.isNaN(time.getTime()) ? '' : `[${time.toISOString()}] `;
  return `${when}${sender}: ${cutText(text, lengths.line)}`;
}

/** When the newest of these messages was sent, as the server has written it. */
export function latestTime(messages: readonly { createdAt: string }[]): string | undefined {
  let latest: string | undefined;
  let latestAt = Number.NEGATIVE_INFINITY;
  for (const { createdAt } of messages) {
    const at = Date.parse(createdAt);
    // An unreadable date parses to NaN, which is never greater, so it is passed over. Without a
    // readable date the result is undefined.
    if (at > latestAt) {
      latest = createdAt;
      latestAt = at;
    }
  }
  return latest;
}

type Reader = HistoryOptions & { nextTurn: () => Promise<void> | undefined };

async function readPages(
  options: HistoryOptions,
  memory: ConversationMemory,
  firstPage: HistoryPage,
): Promise<ChatMessage[]> {
  const { signal, maxPages, maxPagesForId, enoughMessages = Number.POSITIVE_INFINITY } = options;
  const { dialogId } = memory;
  const wanted = maxPagesForId?.(dialogId) ?? maxPages ?? 1;
  // Keeps the count between 1 and 100: a wish for 0 still reads the page already fetched, and 500
  // becomes 100.
  const pages = Math.min(MOST_PAGES, Math.max(1, wanted));
  // Keyed by id, so a message that appears on two pages counts once, in its later copy.
  const messages = new Map<number, ChatMessage>();
  let page = firstPage;
  let cursor = Number.POSITIVE_INFINITY;
  for (let read = 1; ; read += 1) {
    for (const message of page.messages) {
      if (message.dialogId === dialogId) messages.set(message.id, message);
    }
    // Set for each page before the next is fetched, so it holds for what has been read so far even
    // if that request fails.
    memory.historyTruncated = page.hasMore;
    const { hasMore, nextBeforeId } = page;
    if (read >= pages || !hasMore || page.messages.length === 0) break;
    // The cursor must fall with each page. If 7 is followed by 7 again, reading stops here instead
    // of fetching the same page until the limit.
    if (!nextBeforeId || nextBeforeId >= cursor) break;
    // Deleted messages do not count towards enough, but they stay in the map because their times
    // still matter for `lastSeenAt`.
    const kept = Array.from(messages.values()).filter(({ isDeleted }) => !isDeleted);
    if (kept.length >= enoughMessages) break;
    cursor = nextBeforeId;
    page = await options.getPage(dialogId, signal, cursor);
    throwIfCancelled(signal);
  }
  // Pages arrive newest first; sorting by id puts the oldest message first, and the lines and
  // records keep that order.
  return [...messages.values()].sort((a, b) => a.id - b.id);
}

/** Gives whether the message could be read. */
async function readMessage(
  options: HistoryOptions,
  memory: ConversationMemory,
  message: ChatMessage,
): Promise<boolean> {
  const { signal, userId, savedDialogId, readText, readAttachment } = options;
  const { dialogId, memoryRecords } = memory;
  const sender = senderOf(message, userId);
  const remember = (text: string, fileName?: string) => {
    const record: MemoryRecord = {
      dialogId,
      messageId: message.id,
      ...sender,
      text: cutText(text, lengths.text),
      createdAt: message.createdAt,
      saved: dialogId === savedDialogId,
      ...(fileName !== undefined && { fileName }),
      revision: message.revision ?? 0,
    };
    memoryRecords?.push(record);
  };
  if (message.type !== 'text') {
    // With no records wanted or no way to read attachments, the message is skipped and not counted
    // as unreadable.
    if (memoryRecords === undefined || readAttachment === undefined) return true;
    // A failed read counts as one unreadable message and does not end the conversation.
    const attachment = await readAttachment(message, signal).catch(() => null);
    if (attachment === null) return false;
    const fileName = cutText(attachment.fileName?.trim() ?? '', lengths.fileName);
    const words = [fileName, cutText(attachment.caption, lengths.caption)].filter(Boolean);
    if (words.length > 0) remember(words.join(' — '), fileName || undefined);
    return true;
  }
  const text = (await readText(message, signal).catch(() => null))?.trim();
  // A null text or a failed read becomes undefined through the optional call, whereas a blank
  // message becomes an empty string. The first is unreadable, the second merely has nothing to
  // keep.
  if (text === undefined) return false;
  if (text === '') return true;
  memory.recentMessages.push(lineOf(message, sender.sender, text));
  remember(text);
  return true;
}

async function readConversation(
  options: Reader,
  dialogId: number,
  firstPage: PromiseLike<HistoryPage>,
): Promise<ConversationMemory> {
  const { dialogs, signal, includeMemoryRecords, prepareMessages, nextTurn } = options;
  const dialog = dialogs.find((each) => each.dialogId === dialogId);
  const memory: ConversationMemory = {
    dialogId,
    dialog: nameOf(dialog, dialogId === options.savedDialogId),
    type: dialog?.type ?? 'direct',
    status: 'empty',
    unreadable: 0,
    recentMessages: [],
    historyTruncated: false,
    ...(includeMemoryRecords && { memoryRecords: [] }),
  };
  try {
    const page = await firstPage;
    throwIfCancelled(signal);
    const messages = await readPages(options, memory, page);
    // Taken before deleted messages are skipped, so a deleted one can be the newest seen.
    const lastSeenAt = latestTime(messages);
    await prepareMessages?.(messages, signal);
    // Preparing may take a while, so the signal is checked again before the first message is read.
    throwIfCancelled(signal);
    for (const message of messages) {
      if (message.isDeleted) continue;
      if (!(await readMessage(options, memory, message))) memory.unreadable += 1;
      throwIfCancelled(signal);
      await nextTurn();
    }
    const isEmpty = memory.recentMessages.length === 0 && !memory.memoryRecords?.length;
    // Unreadable messages take precedence: the status is partial even when nothing at all could be
    // read.
    if (memory.unreadable > 0) memory.status = 'partial';
    else if (!isEmpty) memory.status = 'available';
    return { ...memory, ...(lastSeenAt !== undefined && { lastSeenAt }) };
  } catch {
    // Cancellation must leave this catch as an error. Any other failure drops the lines and
    // records gathered so far, so that half a conversation does not pass for a whole one.
    throwIfCancelled(signal);
    return { ...memory, status: 'unavailable', recentMessages: [], memoryRecords: [] };
  }
}

/** A promise for what begins later. */
function later<T>() {
  let resolve: (value: Promise<T>) => void = () => undefined;
  const promise = new Promise<T>((settle) => {
    resolve = settle;
  });
  // Whoever it is for may come after it has failed.
  promise.catch(() => undefined);
  return { promise, resolve: (value: Promise<T>) => resolve(value) };
}

/**
 * Reads the newest messages of these conversations, in their order. One that cannot be read stops no other; a cancelled
 * signal ends all of it.
 */
export async function collectConversationHistory(
  options: HistoryOptions,
): Promise<ConversationMemory[]> {
  const { ids, signal, getPage, onProgress } = options;
  throwIfCancelled(signal);
  const memories: ConversationMemory[] = [];
  const reader = { ...options, nextTurn: pageTurns() };
  let done = 0;

  // One promise for each conversation lets a reader wait for a page whose request has not begun
  // yet.
  const newestPages = ids.map(later<HistoryPage>);
  const readNewestPage = async (dialogId: number) => {
    throwIfCancelled(signal);
    return getPage(dialogId, signal);
  };
  const fetching = inPool(PAGES_AT_ONCE, ids, async (dialogId, place) => {
    const page = readNewestPage(dialogId);
    // Handed over before it is awaited, so the reader gets the page or its failure. The failure is
    // swallowed below because a rejection would end this worker, and pages left unfetched would
    // keep their readers waiting.
    newestPages[place]?.resolve(page);
    // Its reader tells of a failure.
    await page.catch(() => undefined);
  });
  const reading = inPool(READERS, newestPages, async ({ promise }, place) => {
    throwIfCancelled(signal);
    // Stored by place, because readers may finish in another order than the ids have.
    memories[place] = await readConversation(reader, ids[place] ?? 0, promise);
    done += 1;
    onProgress?.(done, ids.length);
  });
  await Promise.all([reading, fetching]);
  // Covers an abort that came after the last check inside the pools, and a list without ids.
  throwIfCancelled(signal);
  return memories;
}
