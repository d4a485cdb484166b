/*
 * Finds the future moment that an English or Persian text names and returns it as an ISO time.
 * findMoment first looks for a span such as "in 2 hours", which needs no calendar. Otherwise it
 * reads a day and an hour separately and joins them on the wall clock of the writer's zone. Wall
 * times are held as if they were UTC, so they must pass through fromWallClock before they are
 * compared with now.
 */
import { asciiDigits } from '../../../src/lib/asciiDigits.ts';
import { plain } from './text.ts';

interface Moment {
  dueAt: string;
  /** Whether the text names a time of day, not only a day. */
  hasTime: boolean;
}

const DAY = 86_400_000;
const weekdays = [
  /\bsunday\b|یک ?شنبه/u,
  /\bmonday\b|دو ?شنبه/u,
  /\btuesday\b|سه ?شنبه/u,
  /\bwednesday\b|چهار ?شنبه/u,
  /\bthursday\b|پنج ?شنبه/u,
  /\bfriday\b|جمعه/u,
  // Last: its Persian name ends the names of the others.
  /\bsaturday\b|شنبه/u,
];

/** The clock of the zone, as if it stood in UTC. */
function wallClock(time: number, timezone: string): number {
  // With h23 midnight is hour 0; as hour 24 it would make Date.UTC roll into the next day. Seconds
  // are not asked for, so the result falls on a whole minute.
  const parts = new Intl.DateTimeFormat('en-US', {
    timeZone: timezone,
    hourCycle: 'h23',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
  }).formatToParts(time);
  const part = (type: string) => Number(parts.find((found) => found.type === type)?.value);
  return Date.UTC(part('year'), part('month') - 1, part('day'), part('hour'), part('minute'));
}

/**
 * Corrects a first guess by the zone's offset. For 09:00 at UTC+3:30, the guess 09:00Z shows 12:30
 * there, so 3:30 is taken off, giving 05:30Z.
 */
function fromWallClock(wall: number, timezone: string): number {
  let time = wall;
  // The second pass counts where the clocks change in between.
  for (let pass = 0; pass < 2; pass += 1) time += wall - wallClock(time, timezone);
  return time;
}

function daysAhead(text: string, today: number): number | null {
  // Must come before the test for "tomorrow", which this phrase contains in both languages.
  if (/day after tomorrow|پس ?فردا/u.test(text)) return 2;
  if (/\btomorrow\b|فردا/u.test(text)) return 1;
  if (/\b(today|tonight|this evening)\b|امروز|امشب/u.test(text)) return 0;
  const weekday = weekdays.findIndex((name) => name.test(text));
  // On a Wednesday (3), "monday" (1) gives (1 - 3 + 7) % 7 = 5 days. Today's own name gives 0,
  // which becomes 7: a week from now.
  if (weekday >= 0) return (weekday - today + 7) % 7 || 7;
  return /\bnext week\b|هفته ?(ی )?(بعد|آینده|دیگه|دیگر)/u.test(text) ? 7 : null;
}

function hourIn(text: string): number | null {
  const found =
    /(?:\bat|ساعت) (\d{1,2})(?::(\d\d))?|\b(\d{1,2})(?::(\d\d))? ?(?=[ap]m\b)|\b(\d{1,2}):(\d\d)\b/u.exec(
      text,
    );
  const isLate = /\d ?pm\b|عصر|شب|بعد ?از ?ظهر|\b(evening|afternoon|tonight)\b/u.test(text);
  if (found === null) {
    if (/\bnoon\b|(^| )ظهر/u.test(text)) return 12;
    return /\b(tonight|evening)\b|امشب/u.test(text) ? 20 : null;
  }
  // Each of the three alternatives in the pattern fills its own pair of groups, so the first
  // defined one is the match.
  const hour = Number(found[1] ?? found[3] ?? found[5]);
  const minute = Number(found[2] ?? found[4] ?? found[6] ?? 0);
  if (hour > 23 || minute > 59) return null;
  // The result is a fraction of hours: "at 5:30 pm" gives 5 + 12 + 0.5 = 17.5. Noon stays 12
  // because hours from 12 up are not shifted.
  return (isLate && hour < 12 ? hour + 12 : hour) + minute / 60;
}

/** The moment ahead that a text speaks of, read where and when it was written. */
export function findMoment(source: string, now: number, timezone: string): Moment | null {
  const text = plain(source)
    .replace(/[۰-۹٠-٩]/g, asciiDigits)
    .replace(/\s+/g, ' ');
  const soon = /\bin (\d{1,5}) (minute|hour)|\b(\d{1,5}) (دقیقه|ساعت) (دیگه|دیگر|بعد)/u.exec(text);
  if (soon !== null) {
    // The unit is read from the matched words, so an hour mentioned elsewhere in the text does not
    // count.
    const unit = /hour|ساعت/u.test(soon[0]) ? 3_600_000 : 60_000;
    const dueAt = now + Number(soon[1] ?? soon[3]) * unit;
    return { dueAt: new Date(dueAt).toISOString(), hasTime: true };
  }
  const wall = wallClock(now, timezone);
  const days = daysAhead(text, new Date(wall).getUTCDay());
  const hour = hourIn(text);
  if (days === null && hour === null) return null;
  const midnight = wall - (wall % DAY);
  // A day without an hour is taken as nine in the morning, and hasTime then tells the caller that
  // the hour was not in the text.
  const due = (ahead: number) =>
    fromWallClock(midnight + ahead * DAY + (hour ?? 9) * 3_600_000, timezone);
  let time = due(days ?? 0);
  // A bare hour that has passed moves to tomorrow: "at 8" written at 10:00 means the next day. A
  // named day is not moved, and gives null once its time is over.
  if (time <= now && days === null) time = due(1);
  return time > now ? { dueAt: new Date(time).toISOString(), hasTime: hour !== null } : null;
}
