import { attachmentsForAi } from '@/ai/attachmentsForAi';
import { isBareGreeting, redactAsWritten } from '@/ai/redaction';
import type { MessageExcerpt } from '@/contract/ai';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { isPositiveId } from '@/lib/ids';
import { timeOf } from '@/lib/timeOf';
import { displayResult } from '@/messaging/decrypt/displayResult';
import { knownText } from '@/messaging/decrypt/messageText';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { asShown } from '@/messaging/store/asShown';
import type { MessagesByDialog } from '@/messaging/store/messageStore';

const LONGEST_TEXT = 2000;
const SIGNED_TEXTS = 40;

export function hashText(text: string): string {
  let hash = 5381;
  for (let i = 0; i < text.length; i += 1) hash = (Math.imul(hash, 33) + text.charCodeAt(i)) | 0;
  return String(hash);
}

/** Null for an event that shows nothing, such as a reaction. */
function shownText(message: ChatMessage): string | null {
  if (message.type !== 'text') return attachmentsForAi[message.type] ?? '';
  const { text, state } = displayResult(message, knownText(message) ?? '', 'ok');
  return state === 'control' ? null : text.trim();
}

// Each message that arrives has all unread ones gathered anew.
const knownExcerpts = new WeakMap<ChatMessage, { text: string; excerpt: string }>();

function excerptOf(text: string): string {
  // The summary stands above the list, where a spoiler stays covered.
  const words = previewWords(text, 5000);
  if (isBareGreeting(words)) return '';
  // On its way out all is hidden, and comes back in the summary. But of half a secret nobody sees what it is.
  return words.length > LONGEST_TEXT ? redactAsWritten(words).slice(0, LONGEST_TEXT) : words;
}

function knownExcerpt(message: ChatMessage, text: string): string {
  const known = knownExcerpts.get(message);
  if (known?.text === text) return known.excerpt;
  const excerpt = excerptOf(text);
  knownExcerpts.set(message, { text, excerpt });
  return excerpt;
}

interface UnreadText extends MessageExcerpt {
  createdAt: string;
}

function unreadTextsOf(
  items: readonly ChatMessage[],
  unreadCount: number,
  userId: number,
): UnreadText[] {
  const texts: UnreadText[] = [];
  let left = unreadCount;
  for (let i = items.length - 1; i >= 0 && left > 0; i -= 1) {
    const message = items[i];
    if (!message || !isPositiveId(message.id)) continue;
    if (message.senderId === userId || asShown(message).isDeleted) continue;
    const text = shownText(message);
    if (text === null) continue;
    left -= 1;
    if (text === '') continue;
    const { id: messageId, createdAt } = message;
    texts.push({ messageId, text: knownExcerpt(message, text), createdAt });
  }
  return texts;
}

interface UnreadTexts {
  consentedDialogIds: number[];
  e2eePlaintexts: MessageExcerpt[];
  /** Whether the server has texts of its own to read. */
  isServerReadable: boolean;
  /** Changes with everything that a summary depends on. */
  signature: string;
}

export function hasUnread({ unreadCount, savedMessages }: DialogSummary): boolean {
  return unreadCount > 0 && !savedMessages;
}

/** All that AI may read of unread messages. `dialogs` are those that people have opened to it. */
export function gatherUnreadTexts(
  dialogs: readonly DialogSummary[],
  byDialog: MessagesByDialog,
  userId: number,
): UnreadTexts {
  const texts = dialogs.flatMap(({ dialogId, unreadCount }) =>
    unreadTextsOf(byDialog[dialogId]?.items ?? [], unreadCount, userId),
  );
  const signed = texts.toSorted((a, b) => timeOf(a.createdAt) - timeOf(b.createdAt));
  const places = dialogs.map(({ dialogId, unreadCount, lastMessage, createdAt }) =>
    // The last part says that AI may read it.
    [dialogId, unreadCount, lastMessage?.createdAt ?? createdAt, 1].join(':'),
  );
  const hashes = signed
    .slice(-SIGNED_TEXTS)
    .map(({ messageId, text }) => `${messageId}:${hashText(text)}`);
  return {
    consentedDialogIds: dialogs.map(({ dialogId }) => dialogId),
    e2eePlaintexts: texts.map(({ messageId, text }) => ({ messageId, text })),
    isServerReadable: dialogs.some(
      ({ type, securityLevel }) => type === 'channel' || securityLevel === 'off',
    ),
    signature: `${places.join('|')}:${hashes.join()}`,
  };
}
