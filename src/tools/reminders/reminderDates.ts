/*
 * Turns due times into text for display, and builds the times that a date-time field or a shortcut
 * such as tomorrow at nine needs. Absolute dates are written in the reminder's own zone, while
 * field values and shortcuts follow the device's local clock. Functions that compare with the
 * present take `now` as a parameter, so one moment can serve a whole calculation.
 */
import { isDifferentDay } from '@/i18n/dates';
import { getLocale, translate } from '@/i18n/translate';
import { dateFormatter } from '@/lib/dateFormatter';
import { deviceTimezone } from './parser/parseReminderIntent';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const clock: Intl.DateTimeFormatOptions = { hour: '2-digit', minute: '2-digit' };
const dayAndTime: Intl.DateTimeFormatOptions = { month: 'short', day: 'numeric', ...clock };
const fullDate: Intl.DateTimeFormatOptions = { dateStyle: 'medium', timeStyle: 'short' };

interface DueDates {
  gregorian: string;
  jalali: string;
  /** The zone of both. */
  tz: string;
}

/** The due time in both calendars, in the zone in which it was set. */
export function formatReminderDueDates(dueAt: string, timezone?: string): DueDates {
  const due = new Date(dueAt);
  // `||` and not `??`: an empty zone falls back to the device's as well.
  const tz = timezone || deviceTimezone();
  // Intl formatting throws on an invalid date, and the catch below would format it again, so
  // unreadable input leaves here as it came.
  if (Number.isNaN(due.getTime())) return { gregorian: dueAt, jalali: '', tz };
  try {
    return {
      gregorian: dateFormatter('en-US', { ...dayAndTime, timeZone: tz }).format(due),
      jalali: dateFormatter('fa-IR', { year: 'numeric', ...dayAndTime, timeZone: tz }).format(due),
      tz,
    };
  } catch {
    // A zone that this device does not know.
    return {
      gregorian: dateFormatter(getLocale(), fullDate).format(due),
      jalali: dateFormatter('fa-IR', fullDate).format(due),
      tz: deviceTimezone(),
    };
  }
}

export const isDueToday = (dueAt: string, now = new Date()): boolean => !isDifferentDay(dueAt, now);

interface RelativeLabel {
  label: string;
  isOverdue: boolean;
  isToday: boolean;
}

export function reminderRelativeLabel(dueAt: string, now = new Date()): RelativeLabel {
  const distance = new Date(dueAt).getTime() - now.getTime();
  const isOverdue = distance < 0;
  const isToday = isDueToday(dueAt, now);
  // Each unit is rounded from the whole distance: 23.5 hours give 24 hours and 1 day, hence "In
  // 1d".
  const [minutes, hours, days] = [MINUTE, HOUR, DAY].map((unit) =>
    Math.round(Math.abs(distance) / unit),
  ) as [number, number, number];

  // NaN fails every comparison and would end as an hour label, so it is tested first.
  let label: string;
  if (Number.isNaN(distance)) label = translate('unknown');
  else if (minutes < 60) label = translate(isOverdue ? '{0}m overdue' : 'In {0}m', [minutes]);
  else if (hours >= 24) label = translate(isOverdue ? '{0}d overdue' : 'In {0}d', [days]);
  else if (isOverdue) label = translate('{0}h overdue', [hours]);
  else label = translate(isToday ? 'Today in {0}h' : 'In {0}h', [hours]);
  return { label, isOverdue, isToday };
}

/** What a date-time field shows: the local time to the minute. */
export function toLocalDateTimeInput(date: Date): string {
  const [year, ...others] = [
    date.getFullYear(),
    date.getMonth() + 1,
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
  ];
  const [month, day, hour, minute] = others.map((part) => String(part).padStart(2, '0'));
  return `${String(year).padStart(4, '0')}-${month}-${day}T${hour}:${minute}`;
}

/** The time of a date-time field; null unless it still lies ahead. */
export function futureTimeOf(input: string, now = new Date()): Date | null {
  // Text without a zone is read as local time, which matches `toLocalDateTimeInput`. An invalid
  // date compares as false and gives null.
  const time = new Date(input);
  return time > now ? time : null;
}

export const hoursFrom = (start: Date, hours: number) => new Date(start.getTime() + hours * HOUR);

/**
 * Days past the end of the month roll over, and the local hour holds across a clock change, unlike
 * in `hoursFrom`.
 */
function dayAt(now: Date, days: number, hour: number): Date {
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hour);
}

export const tomorrowAtNine = (now = new Date()) => dayAt(now, 1, 9);

/** On a Friday, the one a week later. */
export const nextFridayAtTen = (now = new Date()) =>
  dayAt(now, (5 - now.getDay() + 7) % 7 || 7, 10);
