import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { ChatMessage } from '@/contract/messages';
import { applyMessageToDialogList } from '@/messaging/dialogs/dialogList';
import { acknowledgeOutboxItem } from '@/messaging/outbox/outbox';
import { useMessageStore } from '@/messaging/store/messageStore';
import { refreshQueries } from './refreshQueries';

export function showInDialogList(message: ChatMessage): void {
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) =>
    applyMessageToDialogList(dialogs, message),
  );
  refreshQueries(queryKeys.dialogs);
}

/** A message as the server has it now, whatever brought it here. */
export function takeMessage(message: ChatMessage): void {
  if (message.operationId) void acknowledgeOutboxItem(message.operationId, message);
  useMessageStore.getState().upsertIncoming(message.dialogId, message);
  showInDialogList(message);
}
