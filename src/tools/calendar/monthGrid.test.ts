/*
 * Checks month bounds, lengths and leading empty cells in both calendars against known dates.
 */
import { expect, test } from 'vitest';
import { daysBefore, firstWeekday, monthGrid } from './monthGrid';

// Columns are name, language, a day within the month, its first day, its length and the empty
// cells before it. The first row starts from 23:00 and still expects midnight.
test.for([
  ['February 2024', 'en', new Date(2024, 1, 17, 23), new Date(2024, 1, 1), 29, 4],
  ['Esfand 1402', 'fa', new Date(2024, 2, 5), new Date(2024, 1, 20), 29, 3],
  ['Esfand 1403, of a leap year', 'fa', new Date(2025, 2, 20), new Date(2025, 1, 19), 30, 4],
  ['Farvardin 1404', 'fa', new Date(2025, 2, 21), new Date(2025, 2, 21), 31, 6],
  [
    'Tir 1402, which begins on a Thursday',
    'fa',
    new Date(2023, 6, 1),
    new Date(2023, 5, 22),
    31,
    5,
  ],
  [
    'Mehr 1402, which begins on a Saturday',
    'fa',
    new Date(2023, 9, 1),
    new Date(2023, 8, 23),
    30,
    0,
  ],
] as const)('%s', ([, language, date, start, days, empty]) => {
  const month = monthGrid(date, language);
  expect(month).toMatchObject({ start, days });
  expect(month.dateAt(1)).toEqual(start);
  // Going forward and then one day back must land on the last day, so neighbouring months neither
  // overlap nor leave a gap.
  expect(monthGrid(month.next, language).previousDay).toEqual(month.dateAt(days));
  const locale = language === 'fa' ? 'fa-IR' : 'en-US';
  expect(daysBefore(start, firstWeekday(locale))).toBe(empty);
});
