import type { ChatMessage } from '../records';

// Messages cannot be written yet, so nothing is ever queued: each operation answers for an empty queue.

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
