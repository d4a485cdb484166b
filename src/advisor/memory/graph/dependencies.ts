/*
 * Reads "project -> prerequisite" lines out of the notes and warns when a prerequisite matches an
 * open reminder that is overdue. The two functions are separate steps: the parsed pairs are handed
 * to the alerts together with the reminders.
 */
import type { Reminder } from '@/tools/reminders/reminderService';

/** A line of the notes like "Website -> Hosting contract". */
export interface Dependency {
  project: string;
  dependsOn: string;
}

/**
 * Blank lines count towards this limit too, as the split stops before anything is filtered.
 */
const MOST_LINES = 40;
const LENGTH = 200;

/**
 * Needs exactly two filled sides: "A -> B" gives a pair, while "A ->" and "A -> B -> C" give
 * nothing.
 */
export function parseDependencyLines(notes: string): Dependency[] {
  return notes
    .split('\n', MOST_LINES)
    .map((line) => line.split(/→|->/).map((part) => part.trim().slice(0, LENGTH)))
    .flatMap(([project, dependsOn, ...more]) =>
      project && dependsOn && more.length === 0 ? [{ project, dependsOn }] : [],
    );
}

/** One sentence for each project that waits for something whose time is over. */
export function overdueDependencyAlerts(
  dependencies: readonly Dependency[],
  reminders: readonly Pick<Reminder, 'status' | 'due_at' | 'title'>[],
  now = Date.now(),
): string[] {
  // A date that can't be parsed gives NaN, which is not less than `now`, so such a reminder raises
  // no alert.
  const overdue = reminders
    .filter(({ status }) => status === 'pending' || status === 'postponed')
    .filter(({ due_at }) => Date.parse(due_at) < now)
    .map(({ title }) => title.toLowerCase());
  // The title must contain the whole prerequisite, whatever the case: "Hosting contract" is met by
  // "Renew hosting contract", but not by "Hosting".
  return dependencies
    .filter(({ dependsOn }) => overdue.some((title) => title.includes(dependsOn.toLowerCase())))
    .map(
      ({ project, dependsOn }) =>
        `${project}: prerequisite ${dependsOn} has an overdue commitment.`,
    );
}
