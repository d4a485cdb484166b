import { addDays, jalaliDateOf } from './calendars';
import { oneOf, readReminderNumber, reminderNumberWords } from './reminderWords';

/** Days that are named by their number alone: "on the 15th", «۱۵ام», «تا پانزدهم». */

const persianNumbers = [...reminderNumberWords.keys(), 'سو'].filter(
  // «سیم» is a wire, «سی‌ام» the 30th.
  (word) => /\p{Script=Arabic}/u.test(word) && word !== 'سی',
);
/** Source of a pattern for «۱۵ام» and «بیست و سوم»; «نهمه» is "it is the 9th". */
export const persianOrdinal = String.raw`(?:\d{1,2} ?ا?م|(?:(?:بیست|سی) و )?(?:${oneOf(persianNumbers)})(?: ?ا)?م|سی ?ام)(?=ه?(?!\p{L}))`;

export const readOrdinal = (text: string): number =>
  readReminderNumber(text.replace(/سوم$/, 'سه').replace(/ ?ا?م$/, ''));

/** What follows "the 15th" when it is a day; in "the 2nd draft" it counts something. */
const afterDay =
  'at|by|in|of|on|for|from|to|till|until|before|after|around|and|or|but|if|when|as|it|is|will|i|we|you|he|she|they|please|morning|noon|afternoon|evening|night|remind|call|send|submit|pay|buy|bring|finish|deliver|get|prepare|leaves|arrives|starts|begins|ends|opens';
const englishDay = new RegExp(
  String.raw`(?<![\p{L}\p{N}_./])(\d{1,2}) ?(?:st|nd|rd|th)(?!\p{L})(?= *(?:$|[^\p{L} ]|(?:${afterDay})(?![\p{L}'])))`,
  'gu',
);

const counted =
  'طبقه|نسخه|فصل|قسمت|بخش|مرحله|واحد|صفحه|سوال|نفر|بار|دفعه|ردیف|کلاس|پایه|قرن|سالگرد';
const persianDay = new RegExp(
  String.raw`(?<![\p{L}\p{N}_./])(?<!(?:${counted}) )(?<before>(?:روز|تا|در|از) )?(?<day>${persianOrdinal})ه?(?<after> (?:این )?ماه| ساعت \d)?`,
  'gu',
);

interface DayOfMonth {
  day: number;
  isPersian: boolean;
}

export function findDaysOfMonth(text: string): DayOfMonth[] {
  const english = Array.from(text.matchAll(englishDay), ([, day]) => ({
    day: Number(day),
    isPersian: false,
  }));
  const persian = Array.from(text.matchAll(persianDay), ({ groups = {} }) => {
    const { before, day: written = '', after } = groups;
    const day = readOrdinal(written);
    // Much else may be the second or third.
    const isDay = /\d/.test(written) || day > 10 || before !== undefined || after !== undefined;
    return isDay ? [{ day, isPersian: true }] : [];
  });
  return [...english, ...persian.flat()].filter(({ day }) => day >= 1 && day <= 31);
}

/** The next day with this number; null where the months to come have none. */
export function nextDayOfMonth({ day, isPersian }: DayOfMonth, today: Date): Date | null {
  for (let ahead = 0; ahead < 62; ahead += 1) {
    const date = addDays(today, ahead);
    if ((isPersian ? jalaliDateOf(date).day : date.getUTCDate()) === day) return date;
  }
  return null;
}
