import { replaceEqualDeep } from '@tanstack/react-query';
import { shallow } from 'zustand/shallow';
import type { BotConversationPage, BotMessage } from '@/contract/bots';

/** What a device knows of a conversation with a bot. */
export interface BotTalk extends Pick<BotConversationPage, 'consentVersion' | 'activeRun'> {
  /** Without a gap up to the newest; oldest first. */
  messages: readonly BotMessage[];
  /** Where the next older page begins; null when there is none. */
  before: string | null;
}

export const emptyTalk: BotTalk = {
  messages: [],
  before: null,
  consentVersion: null,
  activeRun: null,
};

const compareTexts = (a: string, b: string) => (a < b ? -1 : Number(a > b));

/** In the order in which they were said. Of two with one id the second list has the right one. */
function mergeBotMessages(
  first: readonly BotMessage[],
  second: readonly BotMessage[],
): BotMessage[] {
  const byId = new Map([...first, ...second].map((message) => [message.id, message]));
  return [...byId.values()].sort(
    (a, b) => compareTexts(a.createdAt, b.createdAt) || compareTexts(a.id, b.id),
  );
}

function cursorOf({ hasMore, nextBefore, messages }: BotConversationPage): string | null {
  return hasMore ? (nextBefore ?? messages[0]?.id ?? null) : null;
}

/**
 * Takes over the newest page. What has not changed stays the same object, down to the conversation itself, so that
 * nothing of it is drawn again.
 */
export function takeNewestPage(known: BotTalk | undefined, page: BotConversationPage): BotTalk {
  const knownMessages = known?.messages ?? [];
  const knownById = new Map(knownMessages.map((message) => [message.id, message]));
  const newest = page.messages.map((message) =>
    replaceEqualDeep(knownById.get(message.id), message),
  );
  // A page that touches nothing of what is known leaves a gap before it. One with nothing before it is everything.
  const continues = page.hasMore && newest.some(({ id }) => knownById.has(id));
  const messages = mergeBotMessages(continues ? knownMessages : [], newest);
  const talk: BotTalk = {
    messages: shallow(messages, knownMessages) ? knownMessages : messages,
    before: continues && known ? known.before : cursorOf(page),
    consentVersion: page.consentVersion,
    activeRun: replaceEqualDeep(known?.activeRun, page.activeRun),
  };
  const isSame = known && shallow(known, talk);
  return isSame ? known : talk;
}

/** Puts an older page, asked for with `before`, in front. */
export function takeOlderPage(talk: BotTalk, before: string, page: BotConversationPage): BotTalk {
  // Meanwhile the conversation was cleared, or begun anew after a gap.
  if (talk.before !== before) return talk;
  const messages = mergeBotMessages(page.messages, talk.messages);
  return { ...talk, messages, before: cursorOf(page) };
}

/** A message on its way to a bot. */
export interface OutgoingMessage {
  text: string;
  /** The server takes the same one again for the same message. */
  operationId: string;
  /** Whether it stands in the field for writing until it has arrived. */
  isTyped: boolean;
  createdAt: string;
  /** What stood in the conversation when it was written. */
  known: readonly BotMessage[];
}

/** Whether the conversation holds the message by now, though its answer may have been lost. */
export function isAccepted(
  { text, known }: Pick<OutgoingMessage, 'text' | 'known'>,
  messages: readonly BotMessage[],
): boolean {
  // Older pages, loaded since, may hold the same words. Both times are the server's.
  const since = known.at(-1)?.createdAt ?? '';
  return messages.some(
    (message) =>
      message.role === 'user' &&
      message.text === text &&
      message.createdAt >= since &&
      !known.some(({ id }) => id === message.id),
  );
}
