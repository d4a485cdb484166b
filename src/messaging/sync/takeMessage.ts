import type { ChatMessage } from '@/contract/messages';
import { showInDialogList } from '@/messaging/dialogs/dialogNews';
import { acknowledgeOutboxItem } from '@/messaging/outbox/outbox';
import { forgetTexts } from '@/messaging/store/forgetMessages';
import { useMessageStore } from '@/messaging/store/messageStore';
import { releaseMessages } from '@/messaging/store/releaseMessages';

/** The messages that the socket has brought, by id and with the work on them, until the journal tells of them too. */
const arrived = new Map<number, Promise<void>>();
const MOST_ARRIVED = 500;

export function noteArrival(messageId: number, work = Promise.resolve()): void {
  work.catch(() => undefined);
  arrived.set(messageId, work);
  for (const oldest of arrived.keys()) {
    if (arrived.size <= MOST_ARRIVED) break;
    arrived.delete(oldest);
  }
}

/** Whether the page has this new message already, so that nobody has to ask the server for it. */
export async function hasJustArrived(messageId: number): Promise<boolean> {
  const work = arrived.get(messageId);
  arrived.delete(messageId);
  return (
    work?.then(
      () => true,
      () => false,
    ) ?? false
  );
}

/** A message as the server has it now, whatever brought it here. */
export function takeMessage(message: ChatMessage): void {
  if (message.operationId) void acknowledgeOutboxItem(message.operationId, message);
  useMessageStore.getState().upsertIncoming(message.dialogId, message);
  releaseMessages(message.dialogId);
  if (message.isDeleted) forgetTexts([message.id]);
  showInDialogList(message);
}
