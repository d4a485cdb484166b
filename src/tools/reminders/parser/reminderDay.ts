import {
  addCalendarMonths,
  addDays,
  jalaliDateOf,
  jalaliToGregorian,
  zonedDateParts,
} from './calendars';
import { numberPattern, persianMonthNames, readReminderNumber, wholeWord } from './reminderWords';
import { namesUnreadableDate } from './unreadableDates';

interface ReminderDay {
  /** Midnight UTC of the calendar day. */
  day: Date;
  /** False when the text names no day: it may then be moved to the next one. */
  isFixed: boolean;
}

/** A moment by itself, a day that still needs its time, or null for what does not exist or cannot be read. */
type FoundDay = { instant: Date } | ReminderDay | null;

const fixed = (day: Date | null): FoundDay => day && { day, isFixed: true };

const numericDate = /(?<!\d)(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?!\d)/;

function readNumericDate([, ...figures]: RegExpExecArray): Date | null {
  const [year = 0, month = 0, day = 0] = figures.map(Number);
  if (year >= 1300 && year <= 1600) return jalaliToGregorian(year, month, day);
  const date = new Date(Date.UTC(year, month - 1, day));
  const exists = date.getUTCMonth() === month - 1 && date.getUTCDate() === day;
  return exists ? date : null;
}

const persianMonthPhrase = new RegExp(
  String.raw`(?<![\p{L}\p{N}])(${numberPattern}) (${persianMonthNames.join('|')})(?: ?ماه)?(?!\p{L})(?: (?:سال )?(\d{4})(?!\d))?`,
  'u',
);
const nextYear = /سال ?(?:دیگه|دیگر|بعد|آینده|اینده)/;

function readPersianMonth(match: RegExpExecArray, text: string, today: Date): Date | null {
  const [, dayWords = '', monthName = '', writtenYear] = match;
  const day = readReminderNumber(dayWords);
  const month = persianMonthNames.indexOf(monthName) + 1;
  if (writtenYear !== undefined) return jalaliToGregorian(Number(writtenYear), month, day);
  const { year } = jalaliDateOf(today);
  if (nextYear.test(text)) return jalaliToGregorian(year + 1, month, day);
  const date = jalaliToGregorian(year, month, day);
  return date !== null && date < today ? jalaliToGregorian(year + 1, month, day) : date;
}

const units = 'دقیقه|ساعت|روز|هفته|ماه|سال|minutes?|mins?|hours?|hrs?|days?|weeks?|months?|years?';
// "Two days after the meeting" does not count from now.
const later = '(?:دیگه|دیگر|بعد(?! از)|آینده|اینده|later|from now)';

/** "Half an hour later" is no hour, and "1/5 hours" are no five. */
const relativePhrase = new RegExp(
  String.raw`(?<![\p{L}\p{N}])(?<!\d[.,/]|half )(?:` +
    [
      `(?<count>${numberPattern}) ?(?<unit>${units})(?<half> و نیم| and a half)? ?${later}`,
      `(?:in|بعد از) (?<inCount>${numberPattern}) ?(?<inUnit>${units})(?<inHalf> و نیم| and a half)?`,
      `(?<persianNext>روز|هفته|ماه|سال) ?${later}`,
      'next (?<englishNext>day|week|month|year)',
    ].join('|') +
    String.raw`)(?!\p{L})`,
  'u',
);

const persianWeekday = /شنبه|جمعه/;
const englishWeekday = wholeWord('sunday|monday|tuesday|wednesday|thursday|friday|saturday');

const namesWeekday = (text: string) => persianWeekday.test(text) || englishWeekday.test(text);

interface Distance {
  count: number;
  unit: string;
}

function findDistance(text: string): Distance | null {
  const groups = relativePhrase.exec(text)?.groups;
  if (groups === undefined) return null;
  const { count, unit, half, inCount, inUnit, inHalf, persianNext, englishNext } = groups;
  const nextUnit = persianNext ?? englishNext;
  if (nextUnit !== undefined) {
    // "Next week on Monday" is read with its weekday.
    const isWeek = nextUnit === 'هفته' || nextUnit === 'week';
    return isWeek && namesWeekday(text) ? null : { count: 1, unit: nextUnit };
  }
  const isHalfMore = (half ?? inHalf) !== undefined;
  return {
    count: readReminderNumber(count ?? inCount ?? '') + (isHalfMore ? 0.5 : 0),
    unit: unit ?? inUnit ?? '',
  };
}

function goDistance({ count, unit }: Distance, now: Date, today: Date): FoundDay {
  if (!(count > 0 && count <= 10_000)) return null;
  const minutes = /^(?:دقیقه|min)/.test(unit) ? 1 : /^(?:ساعت|h)/.test(unit) ? 60 : null;
  if (minutes !== null) return { instant: new Date(now.getTime() + count * minutes * 60_000) };
  if (!Number.isInteger(count)) return null;
  if (/^(?:ماه|month)/.test(unit)) return fixed(addCalendarMonths(today, count, unit === 'ماه'));
  if (/^(?:سال|year)/.test(unit)) {
    return fixed(addCalendarMonths(today, count * 12, unit === 'سال'));
  }
  return fixed(addDays(today, /^(?:هفته|week)/.test(unit) ? count * 7 : count));
}

const halfHour =
  /(?:(?<!\p{L})(?:نیم|نصف)|(?<!\d)1\/2) ?ساعت ?(?:دیگه|بعد(?! از))|(?<!\p{L})(?:in half an hour|half an hour (?:later|from now))(?!\p{L})/u;
// "Three quarters later" and "an hour and a quarter later" are other times.
const quarterHour =
  /(?<!(?:سه|دو|و|\d) ?)ربع ?(?:دیگه|بعد(?! از))|(?<!\p{L})1 ?ربع ?(?:دیگه|بعد(?! از))/u;
const bareMinutes = wholeWord('half an hour|15 minutes');

const weekdays: readonly (readonly [number, RegExp])[] = [
  [0, /یک ?شنبه/],
  [1, /دو ?شنبه/],
  [2, /سه ?شنبه/],
  [3, /چهار ?شنبه/],
  [4, /پنج ?شنبه/],
  [5, /جمعه|آخر هفته/],
  [6, /شنبه/],
];
const englishWeekdays = [
  'sunday',
  'monday',
  'tuesday',
  'wednesday',
  'thursday',
  'friday|end of (?:the )?week',
  'saturday',
].map(wholeWord);

function findWeekday(text: string): number | undefined {
  return weekdays.find(
    ([weekday, persian]) => persian.test(text) || englishWeekdays[weekday]?.test(text),
  )?.[0];
}

const persianNextWeek = /هفته ?(?:دیگه|دیگر|بعد|آینده|اینده)/;
const englishNextWeek = wholeWord('next week');

/** Days from today to a weekday; the Persian week begins on Saturday, the English one on Monday. */
function daysUntil(weekday: number, today: number, text: string): number {
  const after = (first: number) => 7 - ((today - first + 7) % 7) + ((weekday - first + 7) % 7);
  if (persianNextWeek.test(text)) return after(6);
  if (englishNextWeek.test(text)) return after(1);
  const days = (weekday - today + 7) % 7;
  return days === 0 && /next /.test(text) ? 7 : days;
}

/** Which day a normalised text speaks of, as seen at `now` in the zone. */
export function findReminderDay(
  text: string,
  now: Date,
  zone: string,
  hasClockTime: boolean,
): FoundDay {
  const { year, month, day } = zonedDateParts(now, zone);
  const today = new Date(Date.UTC(year, month - 1, day));

  const figures = numericDate.exec(text);
  if (figures !== null) return fixed(readNumericDate(figures));
  const persianMonth = persianMonthPhrase.exec(text);
  if (persianMonth !== null) return fixed(readPersianMonth(persianMonth, text, today));

  const inMinutes = (minutes: number) => ({ instant: new Date(now.getTime() + minutes * 60_000) });
  const distance = findDistance(text);
  if (distance !== null) {
    const found = goDistance(distance, now, today);
    const isDay = found !== null && 'day' in found;
    return isDay && namesUnreadableDate(text) ? null : found;
  }
  if (halfHour.test(text)) return inMinutes(30);
  if (quarterHour.test(text)) return inMinutes(15);

  const named = /پس ?فردا|day after tomorrow/.test(text)
    ? 2
    : /فردا|tomorrow/.test(text)
      ? 1
      : /امروز/.test(text) || wholeWord('today').test(text)
        ? 0
        : null;
  const weekday = findWeekday(text);
  // Beside a day or an hour, "15 minutes" say how long something takes.
  const minutes = bareMinutes.exec(text)?.[0];
  if (minutes !== undefined && named === null && weekday === undefined && !hasClockTime) {
    return inMinutes(minutes === '15 minutes' ? 15 : 30);
  }
  if (named !== null) return fixed(addDays(today, named));
  if (namesUnreadableDate(text)) return null;
  if (weekday !== undefined) {
    return fixed(addDays(today, daysUntil(weekday, today.getUTCDay(), text)));
  }
  return { day: today, isFixed: false };
}
