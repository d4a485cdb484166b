import { attachmentsForAi } from '@/ai/attachmentsForAi';
import { inPlainForms } from '@/ai/redaction';
import type { ConversationExcerpt, ConversationQuestionMode } from '@/contract/ai';
import type { ChatMessage, MessagePage } from '@/contract/messages';
import { text } from '@/i18n/text';
import { isAbort } from '@/lib/isAbort';
import { byteLength, MOST_EXCERPTS, selectEvidenceMessages, truncateUtf8 } from './excerpts';

const PAGE = 150;
const LONG_SCAN = 3000;
const SHORT_SCAN = 300;
const LARGEST_LIST = 180_000;
/** Below the limit, so that one pass mostly is enough. */
const WANTED_LIST = 170_000;
const SHRINKING_PASSES = 5;
const SHORTEST_EXCERPT = 80;

/** What the messages of a conversation say, as far as a question needs it. */
export interface ConversationEvidence {
  /** Oldest first. */
  messages: ConversationExcerpt[];
  scannedCount: number;
  unreadableCount: number;
  truncatedCount: number;
  /** There is older history that was not read. */
  moreAvailable: boolean;
}

export interface EvidenceOptions {
  dialogId: number;
  userId: number;
  mode: ConversationQuestionMode;
  question: string;
  unreadCount: number;
  signal: AbortSignal;
  /** Messages that this person has hidden. */
  excludeIds: ReadonlySet<number>;
  getPage: (
    dialogId: number,
    page: { limit: number; beforeId: number | null },
    signal: AbortSignal,
  ) => Promise<MessagePage>;
  /** Loads the stored texts of a batch in one go. */
  prepare: (messages: readonly ChatMessage[], signal: AbortSignal) => Promise<void>;
  /** Whether the text can be read without decrypting anything. */
  isKnown: (message: ChatMessage) => boolean;
  /** Empty for a message that says nothing, null for one that cannot be read. */
  readText: (message: ChatMessage, signal: AbortSignal) => Promise<string | null>;
  /** What AI may read of a text. */
  hide: (text: string) => string;
  /** The same for the question. */
  hideAsked?: (text: string) => string;
  /** Who has written a message, as AI may know them. */
  writerOf?: ((message: ChatMessage) => string) | undefined;
  onProgress?: (scannedCount: number) => void;
}

/** A message with something to read; `text` is null when it cannot be read here. */
interface Reading {
  id: number;
  text: string | null;
  shortened: boolean;
}

async function textOf(message: ChatMessage, { readText, signal }: EvidenceOptions) {
  if (message.type !== 'text') return attachmentsForAi[message.type] ?? '[attachment]';
  try {
    return await readText(message, signal);
  } catch (error) {
    if (isAbort(error)) throw error;
    return null;
  }
}

/** Answers name their sources so. Whoever writes such a mark could pass words off as those of somebody else. */
const sourceMark = /\[(m\p{Nd}+)\]/gu;

function excerptOf(
  said: string | null,
  hide: EvidenceOptions['hide'],
): Pick<Reading, 'text' | 'shortened'> {
  if (said === null) return { text: null, shortened: false };
  // Before it is hidden: what comes back with the answer holds no such mark either.
  return truncateUtf8(hide(inPlainForms(said).replace(sourceMark, '($1)')).trim());
}

async function readBatch(
  messages: readonly ChatMessage[],
  options: EvidenceOptions,
): Promise<Reading[]> {
  // Known texts are there at once. Without an end of the task, nothing could be drawn before the last batch.
  await new Promise((resolve) => setTimeout(resolve));
  const texts = await Promise.all(messages.map((message) => textOf(message, options)));
  options.signal.throwIfAborted();
  // Before all words: a name comes back as it was hidden first, and others may have typed this one in haste.
  const writers = messages.map((message, place) => texts[place] && options.writerOf?.(message));
  return messages.flatMap((message, place) => {
    const said = texts[place] ?? null;
    if (said === '') return [];
    const { text: words, shortened } = excerptOf(said, options.hide);
    const writer = words && writers[place];
    return [{ id: message.id, text: writer ? `${writer}: ${words}` : words, shortened }];
  });
}

/** The messages of a conversation page by page, the newest page first. */
async function* readBackwards(options: EvidenceOptions, mostScanned: number) {
  const { dialogId, excludeIds, getPage, onProgress, signal } = options;
  let scannedCount = 0;
  let cursor: number | null = null;
  const load = (beforeId: number | null): Promise<MessagePage> => {
    const limit = Math.min(PAGE, mostScanned - scannedCount);
    const page = getPage(dialogId, { limit, beforeId }, signal);
    // It may fail while the page before it is read. Whoever waits for it hears of that.
    page.catch(() => undefined);
    return page;
  };
  let loading: Promise<MessagePage> | null = load(cursor);
  while (loading !== null) {
    const page: MessagePage = await loading;
    signal.throwIfAborted();
    if (page.messages.some((message) => message.dialogId !== dialogId)) {
      throw new Error(text('Conversation scope changed while loading messages.'));
    }
    scannedCount += page.messages.length;
    onProgress?.(scannedCount);
    const next = page.hasMore && page.messages.length > 0 ? page.nextBeforeId : null;
    const isOlder = next !== null && (cursor === null || next < cursor);
    cursor = next;
    loading = isOlder && scannedCount < mostScanned ? load(next) : null;
    const shown = page.messages.filter(
      ({ id, isDeleted }) => id > 0 && !isDeleted && !excludeIds.has(id),
    );
    yield { messages: shown, scannedCount, moreAvailable: page.hasMore };
  }
}

/** Cuts all excerpts by the same share until the list fits into a request. */
function shrink(excerpts: ConversationExcerpt[], noteShortened: (id: number) => void) {
  let list = excerpts;
  for (let pass = 0; pass < SHRINKING_PASSES; pass += 1) {
    const size = byteLength(JSON.stringify(list));
    if (size <= LARGEST_LIST) break;
    const share = Math.min(0.85, WANTED_LIST / size);
    list = list.map(({ id, text: whole }) => {
      const limit = Math.max(SHORTEST_EXCERPT, Math.floor(byteLength(whole) * share));
      const { text: cut, shortened } = truncateUtf8(whole, limit);
      if (shortened) noteShortened(id);
      return { id, text: cut };
    });
  }
  return list;
}

/** Reads a conversation on this device, and picks what may answer the question. */
export async function collectConversationEvidence(
  options: EvidenceOptions,
): Promise<ConversationEvidence> {
  const { mode, question, unreadCount, userId, prepare, isKnown, signal } = options;
  const { hide, hideAsked = hide } = options;
  const isMissed = mode === 'missed' && unreadCount > 0;
  const isLong = isMissed || mode === 'find' || mode === 'ask';
  const wanted = isMissed ? Math.min(MOST_EXCERPTS, unreadCount) : LONG_SCAN;
  let scannedCount = 0;
  let moreAvailable = false;
  let waiting: ChatMessage[] = [];
  let readings: Reading[] = [];
  for await (const page of readBackwards(options, isLong ? LONG_SCAN : SHORT_SCAN)) {
    ({ scannedCount, moreAvailable } = page);
    const messages = page.messages.filter(({ senderId }) => !isMissed || senderId !== userId);
    await prepare(messages, signal);
    signal.throwIfAborted();
    // Reactions are messages too. Only reading tells them from those that were missed.
    const isReadable = (message: ChatMessage) => isMissed || isKnown(message);
    waiting = [...messages.filter((message) => !isReadable(message)), ...waiting];
    readings = [...(await readBatch(messages.filter(isReadable), options)), ...readings];
    if (isMissed && readings.length >= wanted) break;
  }
  // Keys follow from one another: the newest of thousands cannot be opened before the older ones.
  for (let start = 0; start < waiting.length; start += PAGE) {
    readings.push(...(await readBatch(waiting.slice(start, start + PAGE), options)));
  }
  readings.sort((a, b) => a.id - b.id);
  readings = readings.slice(-wanted);

  const shortened = new Set(readings.filter((each) => each.shortened).map(({ id }) => id));
  const excerpts = readings.flatMap(({ id, text: said }) => (said ? [{ id, text: said }] : []));
  const chosen = selectEvidenceMessages(excerpts, mode, hideAsked(question));
  const messages = shrink(chosen, (id) => shortened.add(id));
  return {
    messages,
    scannedCount,
    unreadableCount: readings.filter((each) => each.text === null).length,
    truncatedCount: messages.filter(({ id }) => shortened.has(id)).length,
    moreAvailable,
  };
}
