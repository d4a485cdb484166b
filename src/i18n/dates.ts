import { dateFormatter } from '@/lib/dateFormatter';
import { getLocale, translate } from './translate';

type TimeInput = Date | string | number | null | undefined;

const MINUTE = 60;
const HOUR = 3600;
const DAY = 86_400;
const WEEK = 604_800;

function formatParts(date: Date, options: Intl.DateTimeFormatOptions): string {
  return dateFormatter(getLocale(), options).format(date);
}

function toDate(time: TimeInput): Date | null {
  if (time === null || time === undefined || time === '') return null;
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? null : date;
}

/** Whole days of the local calendar from the date to today; a change of the clocks does not count. */
function calendarDaysAgo(date: Date, now = new Date()): number {
  const day = (value: Date) => Date.UTC(value.getFullYear(), value.getMonth(), value.getDate());
  return Math.round((day(now) - day(date)) / (DAY * 1000));
}

function clockTime(date: Date): string {
  return formatParts(date, { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' });
}

/** By the calendar that the date is shown in: the Persian year begins in March. */
function isThisYear(date: Date): boolean {
  const [year, current] = [date, new Date()].map((day) => formatParts(day, { year: 'numeric' }));
  return year === current;
}

/** Day and month, with the year once it is another one. */
function shortDate(date: Date, more: Intl.DateTimeFormatOptions = {}): string {
  return formatParts(date, {
    day: 'numeric',
    month: 'short',
    ...(isThisYear(date) ? more : { year: 'numeric' }),
  });
}

export function formatClockTime(time: TimeInput): string {
  const date = toDate(time);
  return date === null ? translate('unknown') : clockTime(date);
}

/** Date and time in full, for what happens on another day. */
export function formatDateTime(time: TimeInput): string {
  const date = toDate(time);
  return date === null
    ? translate('unknown')
    : formatParts(date, { dateStyle: 'medium', timeStyle: 'short' });
}

export function formatDate(time: TimeInput): string {
  const date = toDate(time);
  return date === null ? translate('unknown') : formatParts(date, { dateStyle: 'medium' });
}

/** With the weekday. Where that or a year joins in, browsers turn Persian dates around. */
export function formatFullDate(date: Date): string {
  if (getLocale() !== 'fa-IR') return formatParts(date, { dateStyle: 'full' });
  return `${formatParts(date, { weekday: 'long' })} ${formatParts(date, { dateStyle: 'long' })}`;
}

export function formatMonth(date: Date): string {
  if (getLocale() !== 'fa-IR') return formatParts(date, { month: 'long', year: 'numeric' });
  return `${formatParts(date, { month: 'long' })} ${formatParts(date, { year: 'numeric' })}`;
}

export function formatDayLabel(time: TimeInput): string {
  const date = toDate(time);
  if (date === null) return translate('unknown');
  const daysAgo = calendarDaysAgo(date);
  if (daysAgo === 0) return translate('Today');
  if (daysAgo === 1) return translate('Yesterday');
  return shortDate(date, { weekday: 'long' });
}

/** Without the weekday, and with the whole name of the month. */
export function formatLongDayLabel(time: TimeInput): string {
  const date = toDate(time);
  if (date === null) return translate('unknown');
  const daysAgo = calendarDaysAgo(date);
  if (daysAgo === 0) return translate('Today');
  if (daysAgo === 1) return translate('Yesterday');
  return formatParts(date, {
    day: 'numeric',
    month: 'long',
    ...(isThisYear(date) ? {} : { year: 'numeric' }),
  });
}

export function formatListTimestamp(time: TimeInput): string {
  const date = toDate(time);
  if (date === null) return translate('unknown');
  const daysAgo = calendarDaysAgo(date);
  if (daysAgo === 0) return clockTime(date);
  if (daysAgo === 1) return translate('Yesterday');
  if (daysAgo < 7) return formatParts(date, { weekday: 'short' });
  if (isThisYear(date)) return shortDate(date);
  return formatParts(date, { day: '2-digit', month: '2-digit', year: '2-digit' });
}

/** Whatever the year. A date without a time is to be given with one: it would count as midnight in London. */
export function formatMonthDay(time: TimeInput): string {
  const date = toDate(time);
  return date === null
    ? translate('unknown')
    : formatParts(date, { month: 'short', day: 'numeric' });
}

/** The time today, else the day. */
export function formatInboxTime(time: TimeInput): string {
  const date = toDate(time);
  if (date === null) return '';
  return calendarDaysAgo(date) === 0 ? clockTime(date) : formatMonthDay(date);
}

export function formatLastSeen(lastSeenAt: TimeInput, online: boolean): string {
  if (online) return translate('online');
  if (!lastSeenAt) return translate('offline');
  const date = toDate(lastSeenAt);
  if (date === null) return translate('last seen {0}', [translate('unknown')]);
  const daysAgo = calendarDaysAgo(date);
  if (daysAgo === 0) return translate('last seen today at {0}', [clockTime(date)]);
  if (daysAgo === 1) return translate('last seen yesterday at {0}', [clockTime(date)]);
  return translate('last seen {0}', [shortDate(date)]);
}

export function formatRelativeTime(time: TimeInput): string {
  const date = toDate(time);
  if (date === null) return translate('unknown');
  const age = Math.max(0, Math.round((Date.now() - date.getTime()) / 1000));
  if (age < MINUTE) return translate('just now');
  if (age >= WEEK) return shortDate(date);
  const relative = new Intl.RelativeTimeFormat(getLocale(), { numeric: 'auto', style: 'short' });
  if (age < HOUR) return relative.format(-Math.floor(age / MINUTE), 'minute');
  if (age < DAY) return relative.format(-Math.floor(age / HOUR), 'hour');
  return relative.format(-Math.floor(age / DAY), 'day');
}

export function isDifferentDay(a: TimeInput, b: TimeInput): boolean {
  return toDate(a)?.toDateString() !== toDate(b)?.toDateString();
}
