import type { ChatMessage } from '@/contract/messages';
import { parseChatArtifact } from '@/conversation/row/chatArtifact';
import { displayResult } from '@/messaging/decrypt/displayResult';
import { knownText } from '@/messaging/decrypt/messageText';
import { parseLocationMessage } from '@/messaging/dialogs/locationMessage';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';

/** Whether a message stands there as words: no reaction, and no card whose words nobody sees. */
function showsWords(message: ChatMessage): boolean {
  const { text, privatePayload } = displayResult(message, knownText(message) ?? '', 'ok');
  const payload = message.e2eeEncrypted ? privatePayload?.payload : message.payload;
  return text !== '' && !parseChatArtifact(payload) && !parseLocationMessage(text);
}

/** The last message of this person whose words can be changed. */
export function lastEditableMessage(dialogId: number, myUserId: number): ChatMessage | undefined {
  const { hidden } = useHiddenMessagesStore.getState();
  return useMessageStore
    .getState()
    .byDialog[dialogId]?.items.findLast(
      (message) =>
        message.senderId === myUserId &&
        message.type === 'text' &&
        message.id > 0 &&
        !message.isDeleted &&
        !hidden.has(message.id) &&
        showsWords(message),
    );
}
