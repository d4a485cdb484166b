import { create } from 'zustand';
import type { Reminder } from '@/tools/reminders/reminderTitles';

/** What has come due, until its person has looked at it or it is done. */
export const useDueReminders = create<{ due: readonly Reminder[] }>()(() => ({ due: [] }));

export const dismissDueReminders = (): void => useDueReminders.setState({ due: [] });
