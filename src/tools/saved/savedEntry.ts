import { isDifferentDay } from '@/i18n/dates';

/** Something from a conversation that was saved to the assistant, as its tabs list it. */
export interface SavedEntry {
  messageId: number;
  /** The tab that it is for. */
  target: 'reminders' | 'calendar' | 'notes' | 'vault';
  intent: 'REMINDER' | 'CALENDAR' | 'NOTE' | 'CARD_NUM';
  sourceDialogId: number;
  sourceMessageId: number;
  /** When it is due, by the local clock. */
  at: Date | null;
  savedAt: Date;
  title: string;
  body: string;
}

export const isSameDay = (a: Date, b: Date) => !isDifferentDay(a, b);
