/*
 * Checks filters, counts, sorting, search and relative labels against one fixed Friday. Due times
 * are offsets in hours from that moment, which is also passed to the calls, so results do not
 * depend on when the tests run.
 */
import { expect, test } from 'vitest';
import type { ReminderPriority, ReminderStatus } from '@/contract/reminders';
import { hoursFrom, nextFridayAtTen, reminderRelativeLabel } from './reminderDates';
import { chooseReminders, countReminders, type ReminderFilter } from './reminderList';
import type { Reminder } from './reminderTitles';

/** A Friday at ten. */
const now = new Date(2025, 5, 27, 10);

/**
 * The cast hides that only these four fields are set; code that reads another one gets undefined.
 */
const reminder = (
  title: string,
  hours: number,
  status: ReminderStatus = 'pending',
  priority: ReminderPriority = 'normal',
) => ({ title, status, priority, due_at: hoursFrom(now, hours).toISOString() }) as Reminder;

/**
 * Not in order of due time, so the ascending sort has work to do.
 */
const reminders = [
  reminder('Tomorrow', 24, 'pending', 'urgent'),
  reminder('Tonight', 8),
  reminder('This morning', -1, 'postponed', 'low'),
  reminder('Yesterday', -24),
  reminder('Done today', 1, 'completed'),
  reminder('Cancelled today', 1, 'cancelled'),
];

// One reminder may pass several filters: "This morning", due at nine, is active, of today and
// overdue.
test.for([
  ['active', ['Yesterday', 'This morning', 'Tonight', 'Tomorrow']],
  ['today', ['This morning', 'Tonight']],
  ['overdue', ['Yesterday', 'This morning']],
  ['upcoming', ['Tomorrow']],
  ['completed', ['Done today']],
] as const)('“%s” shows %j', ([filter, titles]) => {
  const shown = chooseReminders(reminders, { filter, search: '', sort: 'due-asc' }, now);
  expect(shown.map(({ title }) => title)).toEqual(titles);
  const counts: Partial<Record<ReminderFilter, number>> = countReminders(reminders, now);
  if (filter !== 'upcoming') expect(counts[filter]).toBe(titles.length);
});

test('what is most urgent comes first, and the search reads titles', () => {
  // The blank and the capitals must not matter: "Tomorrow" has no blank before its "To".
  const byPriority = { filter: 'all', search: ' TO', sort: 'priority' } as const;
  const titles = chooseReminders(reminders, byPriority, now).map(({ title }) => title);
  expect(titles).toEqual(['Tomorrow', 'Tonight', 'Done today', 'Cancelled today']);
});

// Values sit near the limits: 13.9 hours end at 23:54 the same day, 15 hours at one on Saturday.
test.for([
  [0.5 / 60, 'In 1m'],
  [59.5 / 60, 'Today in 1h'],
  [13.9, 'Today in 14h'],
  [15, 'In 15h'],
  [23.5, 'In 1d'],
  [-0.4, '24m overdue'],
  [-30, '1d overdue'],
] as const)('%s hours from now: “%s”', ([hours, label]) => {
  const due = hoursFrom(now, hours).toISOString();
  expect(reminderRelativeLabel(due, now).label).toBe(label);
});

test('on a Friday, the weekend is the one a week later', () => {
  expect(nextFridayAtTen(now)).toEqual(new Date(2025, 6, 4, 10));
  // From Saturday, (5 - 6 + 7) % 7 gives 6 days.
  expect(nextFridayAtTen(new Date(2025, 5, 28))).toEqual(new Date(2025, 6, 4, 10));
});
