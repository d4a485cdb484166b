import type { DialogType } from '@/contract/dialogs';
import type { ChatMessage, SendMessagePayload } from '@/contract/messages';
import { isPositiveId, isRecord } from '@/lib/ids';

/** One message on its way to the server. */
export interface OutboxItem {
  userId: number;
  /** The operation id of the message. */
  tempId: string;
  dialogId: number;
  dialogType: DialogType;
  payload: SendMessagePayload;
  /** What the conversation shows meanwhile. */
  optimistic: ChatMessage;
  queuedAt: number;
}

const MAX_CONTENT = 1_000_000;
const OPERATION_ID = /^[A-Za-z0-9._:-]{1,160}$/;
const dialogTypes: readonly unknown[] = ['direct', 'group', 'channel'] satisfies DialogType[];

export function isOperationId(value: unknown): value is string {
  return typeof value === 'string' && OPERATION_ID.test(value);
}

export function isValidOutboxItem(value: unknown): value is OutboxItem {
  if (!isRecord(value)) return false;
  const { userId, tempId, dialogId, dialogType, payload, optimistic, queuedAt } = value;
  return (
    isPositiveId(userId) &&
    isOperationId(tempId) &&
    isPositiveId(dialogId) &&
    dialogTypes.includes(dialogType) &&
    isRecord(payload) &&
    payload.dialogId === dialogId &&
    payload.tempId === tempId &&
    typeof payload.content === 'string' &&
    payload.content.length <= MAX_CONTENT &&
    isRecord(optimistic) &&
    optimistic.dialogId === dialogId &&
    optimistic.senderId === userId &&
    (optimistic.operationId === tempId || optimistic._tempId === tempId) &&
    isPositiveId(queuedAt)
  );
}
