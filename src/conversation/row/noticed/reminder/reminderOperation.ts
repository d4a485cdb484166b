import type { ReminderRecord } from '@/contract/reminders';
import { uuidPattern } from '@/lib/ids';
import { safeStorage } from '@/lib/storage';

/**
 * The id under which the reminder of a message is saved. It outlives a reload, so that an answer that was lost
 * makes no second reminder; a changed form gets another, and so does a reminder after one that was cancelled.
 */
export class ReminderOperation {
  private sent: { form: string; id: string } | null = null;

  constructor(private readonly key: string) {}

  idFor(form: readonly unknown[], ofMessage: readonly ReminderRecord[]): string {
    const isCancelled = (id: string) =>
      ofMessage.some((each) => each.operation_id === id && each.status === 'cancelled');
    const written = JSON.stringify(form);
    if (this.sent !== null && this.sent.form === written && !isCancelled(this.sent.id)) {
      return this.sent.id;
    }
    const stored = this.sent === null ? safeStorage.get(this.key) : null;
    const isUsable = stored !== null && uuidPattern.test(stored) && !isCancelled(stored);
    const id = isUsable ? stored : crypto.randomUUID();
    this.sent = { form: written, id };
    safeStorage.set(this.key, id);
    return id;
  }
}

export const operationKey = (userId: number, dialogId: number, messageId: number) =>
  `osmire.reminder.operation.${userId}.${dialogId}.${messageId}`;
