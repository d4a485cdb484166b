import type { ChatMessage } from '../records';
import type { OutboxItem } from './outboxItem';

export interface EnqueueRequest extends Omit<OutboxItem, 'queuedAt'> {
  /** Of `useAuthStore` when the send began. */
  sessionVersion: number;
}

/** Stores a prepared message and sends it as soon as there is a connection. */
export async function enqueueOutgoingMessage(_request: EnqueueRequest): Promise<void> {
  throw new Error('not built yet');
}

/** The server has the message: what was queued for it goes once its text is safe under the real id. */
export async function acknowledgeOutboxItem(
  _tempId: string,
  _serverMessage?: ChatMessage,
): Promise<void> {}

export async function ensureOutboxLoaded(_userId: number): Promise<void> {}

export async function dispatchOutboxItem(_item: OutboxItem): Promise<void> {}

export async function flushOutbox(): Promise<void> {}

export async function failOutboxItem(_tempId: string, _retryable: boolean): Promise<void> {}

/** Sends a queued message again; false when none is queued under this id. */
export async function retryOutboxItem(_tempId: string): Promise<boolean> {
  return false;
}

/** Whether something was queued under this id and has been dropped. */
export async function cancelOutboxItem(_tempId: string): Promise<boolean> {
  return false;
}

export async function pendingOutboxMessages(_dialogId: number): Promise<ChatMessage[]> {
  return [];
}

/** Drops what an account has queued; without an id, what the signed-in account has. */
export async function clearOutbox(_userId?: number): Promise<void> {}
