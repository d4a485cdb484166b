import { hourPattern, numberPattern, readReminderNumber, wholeWord } from './reminderWords';

/** The time that a normalised text names; all patterns read what `normalizeRequest` returns. */

export interface PartsOfDay {
  afternoon: boolean;
  noon: boolean;
  morning: boolean;
  evening: boolean;
  /** Without "pm", which is as good as an afternoon. */
  night: boolean;
  pm: boolean;
}

const either = (persian: RegExp, english: string) => {
  const words = wholeWord(english);
  return (text: string) => persian.test(text) || words.test(text);
};
const isAfternoon = either(/عصر|بعد ?از ?ظهر/, 'afternoon');
const isNoon = either(/(?<!\p{L})ظهر(?!\p{L})/u, 'noon');
// "I am" is no morning.
const isMorning = either(/صبح/, String.raw`(?<!\bi )am(?! i\b)|morning`);
const isEvening = either(/غروب/, 'sunset|evening');
const isNight = either(/شب/, 'night|tonight');
const isPm = wholeWord('pm');

export function findPartsOfDay(text: string): PartsOfDay {
  const afternoon = isAfternoon(text);
  return {
    afternoon,
    noon: !afternoon && isNoon(text),
    morning: isMorning(text),
    evening: isEvening(text),
    night: isNight(text),
    pm: isPm.test(text),
  };
}

export interface ClockTime {
  /** As written, before morning or evening count. */
  hour: number;
  minute: number;
  meridiem: 'am' | 'pm' | undefined;
}

const meridiem = String.raw`(?: ?(?<meridiem>am|pm)(?!\p{L}))?`;
const clockPatterns = [
  String.raw`(?:ساعت|(?<![\p{L}\p{N}_])at ) ?(?<hour>${hourPattern})(?::(?<minute>\d\d))?${meridiem}`,
  String.raw`(?<![\p{L}\p{N}_])(?<hour>\d{1,2}):(?<minute>\d\d)(?![\p{N}_])${meridiem}`,
  String.raw`(?<![\p{L}\p{N}_/-])(?<hour>\d{1,2}) ?(?<meridiem>am|pm)(?![\p{L}\p{N}_])`,
  String.raw`(?<![\p{L}\p{N}/-])(?<hour>${hourPattern}) (?:صبح|ظهر|عصر|شب|غروب)(?!\p{L})`,
].map((source) => new RegExp(source, 'u'));

const half = /^ ?و ?(?:نیم|نصف)(?!\p{L})/u;
const quarter = /^ ?و ?ربع/;
const minutes = new RegExp(String.raw`^ ?و ?(${numberPattern})(?: ?دقیقه)?(?!\p{L})`, 'u');

function minutesAfter(rest: string): number | null {
  if (half.test(rest)) return 30;
  if (quarter.test(rest)) return 15;
  const written = minutes.exec(rest)?.[1];
  return written === undefined ? null : readReminderNumber(written);
}

export function findClockTime(text: string): ClockTime | null {
  for (const pattern of clockPatterns) {
    const match = pattern.exec(text);
    if (match === null) continue;
    const { hour = '', minute = '0', meridiem: written } = match.groups ?? {};
    return {
      hour: readReminderNumber(hour),
      minute: minutesAfter(text.slice(match.index + match[0].length)) ?? Number(minute),
      meridiem: written === 'am' || written === 'pm' ? written : undefined,
    };
  }
  return null;
}

const persianSameTime = /همین ?(?:موقع|وقت|ساعت|زمان)/;
const englishSameTime = wholeWord('this time|same time');

export const isSameTime = (text: string) =>
  persianSameTime.test(text) || englishSameTime.test(text);
