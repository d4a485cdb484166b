export const reminderPriorities = ['low', 'normal', 'high', 'urgent'] as const;
export type ReminderPriority = (typeof reminderPriorities)[number];

export const reminderStatuses = ['pending', 'postponed', 'completed', 'cancelled'] as const;
export type ReminderStatus = (typeof reminderStatuses)[number];

/** The title, sealed for the own keys. */
export interface SealedReminderTitle {
  v: 1;
  /** The own identity key at that time. */
  publicKey: string;
  content: string;
  iv: string;
  hmac: string;
  pqEnvelope: string;
}

export interface ReminderRecord {
  id: number | string;
  sealed_title?: SealedReminderTitle | null;
  /** Old reminders have a plain title instead. */
  title?: string;
  due_at: string;
  timezone: string;
  status: ReminderStatus;
  priority: ReminderPriority;
  dialog_id: number | null;
  message_id: number | null;
  operation_id: string;
  version: number;
}

export interface CreateReminderRequest {
  dialogId: number | null;
  messageId: number | null;
  dueAt: string;
  timezone: string;
  priority: ReminderPriority;
  /** The same id again gives the same reminder. */
  operationId: string;
  sealedTitle: SealedReminderTitle;
  e2eeConsent: true;
  /** An open reminder of the same message is given back instead of a second one. */
  reuseSource: boolean;
}

export interface UpdateReminderRequest {
  status: ReminderStatus;
  version: number;
  dueAt?: string;
}
