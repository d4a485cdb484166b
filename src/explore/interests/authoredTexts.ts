import { askAgain } from '@/api/askAgain';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { pageTurns } from '@/lib/pageTurns';
import { getMessages } from '@/messaging/api/messages';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import { hydrateDialogPlaintext } from '@/messaging/decrypt/plaintextCache';
import { useMessageStore } from '@/messaging/store/messageStore';
import { isSmallTalk } from './smallTalk';

const MOST_CONVERSATIONS = 80;
const PAGE = 80;
const MOST_TEXTS = 800;

const unreadable = /^\[?encrypted message\]?$/i;
const sharedStory = /osmire explore|اسمایر اکسپلور|\/explore\//i;

const isTelling = (text: string) =>
  text !== '' && !unreadable.test(text) && !sharedStory.test(text) && !isSmallTalk(text);

interface TextSearch {
  userId: number;
  dialogs: readonly DialogSummary[];
  /** Of each conversation. */
  mostPages: number;
  /** Conversations that are read at a time. */
  workers: number;
  signal: AbortSignal;
  /** Each text once. */
  onText: (text: string) => void;
  onProgress: (done: number, total: number) => void;
}

function isReadable({ type, savedMessages, clearedAt }: DialogSummary): boolean {
  return (type === 'direct' || type === 'group') && !savedMessages && !clearedAt;
}

/**
 * Finds what somebody has written to others, newest first: what this page holds already, then the history of each
 * conversation. Rejects when a page of it cannot be fetched; a text that cannot be read is left out.
 */
export async function findAuthoredTexts(search: TextSearch): Promise<void> {
  const { userId, mostPages, signal, onText, onProgress } = search;
  const dialogs = search.dialogs.filter(isReadable).slice(0, MOST_CONVERSATIONS);
  const texts = new Set<string>();
  const hasEnough = () => texts.size >= MOST_TEXTS;
  const nextTurn = pageTurns();

  /** Asks anew after each: another worker may have used up the turn. */
  async function leaveTurns(): Promise<void> {
    for (let turn = nextTurn(); turn !== undefined; turn = nextTurn()) await turn;
  }

  function take(candidate: string): void {
    const text = candidate.trim();
    if (hasEnough() || texts.has(text) || !isTelling(text)) return;
    texts.add(text);
    onText(text);
  }

  const isOwnText = ({ id, senderId, type, forwardedFrom, isDeleted }: ChatMessage) =>
    senderId === userId && type === 'text' && id > 0 && !isDeleted && forwardedFrom === null;

  async function takeMessages(messages: readonly ChatMessage[]): Promise<void> {
    const own = messages.filter(isOwnText).sort((a, b) => a.id - b.id);
    await hydrateDialogPlaintext(userId, own).catch(() => undefined);
    for (const message of own) {
      if (hasEnough()) return;
      await leaveTurns();
      const text = await readMessageForAdvisor(message, userId, signal).catch(() => null);
      signal.throwIfAborted();
      if (text) take(text);
    }
  }

  async function readHistory(dialogId: number): Promise<void> {
    let beforeId: number | undefined;
    for (let page = 0; page < mostPages && !hasEnough(); page += 1) {
      const { messages, hasMore, nextBeforeId } = await askAgain(() =>
        getMessages(dialogId, { limit: PAGE, beforeId }, signal),
      );
      await takeMessages(messages.filter((message) => message.dialogId === dialogId));
      const next = nextBeforeId ?? Math.min(...messages.map(({ id }) => id));
      // A cursor that does not lead on would bring the same page for ever.
      if (!hasMore || next >= (beforeId ?? Number.POSITIVE_INFINITY)) return;
      beforeId = next;
    }
  }

  const { byDialog } = useMessageStore.getState();
  for (const { dialogId } of dialogs.toSorted((a, b) => a.dialogId - b.dialogId)) {
    await takeMessages(byDialog[dialogId]?.items.slice(-PAGE) ?? []);
  }
  for (const { lastMessage } of dialogs) {
    if (lastMessage?.senderId !== userId || lastMessage.type !== 'text') continue;
    if (lastMessage.e2eeEncrypted) continue;
    await leaveTurns();
    signal.throwIfAborted();
    take(lastMessage.content);
  }

  const total = Math.max(1, dialogs.length);
  let done = 0;
  onProgress(done, total);
  // In groups people write about what they have in common.
  const inOrder = [
    ...dialogs.filter(({ type }) => type === 'group'),
    ...dialogs.filter(({ type }) => type === 'direct'),
  ].values();
  async function work(): Promise<void> {
    for (const { dialogId } of inOrder) {
      if (hasEnough()) return;
      await readHistory(dialogId);
      done += 1;
      onProgress(done, total);
    }
  }
  await Promise.all(Array.from({ length: search.workers }, work));
}
