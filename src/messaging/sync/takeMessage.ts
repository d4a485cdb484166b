import type { ChatMessage } from '@/contract/messages';
import { showInDialogList } from '@/messaging/dialogs/dialogNews';
import { acknowledgeOutboxItem } from '@/messaging/outbox/outbox';
import { forgetTexts } from '@/messaging/store/forgetMessages';
import { useMessageStore } from '@/messaging/store/messageStore';

/** A message as the server has it now, whatever brought it here. */
export function takeMessage(message: ChatMessage): void {
  if (message.operationId) void acknowledgeOutboxItem(message.operationId, message);
  useMessageStore.getState().upsertIncoming(message.dialogId, message);
  if (message.isDeleted) forgetTexts([message.id]);
  showInDialogList(message);
}
