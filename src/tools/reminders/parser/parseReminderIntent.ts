import { cutText } from '@/lib/texts';
import { addDays, zonedDateParts, zonedWallTimeToInstant } from './calendars';
import { isVague } from './distances';
import { normalizeRequest } from './normalizeRequest';
import { findPartsOfDay, type PartsOfDay } from './partsOfDay';
import { findReminderDay } from './reminderDay';
import { asksForAction, speaksOfPast } from './reminderRequest';
import {
  type ClockTime,
  findClockTime,
  isSameTime,
  mayMeanOtherZone,
  mayNameHour,
} from './reminderTime';

const LONGEST_TEXT = 5000;
const LONGEST_TITLE = 500;

export interface ReminderIntent {
  /** The whole text, as it was written. */
  title: string;
  /** ISO 8601 in UTC. */
  dueAt: string;
  /** In which the text was read. */
  timezone: string;
  confidence: number;
  /** The text leaves the hour open, or half of the day. */
  needsTimeConfirmation: boolean;
}

export interface ReminderOptions {
  /** When the text was written. */
  now?: Date;
  /** Of the device, unless it is given. */
  timezone?: string | undefined;
}

const device = { zone: 'UTC', readAt: Number.NEGATIVE_INFINITY };

/** People travel, so it is read again and again; asking for it takes longer than reading a text. */
export function deviceTimezone(): string {
  const now = performance.now();
  if (now - device.readAt > 1000) {
    device.zone = new Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC';
    device.readAt = now;
  }
  return device.zone;
}

interface DueTime {
  hour: number;
  minute: number;
  /** After midnight, in the night that began on the named day. */
  isAfterMidnight: boolean;
}

const DAY = 24 * 60;

/** The parts of the day that stand beside the hour decide; those of the whole text only where none does. */
function readClock(clock: ClockTime, partsOfText: PartsOfDay): DueTime | null {
  const { hour, minute, meridiem, beside } = clock;
  const fits = (value: number, least: number, most: number) =>
    Number.isInteger(value) && value >= least && value <= most;
  if (!fits(hour, 0, 23) || !fits(minute, -59, 59)) return null;
  if (meridiem !== undefined && !fits(hour, 1, 12)) return null;

  const parts = beside === '' ? partsOfText : findPartsOfDay(beside);
  const isOtherHalf = parts.afternoon || parts.noon || parts.evening || meridiem === 'pm';
  const isNightly = parts.night && !isOtherHalf && (hour === 12 || fits(hour, 1, 4));
  const isLate = parts.afternoon || parts.evening || parts.night || parts.pm;
  // Noon begins in the morning: «۱۱ ظهر».
  const half = meridiem ?? (isLate || (parts.noon && hour < 10) ? 'pm' : parts.morning ? 'am' : '');
  const isHigher = half === 'pm' && hour >= 1 && hour < 12;
  const inDay = isHigher ? hour + 12 : half === 'am' && hour === 12 ? 0 : hour;
  // In "quarter to twelve" the minutes lead back over the hour.
  const minutes = (isNightly ? DAY + (hour % 12) * 60 : inDay * 60) + minute;
  return {
    hour: Math.floor((minutes + DAY) / 60) % 24,
    minute: (minutes + DAY) % 60,
    isAfterMidnight: minutes >= DAY,
  };
}

function usualHour(parts: PartsOfDay): number | null {
  if (parts.noon) return 12;
  if (parts.afternoon) return 17;
  if (parts.evening) return 19;
  if (parts.night || parts.pm) return 21;
  return parts.morning ? 9 : null;
}

/** Whether an hour is one of the morning or of the afternoon by its own words. */
const saysHalf = ({ meridiem, beside, hour }: ClockTime) =>
  meridiem !== undefined || beside !== '' || hour > 12;

const endOfSentence = /(?<!\b(?:dr|mrs?|ms))[.!;؛] /;
const endOfClause = /[.!,;،؛] | (?:to|that|که|بنداز) /;

/** What is said together with the hour: "lunch on Friday, at 1 pm", but not "closes at 6 pm, call me tomorrow". */
function wordsAround({ start, end }: ClockTime, text: string): string {
  const before = text.slice(0, start).replace(/[.!,;،؛ ]+$/, '');
  const [after = ''] = text.slice(end).split(endOfClause, 1);
  return `${before.split(endOfSentence).at(-1)} ${text.slice(start, end)}${after}`;
}

/** Whether the words leave the hour open, or half of the day. */
function isOpenTime(clock: ClockTime | null, parts: PartsOfDay, sameTime: boolean): boolean {
  if (clock !== null) return clock.isUnsure || !saysHalf(clock);
  const { afternoon, noon, morning, evening, night, pm } = parts;
  const named = [afternoon, noon, morning, evening, night || pm].filter(Boolean).length;
  return !sameTime && (named !== 1 || afternoon || morning);
}

function parse(text: string, now: Date, timezone?: string): ReminderIntent | null {
  const request = normalizeRequest(text);
  if (!asksForAction(request)) return null;
  const zone = timezone ?? deviceTimezone();
  const intent = (due: Date, confidence: number, needsTimeConfirmation: boolean) => ({
    title: cutText(text.trim(), LONGEST_TITLE),
    dueAt: due.toISOString(),
    timezone: zone,
    confidence,
    needsTimeConfirmation,
  });

  const clock = findClockTime(request);
  const found = findReminderDay(request, now, zone, clock !== null);
  if (found === null) return null;
  if ('instant' in found) {
    return intent(found.instant, 0.95, isVague(request) || speaksOfPast(request));
  }

  const { day, isFixed } = found;
  const near = clock && findReminderDay(wordsAround(clock, request), now, zone, true);
  const isOfOtherDay = near !== null && 'day' in near && near.day.getTime() !== day.getTime();
  const parts = findPartsOfDay(request);
  const sameTime = isSameTime(request);
  const hourOfPart = usualHour(parts);
  if (!isFixed && clock === null && hourOfPart === null) return null;

  const usual = sameTime ? zonedDateParts(now, zone) : { hour: 9, minute: 0 };
  const time =
    clock === null
      ? { hour: hourOfPart ?? usual.hour, minute: usual.minute, isAfterMidnight: false }
      : readClock(clock, parts);
  if (time === null) return null;

  const dueOn = (date: Date, hour = time.hour) =>
    zonedWallTimeToInstant(
      date.getUTCFullYear(),
      date.getUTCMonth() + 1,
      date.getUTCDate(),
      hour,
      time.minute,
      zone,
    );
  let due = dueOn(isFixed && time.isAfterMidnight ? addDays(day, 1) : day);
  const isOver = speaksOfPast(request);
  if (due !== null && due <= now && !isOver) {
    if (!isFixed) due = dueOn(addDays(day, 1));
    // In the morning, "today at 3" is the afternoon.
    else if (clock && !saysHalf(clock) && !parts.morning && time.hour < 12) {
      due = dueOn(day, time.hour + 12);
    }
  }
  if (due === null || due <= now) return null;
  const mayMeanOther =
    found.isUnsure ||
    isOfOtherDay ||
    time.isAfterMidnight ||
    isOver ||
    isVague(request) ||
    mayMeanOtherZone(request) ||
    (clock === null && !sameTime && mayNameHour(request));
  return intent(
    due,
    clock === null ? 0.85 : 0.96,
    mayMeanOther || isOpenTime(clock, parts, sameTime),
  );
}

/** The hour that a text names, on a day that is known from elsewhere; null when it names none. */
export function onDayAtWrittenHour(
  text: string,
  day: Date,
  timezone: string,
): Pick<ReminderIntent, 'dueAt' | 'needsTimeConfirmation'> | null {
  const request = normalizeRequest(text);
  const clock = findClockTime(request);
  const parts = findPartsOfDay(request);
  const time = clock && readClock(clock, parts);
  if (!time) return null;
  const { year, month, day: date } = zonedDateParts(day, timezone);
  const { hour, minute, isAfterMidnight } = time;
  const nights = isAfterMidnight ? 1 : 0;
  const due = zonedWallTimeToInstant(year, month, date + nights, hour, minute, timezone);
  return (
    due && {
      dueAt: due.toISOString(),
      needsTimeConfirmation: isAfterMidnight || isOpenTime(clock, parts, false),
    }
  );
}

/** What a text asks to be done, and when. Null when it asks for nothing, or for no time that can be told. */
export function parseReminderIntent(
  text: string,
  { now = new Date(), timezone }: ReminderOptions = {},
): ReminderIntent | null {
  if (text === '' || text.length > LONGEST_TEXT || Number.isNaN(now.getTime())) return null;
  try {
    return parse(text, now, timezone);
  } catch (error) {
    // Zones that the platform does not know, and years that its calendars do not have.
    if (error instanceof RangeError) return null;
    throw error;
  }
}
