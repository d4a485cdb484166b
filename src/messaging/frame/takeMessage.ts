/*
 * Spreads one message from the server to the outbox, the message store and the cached dialog list.
 */
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { applyMessageToDialogList } from '@/messaging/dialogList';
import { useMessageStore } from '@/messaging/messageStore';
import { acknowledgeOutboxItem } from '@/messaging/outbox/outbox';
import type { ChatMessage, DialogSummary } from '@/messaging/records';
import { refreshQueries } from './refreshQueries';

export function showInDialogList(message: ChatMessage): void {
  queryClient.setQueryData<DialogSummary[]>(queryKeys.dialogs, (dialogs) =>
    applyMessageToDialogList(dialogs, message),
  );
  // The row written above shows at once; the refresh then lets the server correct it.
  refreshQueries(queryKeys.dialogs);
}

/** A message as the server has it now, whatever brought it here. */
export function takeMessage(message: ChatMessage): void {
  // Not awaited, so the message appears without waiting for the outbox.
  if (message.operationId) void acknowledgeOutboxItem(message.operationId, message);
  useMessageStore.getState().upsertIncoming(message.dialogId, message);
  showInDialogList(message);
}
