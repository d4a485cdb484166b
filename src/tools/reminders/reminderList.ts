/*
 * Decides which reminders a list shows, in which order, and how many belong to each filter. The
 * counts and the list go through the same test, so a count agrees with its list as long as both
 * get the same `now` and the search lets everything through. The incoming lists are left as they
 * were.
 */
import type { ReminderPriority, ReminderStatus } from '@/contract/reminders';
import { searchFor } from '@/lib/searchText';
import { isDueToday } from './reminderDates';
import type { Reminder } from './reminderTitles';

export type ReminderFilter = 'active' | 'today' | 'overdue' | 'upcoming' | 'completed' | 'all';
export type ReminderSort = 'due-asc' | 'due-desc' | 'priority';

const weights: Readonly<Record<ReminderPriority, number>> = {
  urgent: 4,
  high: 3,
  normal: 2,
  low: 1,
};

/**
 * A priority that the table does not know weighs 2, like a normal one; without that the
 * subtraction in the sort would give NaN.
 */
const weightOf = ({ priority }: Reminder) => weights[priority] ?? weights.normal;
const timeOf = ({ due_at }: Reminder) => new Date(due_at).getTime();

export const isOpen = ({ status }: { status: ReminderStatus }) =>
  status === 'pending' || status === 'postponed';

function passes(reminder: Reminder, filter: ReminderFilter, now: Date): boolean {
  if (filter === 'all') return true;
  if (filter === 'completed') return reminder.status === 'completed';
  if (!isOpen(reminder)) return false;
  const isToday = isDueToday(reminder.due_at, now);
  // Being past and being of today do not exclude each other: due at 9:00 and looked at at 15:00, a
  // reminder counts under both filters. 'upcoming' takes what is neither.
  const isPast = timeOf(reminder) <= now.getTime();
  if (filter === 'today') return isToday;
  if (filter === 'overdue') return isPast;
  return filter === 'active' || (!isPast && !isToday);
}

export function countReminders(reminders: readonly Reminder[], now: Date) {
  const count = (filter: ReminderFilter) =>
    reminders.filter((reminder) => passes(reminder, filter, now)).length;
  return {
    active: count('active'),
    today: count('today'),
    overdue: count('overdue'),
    completed: count('completed'),
    all: reminders.length,
  };
}

/**
 * Equal times or weights keep the order of the incoming list, because the sort is stable.
 */
const orders: Readonly<Record<ReminderSort, (a: Reminder, b: Reminder) => number>> = {
  'due-asc': (a, b) => timeOf(a) - timeOf(b),
  'due-desc': (a, b) => timeOf(b) - timeOf(a),
  priority: (a, b) => weightOf(b) - weightOf(a),
};

export interface ReminderChoice {
  filter: ReminderFilter;
  search: string;
  sort: ReminderSort;
}

export function chooseReminders(
  reminders: readonly Reminder[],
  { filter, search, sort }: ReminderChoice,
  now: Date,
): Reminder[] {
  const isWanted = searchFor(search.trim());
  return reminders
    .filter(({ title }) => isWanted(title))
    .filter((reminder) => passes(reminder, filter, now))
    .toSorted(orders[sort]);
}
