import { create } from 'zustand';
import type { Reminder } from '@/tools/reminders/reminderTitles';

interface DueReminders {
  /** What has come due, until its person has looked at it or it is done. */
  due: readonly Reminder[];
  /** Somebody was there while it stood on the screen: no page has to tell it again. */
  isSeen: boolean;
}

export const useDueReminders = create<DueReminders>()(() => ({ due: [], isSeen: false }));

export const dueRemindersWereSeen = (): void => useDueReminders.setState({ isSeen: true });

export function dismissDueReminders(): void {
  dueRemindersWereSeen();
  useDueReminders.setState({ due: [], isSeen: false });
}
