import { dateFormatter } from '@/lib/dateFormatter';

/** Plain calendar dates are kept as midnight UTC of their day, so that no change of the clocks moves them. */

interface WallTime {
  year: number;
  /** 1 to 12 */
  month: number;
  day: number;
  hour: number;
  minute: number;
}

function numbersOf(date: Date, calendar: string, timeZone: string): Record<string, number> {
  const formatter = dateFormatter(`en-u-ca-${calendar}-nu-latn`, {
    timeZone,
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
    hourCycle: 'h23',
  });
  return Object.fromEntries(
    formatter.formatToParts(date).map(({ type, value }) => [type, Number.parseInt(value, 10)]),
  );
}

/** Fails for a zone that the platform does not know. */
export function zonedDateParts(instant: Date, zone: string): WallTime {
  const {
    year = 0,
    month = 0,
    day = 0,
    hour = 0,
    minute = 0,
  } = numbersOf(instant, 'gregory', zone);
  return { year, month, day, hour, minute };
}

const asUtc = ({ year, month, day, hour, minute }: WallTime) =>
  Date.UTC(year, month - 1, day, hour, minute);

/** Null for a time that the clocks of the zone skip. */
export function zonedWallTimeToInstant(
  year: number,
  month: number,
  day: number,
  hour: number,
  minute: number,
  zone: string,
): Date | null {
  const wanted = Date.UTC(year, month - 1, day, hour, minute);
  let guess = wanted;
  for (let pass = 0; pass < 4; pass += 1) {
    const shift = wanted - asUtc(zonedDateParts(new Date(guess), zone));
    if (shift === 0) return new Date(guess);
    guess += shift;
  }
  return asUtc(zonedDateParts(new Date(guess), zone)) === wanted ? new Date(guess) : null;
}

interface JalaliDate {
  year: number;
  /** 1 to 12 */
  month: number;
  day: number;
}

/** The Solar Hijri date of the day that the date has in UTC. */
export function jalaliDateOf(date: Date): JalaliDate {
  const { year = 0, month = 0, day = 0 } = numbersOf(date, 'persian', 'UTC');
  return { year, month, day };
}

/** Null for a date that does not exist. */
export function jalaliToGregorian(year: number, month: number, day: number): Date | null {
  if (month < 1 || month > 12 || day < 1 || day > 31) return null;
  // The year begins near 21 March, and six of its months have a day more than is counted here.
  const estimate = 21 + (month - 1) * 30 + day - 1;
  for (let offset = -4; offset <= 12; offset += 1) {
    const date = new Date(Date.UTC(year + 621, 2, estimate + offset));
    const found = jalaliDateOf(date);
    if (found.year === year && found.month === month && found.day === day) return date;
  }
  return null;
}

export function addDays(date: Date, days: number): Date {
  return new Date(date.getTime() + days * 86_400_000);
}

/** The same day of a later month, or the last one that the month has. */
export function addCalendarMonths(date: Date, months: number, persian: boolean): Date {
  const from = persian
    ? jalaliDateOf(date)
    : { year: date.getUTCFullYear(), month: date.getUTCMonth() + 1, day: date.getUTCDate() };
  const index = from.year * 12 + from.month - 1 + months;
  const year = Math.floor(index / 12);
  const month = (index % 12) + 1;
  if (!persian) {
    const lastDay = new Date(Date.UTC(year, month, 0)).getUTCDate();
    return new Date(Date.UTC(year, month - 1, Math.min(from.day, lastDay)));
  }
  for (let { day } = from; day > 28; day -= 1) {
    const found = jalaliToGregorian(year, month, day);
    if (found !== null) return found;
  }
  const found = jalaliToGregorian(year, month, Math.min(from.day, 28));
  if (found === null) throw new RangeError('This year lies outside the calendar.');
  return found;
}
