import type { ChatMessage } from '@/contract/messages';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';

/** Whether this person has deleted it for themselves, on whichever device. */
export const isDeletedForMe = ({ id }: Pick<ChatMessage, 'id'>): boolean =>
  useHiddenMessagesStore.getState().hidden.has(id);

/** For whoever tells others of a message: what this person has deleted for themselves counts as deleted. */
export const asShown = (message: ChatMessage): ChatMessage =>
  isDeletedForMe(message) ? { ...message, isDeleted: true } : message;
