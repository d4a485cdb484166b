/*
 * Pins the clock to noon on Wednesday 17 June 2026, local time, and checks the date texts around
 * the edges where their wording changes. The cases count on this clock and on English, so the last
 * test, which changes both, has to put them back.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import {
  formatDayLabel,
  formatLastSeen,
  formatListTimestamp,
  formatRelativeTime,
  isDifferentDay,
} from './dates';
import { setLanguage } from './translate';

const now = new Date(2026, 5, 17, 12, 0, 0);
/**
 * Negative seconds lie ahead of now: before(-600) is ten minutes in the future, which counts as
 * age zero.
 */
const before = (seconds: number) => now.getTime() - seconds * 1000;

beforeAll(() => void vi.useFakeTimers({ now, toFake: ['Date'] }));
afterAll(() => void vi.useRealTimers());

// 11 June is six calendar days back and still reads as a weekday; 10 June at 23:59 is seven,
// though barely six and a half days have passed.
test.each([
  [new Date(2026, 5, 17, 9, 5), '09:05', 'Today'],
  [new Date(2026, 5, 16, 23, 59), 'Yesterday', 'Yesterday'],
  [new Date(2026, 5, 11, 0, 1), 'Thu', 'Thursday, Jun 11'],
  [new Date(2026, 5, 10, 23, 59), 'Jun 10', 'Wednesday, Jun 10'],
  [new Date(2025, 11, 31), '12/31/25', 'Dec 31, 2025'],
  ['no date', 'unknown', 'unknown'],
])('%s reads %s in the list and %s between messages', (time, inList, dayLabel) => {
  expect(formatListTimestamp(time)).toBe(inList);
  expect(formatDayLabel(time)).toBe(dayLabel);
});

test.each([
  [before(30), 'just now'],
  [before(-600), 'just now'],
  [before(59 * 60), '59 min. ago'],
  [before(3600), '1 hr. ago'],
  [before(86_400), 'yesterday'],
  [before(7 * 86_400), 'Jun 10'],
  [null, 'unknown'],
])('the age of %s reads %s', (time, expected) => {
  expect(formatRelativeTime(time)).toBe(expected);
});

test.each([
  [null, true, 'online'],
  [null, false, 'offline'],
  [new Date(2026, 5, 17, 0, 1), false, 'last seen today at 00:01'],
  [new Date(2026, 5, 16, 0, 1), false, 'last seen yesterday at 00:01'],
  [new Date(2025, 5, 16), false, 'last seen Jun 16, 2025'],
])('last seen %s, online %s: %s', (time, online, expected) => {
  expect(formatLastSeen(time, online)).toBe(expected);
});

test('days differ by the calendar, not by hours', () => {
  expect(isDifferentDay(new Date(2026, 5, 16, 23, 59), new Date(2026, 5, 17, 0, 1))).toBe(true);
  expect(isDifferentDay(new Date(2026, 5, 17, 0, 1), new Date(2026, 5, 17, 23, 59))).toBe(false);
});

// In mid-March 2027 the Persian year of 30 December still runs, so no year is shown. By 5 April it
// has turned: 10 March gains its year, 25 March does not.
test('the Persian year begins at Nowruz', () => {
  const [dey, esfand, farvardin] = [
    new Date(2026, 11, 30),
    new Date(2027, 2, 10),
    new Date(2027, 2, 25),
  ];
  setLanguage('fa');
  vi.setSystemTime(new Date(2027, 2, 15));
  const sameYear = [formatListTimestamp(dey), formatDayLabel(dey)];
  vi.setSystemTime(new Date(2027, 3, 5));
  const nextYear = [formatListTimestamp(esfand), formatDayLabel(esfand), formatDayLabel(farvardin)];
  // Restored ahead of the assertions, so that a failure here leaves no Persian behind.
  setLanguage('en');
  vi.setSystemTime(now);
  expect(sameYear).toEqual(['۹ دی', 'چهارشنبه ۹ دی']);
  expect(nextYear).toEqual(['۰۵/۱۲/۱۹', '۱۹ اسفند ۱۴۰۵', 'پنجشنبه ۵ فروردین']);
});
