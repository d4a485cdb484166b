import type { ChatMessage, LocalMessageFields, MessagePage } from '@/contract/messages';

const isLocal = (name: string): name is keyof LocalMessageFields => name.startsWith('_');

/**
 * The message without the fields that only this device sets. `_plaintext` is shown as it stands: a server that
 * sent it along would put words into anybody's mouth.
 */
export function receivedMessage(message: ChatMessage): ChatMessage {
  if (!Object.keys(message).some(isLocal)) return message;
  const fields = Object.entries(message).filter(([name]) => !isLocal(name));
  return Object.fromEntries(fields) as unknown as ChatMessage;
}

export function receivedPage(page: MessagePage): MessagePage {
  return { ...page, messages: page.messages.map(receivedMessage) };
}
