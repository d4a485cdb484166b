import { addDays, jalaliDateOf, jalaliToGregorian, zonedDateParts } from './calendars';
import { findDaysOfMonth, nextDayOfMonth, persianOrdinal, readOrdinal } from './dayOfMonth';
import { type Distance, findDistances, goDistances } from './distances';
import { numberPattern, persianMonthNames, readReminderNumber, wholeWord } from './reminderWords';
import { namesUnreadableDate } from './unreadableDates';

interface ReminderDay {
  /** Midnight UTC of the calendar day. */
  day: Date;
  /** False when the text names no day: it may then be moved to the next one. */
  isFixed: boolean;
  /** Another day of the text may be meant. */
  isUnsure: boolean;
}

/** A moment by itself, a day that still needs its time, or null for what does not exist or cannot be read. */
type FoundDay = { instant: Date } | ReminderDay | null;

const numericDate = /(?<!\d)(\d{4})[-/](\d{1,2})[-/](\d{1,2})(?!\d)/;

function readNumericDate([, ...figures]: RegExpExecArray): Date | null {
  const [year = 0, month = 0, day = 0] = figures.map(Number);
  if (year >= 1300 && year <= 1600) return jalaliToGregorian(year, month, day);
  const date = new Date(Date.UTC(year, month - 1, day));
  const exists = date.getUTCMonth() === month - 1 && date.getUTCDate() === day;
  return exists ? date : null;
}

const persianMonthPhrase = new RegExp(
  String.raw`(?<![\p{L}\p{N}]|ساعت )(${persianOrdinal}|${numberPattern}) (${persianMonthNames.join('|')})(?: ?ماه)?ه?(?!\p{L})(?: (?:سال )?(\d{4})(?!\d))?`,
  'u',
);
const nextYear = /سال ?(?:دیگه|دیگر|بعد|آینده|اینده)/;

function readPersianMonth(match: RegExpExecArray, text: string, today: Date): Date | null {
  const [, dayWords = '', monthName = '', writtenYear] = match;
  const day = readOrdinal(dayWords);
  const month = persianMonthNames.indexOf(monthName) + 1;
  if (writtenYear !== undefined) return jalaliToGregorian(Number(writtenYear), month, day);
  const { year } = jalaliDateOf(today);
  if (nextYear.test(text)) return jalaliToGregorian(year + 1, month, day);
  const date = jalaliToGregorian(year, month, day);
  return date !== null && date < today ? jalaliToGregorian(year + 1, month, day) : date;
}

const halfHour =
  /(?:(?<!\p{L})(?:نیم|نصف)|(?<!\d)1\/2) ?ساعت ?(?:دیگه|بعد(?! از))|(?<!\p{L})(?:in half an hour|half an hour (?:later|from now))(?!\p{L})/u;
// "An hour and a quarter later" is another time.
const quarterHour =
  /(?<!(?:سه|دو|و|\d) ?)ربع ?(?:ساعت ?)?(?:دیگه|بعد(?! از))|(?<!\p{L})1 ?ربع ?(?:ساعت ?)?(?:دیگه|بعد(?! از))/u;
const threeQuarters = /(?<!\p{L}|و )(?:سه|3) ?ربع ?(?:ساعت ?)?(?:دیگه|بعد(?! از))/u;
const bareMinutes = wholeWord('half an hour|15 minutes');

/** "Two weeks from Friday", "a day before the exam", "in a few days": another day is meant than the one named, or today. */
const countedFromElsewhere =
  /(?<!\p{L})(?:the (?:night|evening|morning) (?:before|after)|(?:days?|weeks?|months?) (?:from(?! now)|after(?! tomorrow)|before)|in (?:a|the next) (?:couple|few)(?: of)? (?:days|weeks|months)|(?:روز|هفته|ماه) (?:بعد|پس|قبل|پیش) از|بعد از (?:این|همین) (?:\p{L}+ ?)?(?:شنبه|جمعه))(?!\p{L})/u;
/** "An hour before the meeting at 3." */
const hoursFromElsewhere =
  /(?<!\p{L})(?:(?:hours?|minutes?|mins?) (?:from(?! now)|after|before)|(?:ساعت|دقیقه|ربع) (?:(?:بعد|پس|پیش) از|قبل))/u;

/** «جلسه شنبه» ends in no "Tuesday", and «ساعت سه شنبه» is an hour of Saturday. */
const weekdayPattern = new RegExp(
  [
    String.raw`(?<!\p{L}|\d|ساعت )(?<number>یک|دو|سه|چهار|پنج|[1-5]) ?شنبه`,
    '(?<saturday>شنبه)',
    String.raw`(?<friday>جمعه|آخر (?:این |همین )?هفته|\bend of (?:the |next )?week\b)`,
    String.raw`\b(?<english>sun|mon|tues|wednes|thurs|fri|satur)days?\b`,
  ].join('|'),
  'gu',
);
const englishDays = ['sun', 'mon', 'tues', 'wednes', 'thurs', 'fri', 'satur'];

/** From 0 for Sunday to 6 for Saturday. */
function findWeekdays(text: string): number[] {
  return Array.from(text.matchAll(weekdayPattern), ({ groups = {} }) => {
    const { number, saturday, friday, english = '' } = groups;
    if (friday) return 5;
    if (saturday) return 6;
    return number ? readReminderNumber(number) - 1 : englishDays.indexOf(english);
  });
}

function findNamedDays(text: string): number[] {
  const others = text.replace(/پس ?فردا|day after tomorrow/g, '');
  return [
    ...(others === text ? [] : [2]),
    ...(/فردا|tomorrow/.test(others) ? [1] : []),
    ...(/امروز|(?<!\p{L})today(?!\p{L})/u.test(others) ? [0] : []),
  ];
}

/** No day by itself: it may go on after midnight. Beside "tomorrow" it is another one. */
const tonight = /(?<!\p{L})(?:امشب|tonight)(?!\p{L})/u;

const nextWeekday = /next |days? from now|(?:شنبه|جمعه) ?(?:دیگه|دیگر|بعدی|بعد(?! از)|آینده|اینده)/;

const englishDay = '(?:(?:sun|mon|tues|wednes|thurs|fri|satur)day|today|tomorrow)';
/** "A week on Tuesday" and "Tuesday week", but not "twice a week on Tuesday". */
const weeksOnDay = new RegExp(
  String.raw`\b(?:(?<!\b(?:in|for|once|twice|times|days?|hours?|class|classes) )(?<count>${numberPattern}) weeks? (?:on )?${englishDay}|${englishDay} week)\b(?! \d)`,
);

/** "Two Sundays from now", «دو تا جمعه دیگه» */
const countedWeekday = new RegExp(
  [
    String.raw`\b(?<english>${numberPattern}) (?:sun|mon|tues|wednes|thurs|fri|satur)days? from now\b`,
    String.raw`(?<!\p{L}|ساعت )(?<persian>${numberPattern}) (?:جمعه|تا (?:(?:یک|دو|سه|چهار|پنج|[1-5]) ?)?(?:شنبه|جمعه)) ?(?:دیگه|دیگر|بعد(?! از)|آینده|اینده)`,
  ].join('|'),
  'u',
);

/** How many weeks after the first such day another one is meant. */
function findWeeksOnDay(text: string): number {
  const { english, persian } = countedWeekday.exec(text)?.groups ?? {};
  const count = english ?? persian;
  if (count !== undefined) return readReminderNumber(count) - 1;
  const found = weeksOnDay.exec(text);
  return found === null ? 0 : readReminderNumber(found.groups?.count ?? 'one');
}

/** Days from today to a weekday, in the given week from now if the text says one. */
function daysUntil(weekday: number, today: number, text: string, weeks: Distance | undefined) {
  // The Persian week begins on Saturday, the English one on Monday.
  const isPersian = weeks === undefined ? /\p{Script=Arabic}/u.test(text) : weeks.unit === 'هفته';
  const first = isPersian ? 6 : 1;
  const inNextWeek = 7 - ((today - first + 7) % 7) + ((weekday - first + 7) % 7);
  if (weeks !== undefined) return { days: inNextWeek + (weeks.count - 1) * 7, isUnsure: false };
  const days = (weekday - today + 7) % 7;
  if (!nextWeekday.test(text)) return { days, isUnsure: false };
  // On a Wednesday, "next Friday" is the one after two days for some, and a week later for others.
  return { days: days || 7, isUnsure: (days || 7) !== inNextWeek };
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
  const named = findNamedDays(text);
  const weekdays = findWeekdays(text);
  const fixed = (found: Date | null, isUnsure = hoursFromElsewhere.test(text)): FoundDay =>
    found && {
      day: found,
      isFixed: true,
      isUnsure:
        isUnsure ||
        (tonight.test(text) && found > today) ||
        named.some((days) => addDays(today, days).getTime() !== found.getTime()) ||
        weekdays.some((weekday) => weekday !== found.getUTCDay()),
    };

  const figures = numericDate.exec(text);
  if (figures !== null) return fixed(readNumericDate(figures));
  const persianMonth = persianMonthPhrase.exec(text);
  if (persianMonth !== null) return fixed(readPersianMonth(persianMonth, text, today));

  const daysOfMonth = findDaysOfMonth(text);
  const inMinutes = (minutes: number) => ({ instant: new Date(now.getTime() + minutes * 60_000) });
  const distances = findDistances(text);
  const weeks = distances.find(({ unit }) => /^(?:هفته|week)/.test(unit));
  // "Next week on Monday" is read with its weekday.
  const isWeekOfDay = weeks !== undefined && distances.length === 1 && weekdays.length > 0;
  if (distances.length > 0 && !isWeekOfDay) {
    const found = goDistances(distances, now, today);
    if (found === null || 'instant' in found) return found;
    if (namesUnreadableDate(text) || daysOfMonth.length > 0) return null;
    // "Next week at 5 pm" leaves its day open.
    const isLoose = distances.some(({ unit }) => !/^(?:روز|day)/.test(unit));
    return fixed(found, isLoose || undefined);
  }
  if (halfHour.test(text)) return inMinutes(30);
  if (quarterHour.test(text)) return inMinutes(15);
  if (threeQuarters.test(text)) return inMinutes(45);
  if (countedFromElsewhere.test(text)) return null;

  // Beside a day or an hour, "15 minutes" say how long something takes.
  const minutes = bareMinutes.exec(text)?.[0];
  const [days] = named;
  if (minutes !== undefined && days === undefined && weekdays.length === 0 && !hasClockTime) {
    return inMinutes(minutes === '15 minutes' ? 15 : 30);
  }
  const weeksLater = findWeeksOnDay(text) * 7;
  if (days !== undefined) return fixed(addDays(today, days + weeksLater));
  if (namesUnreadableDate(text)) return null;
  const [dayOfMonth] = daysOfMonth;
  if (dayOfMonth !== undefined) {
    const found = nextDayOfMonth(dayOfMonth, today);
    // It may be of another month or calendar, unless its weekday is named and fits.
    const isSure = daysOfMonth.length === 1 && weekdays.length > 0;
    return fixed(found, !isSure || undefined);
  }
  if (weekdays.length > 0) {
    const until = daysUntil(Math.min(...weekdays), today.getUTCDay(), text, weeks);
    return fixed(addDays(today, until.days + weeksLater), until.isUnsure || undefined);
  }
  return { day: today, isFixed: false, isUnsure: hoursFromElsewhere.test(text) };
}
