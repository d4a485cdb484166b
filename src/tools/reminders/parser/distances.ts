import { addCalendarMonths, addDays } from './calendars';
import { numberPattern, readReminderNumber } from './reminderWords';

const units = 'دقیقه|ساعت|روز|هفته|ماه|سال|minutes?|mins?|hours?|hrs?|days?|weeks?|months?|years?';
// "Two days after the meeting" does not count from now.
const later = '(?:دیگه|دیگر|بعد(?! از)|آینده|اینده|later|from now)';

const half = ' و نیم| and a half';
const quarter = ' و (?:(?:یک|یه|1) )?ربع| and a quarter';
const amount = `(?:${numberPattern})(?:${half})? ?(?:${units})(?:${half}|${quarter})?`;
const amounts = `${amount}(?:(?: و| and|,|،)? ${amount})?`;
/** The twenty of "an hour and twenty". */
const bareMinutes = `(?<=hours?|hrs?|ساعت) (?:و|and) (?:${numberPattern})`;

/** "Half an hour later" is no hour, and "1/5 hours" are no five. */
const relativePhrase = new RegExp(
  String.raw`(?<![\p{L}\p{N}])(?<!\d[.,/]|half )(?:` +
    [
      `(?<before>${amounts}(?:${bareMinutes})?) ?${later}`,
      `(?:in|بعد از) (?<after>${amounts}(?:${bareMinutes}(?! ?[\\p{L}\\p{N}]))?)`,
      `(?<persianNext>روز|هفته|ماه|سال) ?${later}`,
      'next (?<englishNext>day|week|month|year)',
    ].join('|') +
    String.raw`)(?!\p{L})`,
  'u',
);
const eachAmount = new RegExp(
  String.raw`(?<!\p{L})(${numberPattern})(?:(${half})? ?(${units})(?:(${half})|(${quarter}))?|(?!\p{L}))`,
  'gu',
);

const vagueAmount = new RegExp(
  String.raw`(?<![\p{L}\p{N}])(?:یکی|${numberPattern})(?: | ?(?:-|–|تا|یا|to|or) ?)${amount}`,
  'u',
);

const orMore = /(?<!\p{L})an? (?:minute|hour|day|week|month) or (?:two|so)(?!\p{L})/u;

/** "In an hour and 20 people will come" */
const maybeMinutes = new RegExp(
  `${bareMinutes}(?! ?(?:و|and|${units}|${later}))(?<!(?:and|و) (?:an?|یک|یه|نیم)) \\p{L}`,
  'u',
);

/** "2 or 3 hours", «یکی دو ساعت», "an hour or two" */
export const isVague = (text: string) =>
  [vagueAmount, orMore, maybeMinutes].some((pattern) => pattern.test(text));

export interface Distance {
  count: number;
  unit: string;
}

/** "In one hour and 20 minutes" are two distances, one after the other. */
export function findDistances(text: string): Distance[] {
  const groups = relativePhrase.exec(text)?.groups;
  if (groups === undefined) return [];
  const { before, after, persianNext, englishNext } = groups;
  const next = persianNext ?? englishNext;
  if (next !== undefined) return [{ count: 1, unit: next }];
  const found = (before ?? after ?? '').matchAll(eachAmount);
  return Array.from(
    found,
    ([, count = '', halfBefore, unit = 'minutes', halfAfter, quarterAfter]) => ({
      count: readReminderNumber(count) + (halfBefore || halfAfter ? 0.5 : quarterAfter ? 0.25 : 0),
      unit,
    }),
  );
}

function addDistance(day: Date, { count, unit }: Distance): Date | null {
  if (!Number.isInteger(count)) return null;
  if (/^(?:ماه|month)/.test(unit)) return addCalendarMonths(day, count, unit === 'ماه');
  if (/^(?:سال|year)/.test(unit)) return addCalendarMonths(day, count * 12, unit === 'سال');
  return addDays(day, /^(?:هفته|week)/.test(unit) ? count * 7 : count);
}

/** A moment where minutes or hours are counted, else a day. */
export function goDistances(distances: readonly Distance[], now: Date, today: Date) {
  let day = today;
  let minutes = 0;
  for (const distance of distances) {
    const { count, unit } = distance;
    if (!(count > 0 && count <= 10_000)) return null;
    if (/^(?:دقیقه|min)/.test(unit)) minutes += count;
    else if (/^(?:ساعت|h)/.test(unit)) minutes += count * 60;
    else {
      const next = addDistance(day, distance);
      if (next === null) return null;
      day = next;
    }
  }
  if (minutes === 0) return day;
  return { instant: new Date(now.getTime() + day.getTime() - today.getTime() + minutes * 60_000) };
}
