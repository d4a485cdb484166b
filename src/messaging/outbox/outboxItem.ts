import * as v from 'valibot';
import { type DialogType, dialogType } from '@/contract/dialogs';
import { id } from '@/contract/fields';
import type { ChatMessage, SendMessagePayload } from '@/contract/messages';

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
  /** The account's public key when a message of a group was sealed, which names none itself. */
  sealedBy?: string;
}

const MAX_CONTENT = 1_000_000;
const OPERATION_ID = /^[A-Za-z0-9._:-]{1,160}$/;

export function isOperationId(value: unknown): value is string {
  return typeof value === 'string' && OPERATION_ID.test(value);
}

const operationId = v.custom<string>(isOperationId);

const outboxItem = v.object({
  userId: id,
  tempId: operationId,
  dialogId: id,
  dialogType,
  payload: v.object({ dialogId: id, tempId: operationId, content: v.string() }),
  optimistic: v.object({
    dialogId: id,
    senderId: id,
    operationId: v.optional(v.nullable(v.string())),
    _tempId: v.optional(v.string()),
  }),
  queuedAt: id,
});

export function isValidOutboxItem(value: unknown): value is OutboxItem {
  if (!v.is(outboxItem, value)) return false;
  const { userId, tempId, dialogId, payload, optimistic } = value;
  return (
    payload.dialogId === dialogId &&
    payload.tempId === tempId &&
    payload.content.length <= MAX_CONTENT &&
    optimistic.dialogId === dialogId &&
    optimistic.senderId === userId &&
    (optimistic.operationId === tempId || optimistic._tempId === tempId)
  );
}
