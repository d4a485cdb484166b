import { findPartsOfDay, midnight, partOfDay, partsBeside } from './partsOfDay';
import {
  hourPattern,
  numberPattern,
  oneOf,
  persianMonthNames,
  readReminderNumber,
  wholeWord,
} from './reminderWords';

/** The time that a normalised text names; all patterns read what `normalizeRequest` returns. */

export interface ClockTime {
  /** As written, before morning or evening count. */
  hour: number;
  /** Below 0 in "quarter to six". */
  minute: number;
  meridiem: 'am' | 'pm' | undefined;
  /** The parts of the day that stand directly beside the hour. */
  beside: string;
  /** It may be no hour, or another one of the text is meant. */
  isUnsure: boolean;
  /** Where it stands in the text. */
  start: number;
  end: number;
}

const free = String.raw`(?<![\p{L}\p{N}_/-])`;
const hour = `(?<hour>${hourPattern})`;
const meridiem = String.raw`(?: ?(?<meridiem>am|pm)(?!\p{L}))?`;
const moreMinutes = `(?: ?و ?(?:نیم|نصف|ربع|${numberPattern}(?: ?دقیقه)?))?`;
const counted = `(?:${oneOf(persianMonthNames)}|نفر|تا|people|of us)`;

/** Those that say most come first: the one found first is meant. */
const clockPatterns = [
  `${free}(?:at )?(?:a )?(?:(?<share>half|quarter)|(?<count>${numberPattern})(?: min(?:ute)?s?|(?= past)|(?<=(?:2[05]|twenty(?:[ -]five)?))(?= to))) (?<way>past|after|to|till|of) ${hour}${meridiem}`,
  // "Half seven" is half past seven for some, and half an hour before it for others.
  `${free}(?:at )?(?<share>half) (?<loose>)${hour}${meridiem}`,
  `${free}(?:ساعت )?(?:(?:(?:یک|یه|1) )?(?<share>ربع)|(?<count>${numberPattern}) ?دقیقه)(?: مونده| مانده)? (?<way>به) (?:ساعت )?${hour}`,
  `(?:ساعت(?! ?(?:یک|یه) ?بار)|${free}(?:at|(?:alarm|reminder|meeting|appointment|booked|scheduled|set) for) ) ?${hour}(?::(?<minute>\\d\\d))?${meridiem}`,
  String.raw`(?<![\p{L}\p{N}_])(?<hour>\d{1,2}):(?<minute>\d\d)(?![\p{N}_])${meridiem}`,
  String.raw`${free}(?<hour>\d{1,2}) ?(?<meridiem>am|pm)(?![\p{L}\p{N}_])`,
  `${free}${hour}(?=${moreMinutes} ${partOfDay})`,
  // The first hour of "2 to 4 pm".
  `${free}${hour}(?= ?(?:to|-|–|and|or|تا|الی|و|یا) ?${hourPattern} ?${partOfDay})`,
  // "Tonight around 8"
  String.raw`(?<=${partOfDay} (?:around |about |by |حدودا?ی? |طرفای? |سر )?)(?<hour>[1-9]|1[0-2])(?<loose>)(?![\p{L}\p{N}.:/-]| ?${counted})`,
  `(?<midnight>${midnight})`,
  // "I get up at 7 am, call me after 8"
  `(?<=(?:after|before|by|بعد از|قبل از) )(?<hour>[1-9]|1[0-2])(?<loose>)(?= ?(?:$|[.,!;،؛] | زنگ | بیا))`,
].map((source) => new RegExp(source, 'gu'));

const shareAfter = /^ ?و ?(?:(نیم|نصف)(?!\p{L})|ربع)/u;
const minutesAfter = new RegExp(String.raw`^ ?و ?(${numberPattern})( ?دقیقه)?(?!\p{L})`, 'u');

/** "And a half", «و ده دقیقه»: the minutes behind an hour, and how much of the text they take. */
function readMinutes(rest: string) {
  const share = shareAfter.exec(rest);
  if (share !== null) {
    return { minute: share[1] === undefined ? 15 : 30, length: share[0].length, isUnsure: false };
  }
  const written = minutesAfter.exec(rest);
  if (written === null) return { minute: 0, length: 0, isUnsure: false };
  const minute = readReminderNumber(written[1] ?? '');
  // "At 8 and 9" are two hours.
  return { minute, length: written[0].length, isUnsure: minute <= 12 && written[2] === undefined };
}

/** "A table for 6 tonight", «برای ۷ شب», «یه صبح جمعه», "2 morning classes": a number by itself may count what follows it. */
function mayCount(hour: string, before: string, after: string): boolean {
  return (
    /(?<!\p{L})(?:for|برای) $/u.test(before) ||
    /^ (?:morning|afternoon|evening|night)/.test(after) ||
    (/^(?:یه|یک)$/.test(hour) && /^ (?:صبح|عصر|غروب)/.test(after)) ||
    (/^ شب/.test(after) && readReminderNumber(hour) < 7)
  );
}

function readMatch(match: RegExpExecArray, text: string): ClockTime {
  const { index: start, groups = {} } = match;
  const { share, count, way, minute, loose } = groups;
  const endOfHour = start + match[0].length;
  const more =
    minute === undefined && way === undefined && share === undefined
      ? readMinutes(text.slice(endOfHour))
      : { minute: Number(minute ?? 0), length: 0, isUnsure: false };
  if (way !== undefined || share !== undefined) {
    const distance = count ? readReminderNumber(count) : share === 'half' ? 30 : 15;
    more.minute = way === undefined || /past|after/.test(way) ? distance : -distance;
  }
  const end = endOfHour + more.length;
  const { before, after } = partsBeside(text, start, end);
  // "10 am at 5 pm" are two hours, while "tonight at 1 am" is one of this night.
  const isOfNight = findPartsOfDay(before).night;
  const isCount = match[0] === groups.hour && mayCount(match[0], text.slice(0, start), after);
  return {
    start,
    end: end + after.length,
    hour: groups.midnight === undefined ? readReminderNumber(groups.hour ?? '') : 12,
    minute: more.minute,
    meridiem: groups.meridiem === 'am' || groups.meridiem === 'pm' ? groups.meridiem : undefined,
    beside: groups.midnight ?? (after === '' || isOfNight ? before + after : after),
    isUnsure: more.isUnsure || loose !== undefined || isCount,
  };
}

const until = '(?:to|till|until|-|–|تا|الی)';
const untilPattern = new RegExp(`^ ?${until} ?$`);
/** "From noon to 2 pm" and "between noon and 2 pm" begin at noon. */
const beganEarlier = new RegExp(`${partOfDay} ?(?:${until}|and|و) ?$`, 'u');
const isMoved =
  /(?<!\p{L})(?:moved|rescheduled|postponed|pushed|changed|instead)(?!\p{L})|افتاد|منتقل|به جای|عوض|تغییر/u;

/** The hour that a text means; of "from 8 to 5" the first one. */
export function findClockTime(text: string): ClockTime | null {
  const found: ClockTime[] = [];
  for (const match of clockPatterns.flatMap((pattern) => [...text.matchAll(pattern)])) {
    const clock = readMatch(match, text);
    const isKnown = found.some(({ start, end }) => start < clock.end && clock.start < end);
    if (!isKnown) found.push(clock);
  }
  const [first] = found;
  if (first === undefined) return null;
  const leadsTo = (from: ClockTime, to: ClockTime) =>
    untilPattern.test(text.slice(from.end, to.start)) && !isMoved.test(text);
  const clock = found.find((each) => leadsTo(each, first)) ?? first;
  const wordsOf = ({ hour: written, minute, meridiem: half, beside }: ClockTime) =>
    `${written}:${minute} ${half ?? beside.trim()}`;
  const isOther = (each: ClockTime) =>
    each !== clock && !leadsTo(clock, each) && wordsOf(each) !== wordsOf(clock);
  const isEnd = beganEarlier.test(text.slice(0, clock.start));
  return { ...clock, isUnsure: clock.isUnsure || isEnd || found.some(isOther) };
}

const possibleHour = new RegExp(
  String.raw`(?<![\p{L}\p{N}.:/-])(?:[1-9]|1[0-2]|چهار|پنج|شش|هفت|هشت|نه(?= و )|ده|یازده|دوازده|four|five|six|seven|eight|nine|ten|eleven|twelve)(?:-?ish)?(?![\p{L}\p{N}.:/-]| ?(?:شنبه|${counted}))`,
  'u',
);

/** "Tonight, eightish": where no hour was found, one may still be named. */
export const mayNameHour = (text: string) => possibleHour.test(text);

const otherZone =
  /به وقت|(?<!\p{L})(?:(?:your|my|local) time|gmt|utc|[ecmp][sd]t|ces?t|bst)(?!\p{L})|\d(?: ?[ap]m)?(?: \p{L}+){1,2} time(?!\p{L})/u;

/** "8 pm your time" is another hour here. */
export const mayMeanOtherZone = (text: string) => otherZone.test(text);

const persianSameTime = /همین ?(?:موقع|وقت|ساعت|زمان)/;
const englishSameTime = wholeWord('this time|same time');

export const isSameTime = (text: string) =>
  persianSameTime.test(text) || englishSameTime.test(text);
