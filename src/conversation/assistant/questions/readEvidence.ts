/*
 * Connects the evidence collector to this device's message store, decryption, hidden messages and
 * names. Paging, counting and choosing stay with the collector, which calls back for each page and
 * message. Writers are named only in modes that need a question, through a function that remembers
 * them for this one reading.
 */
import { namePeopleFor } from '@/ai/personForAi';
import type { OwnWords } from '@/ai/privacy/ownWords';
import type { ConversationQuestionMode } from '@/contract/ai';
import type { ChatMessage } from '@/contract/messages';
import { translate } from '@/i18n/translate';
import { getMessages } from '@/messaging/api/messages';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import { knownText } from '@/messaging/decrypt/messageText';
import { hydrateDialogPlaintext } from '@/messaging/decrypt/plaintextCache';
import { namesOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { withProvenSender } from '@/messaging/guards/provenSender';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { type ConversationEvidence, collectConversationEvidence } from './conversationEvidence';
import { needsQuestion } from './questionModes';

/** Who has written each message, by all their names. */
function createWriters(userId: number, question: string, hide: (text: string) => string) {
  const nameFor = namePeopleFor(question);
  // The person's own messages get this word directly, without looking up or hiding their names.
  const writers = new Map([[userId, translate('You')]]);
  return (message: ChatMessage): string => {
    const { senderId, sender } = withProvenSender(message);
    // A sender is named and hidden once, at the first of their messages that is read, and keeps
    // that result for the others.
    const writer = writers.get(senderId) ?? hide(nameFor(namesOfPerson(sender)));
    writers.set(senderId, writer);
    return writer;
  };
}

/** The evidence for a question, from the messages as this device can read them. */
export function readEvidence(
  question: { dialogId: number; mode: ConversationQuestionMode; question: string },
  userId: number,
  unreadCount: number,
  { hide, hideAsked }: OwnWords,
  signal: AbortSignal,
  onProgress?: (scannedCount: number) => void,
): Promise<ConversationEvidence> {
  return collectConversationEvidence({
    ...question,
    userId,
    unreadCount,
    hide,
    hideAsked,
    // All else finds tasks and the like, of which people make cards for others.
    writerOf: needsQuestion(question.mode)
      ? createWriters(userId, question.question, hide)
      : undefined,
    signal,
    excludeIds: useHiddenMessagesStore.getState().hidden,
    getPage: getMessages,
    // Takes no signal. The collector checks for an abort itself once this is done.
    prepare: (messages) => hydrateDialogPlaintext(userId, messages),
    // Attachments become a fixed placeholder and need no decryption. Texts that are not known yet
    // wait until all pages are loaded, and are then read from the oldest on.
    isKnown: (message) => message.type !== 'text' || knownText(message) !== undefined,
    readText: (message, reading) => readMessageForAdvisor(message, userId, reading),
    ...(onProgress && { onProgress }),
  });
}
