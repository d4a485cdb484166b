import * as v from 'valibot';
import { readable } from '@/contract/fields';
import { type ChatMessage, type MessagePage, storedMessage } from '@/contract/messages';

/**
 * The message without the fields that only this device sets, which the schema does not name. `_plaintext` is shown as
 * it stands: a server that sent it along would put words into anybody's mouth.
 */
export function receivedMessage(message: unknown): ChatMessage {
  return v.parse(storedMessage, message);
}

export function receivedPage(page: MessagePage): MessagePage {
  return { ...page, messages: readable(storedMessage, page.messages) };
}
