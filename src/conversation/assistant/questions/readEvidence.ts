import type { ConversationQuestionMode } from '@/contract/ai';
import { getMessages } from '@/messaging/api/messages';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import { knownText } from '@/messaging/decrypt/messageText';
import { hydrateDialogPlaintext } from '@/messaging/decrypt/plaintextCache';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { type ConversationEvidence, collectConversationEvidence } from './conversationEvidence';

/** The evidence for a question, from the messages as this device can read them. */
export function readEvidence(
  question: { dialogId: number; mode: ConversationQuestionMode; question: string },
  userId: number,
  unreadCount: number,
  hide: (text: string) => string,
  signal: AbortSignal,
  onProgress?: (scannedCount: number) => void,
): Promise<ConversationEvidence> {
  return collectConversationEvidence({
    ...question,
    userId,
    unreadCount,
    hide,
    signal,
    excludeIds: useHiddenMessagesStore.getState().hidden,
    getPage: getMessages,
    prepare: (messages) => hydrateDialogPlaintext(userId, messages),
    isKnown: (message) => message.type !== 'text' || knownText(message) !== undefined,
    readText: (message, reading) => readMessageForAdvisor(message, userId, reading),
    ...(onProgress && { onProgress }),
  });
}
