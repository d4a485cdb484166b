import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { applyMessageToDialogList } from '../dialogList';
import { useMessageStore } from '../messageStore';
import { acknowledgeOutboxItem } from '../outbox/outbox';
import type { ChatMessage, DialogSummary } from '../records';
import { refreshQueries } from './refreshQueries';

export function showInDialogList(message: ChatMessage): void {
  queryClient.setQueryData<DialogSummary[]>(queryKeys.dialogs, (dialogs) =>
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
