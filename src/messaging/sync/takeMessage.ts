import type { ChatMessage } from '@/contract/messages';
import { showInDialogList } from '@/messaging/dialogs/dialogNews';
import { acknowledgeOutboxItem } from '@/messaging/outbox/outbox';
import { forgetTexts } from '@/messaging/store/forgetMessages';
import { useMessageStore } from '@/messaging/store/messageStore';

/** The ids of messages that the socket has brought, until the journal tells of them too. */
const arrived = new Set<number>();
const MOST_ARRIVED = 500;

export function noteArrival(messageId: number): void {
  arrived.add(messageId);
  for (const oldest of arrived) {
    if (arrived.size <= MOST_ARRIVED) break;
    arrived.delete(oldest);
  }
}

/** Whether the page has this new message already, so that nobody has to ask the server for it. */
export function hasJustArrived(messageId: number): boolean {
  return arrived.delete(messageId);
}

/** A message as the server has it now, whatever brought it here. */
export function takeMessage(message: ChatMessage): void {
  if (message.operationId) void acknowledgeOutboxItem(message.operationId, message);
  useMessageStore.getState().upsertIncoming(message.dialogId, message);
  if (message.isDeleted) forgetTexts([message.id]);
  showInDialogList(message);
}
