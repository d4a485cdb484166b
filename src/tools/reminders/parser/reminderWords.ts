const persianNumbers = {
  یک: 1,
  یه: 1,
  دو: 2,
  سه: 3,
  چهار: 4,
  پنج: 5,
  شش: 6,
  هفت: 7,
  هشت: 8,
  نه: 9,
  ده: 10,
  یازده: 11,
  دوازده: 12,
  سیزده: 13,
  چهارده: 14,
  پانزده: 15,
  شانزده: 16,
  هفده: 17,
  هجده: 18,
  نوزده: 19,
  بیست: 20,
  سی: 30,
  چهل: 40,
  پنجاه: 50,
  شصت: 60,
  هفتاد: 70,
  هشتاد: 80,
  نود: 90,
  صد: 100,
};

const articles = { a: 1, an: 1 };

const englishNumbers = {
  one: 1,
  two: 2,
  three: 3,
  four: 4,
  five: 5,
  six: 6,
  seven: 7,
  eight: 8,
  nine: 9,
  ten: 10,
  eleven: 11,
  twelve: 12,
};

/** Of minutes, and never an hour: "seven twenty pm". */
const englishMinutes = {
  fifteen: 15,
  twenty: 20,
  'twenty five': 25,
  'twenty-five': 25,
  thirty: 30,
  forty: 40,
  'forty five': 45,
  'forty-five': 45,
  fifty: 50,
};

export const reminderNumberWords: ReadonlyMap<string, number> = new Map(
  Object.entries({ ...persianNumbers, ...articles, ...englishNumbers, ...englishMinutes }),
);

export const persianMonthNames = [
  'فروردین',
  'اردیبهشت',
  'خرداد',
  'تیر',
  'مرداد',
  'شهریور',
  'مهر',
  'آبان',
  'آذر',
  'دی',
  'بهمن',
  'اسفند',
];

/** Longer words first: "هفتاد" begins with "هفت". */
export const oneOf = (words: Iterable<string>) =>
  [...words].sort((a, b) => b.length - a.length).join('|');

/** A pattern that finds these English words, but no part of a longer one. */
export const wholeWord = (words: string) => new RegExp(String.raw`\b(?:${words})\b`);

const anyWord = `(?:${oneOf(reminderNumberWords.keys())})`;

/** Source of a pattern for an amount: digits, words joined by "و", or a half. */
export const numberPattern = String.raw`(?:\d{1,5}(?:\.\d+)?|${anyWord}(?: و ${anyWord})*|نیم|نصف)`;

const hourWords = oneOf([...Object.keys(persianNumbers), ...Object.keys(englishNumbers)]);

/** Source of a pattern for an hour. "a" and "an" are none: nobody means one o'clock by "at a cafe". */
export const hourPattern = String.raw`(?:\d{1,2}(?!\.?\d)|(?:بیست و (?:یک|دو|سه|چهار)|${hourWords})(?!\p{L}))`;

/** The value of what `numberPattern` or `hourPattern` has found; `NaN` for other words. */
export function readReminderNumber(text: string): number {
  if (text === 'نیم' || text === 'نصف') return 0.5;
  if (/^\d/.test(text)) return Number(text);
  return text
    .split(/\s+و\s+/)
    .reduce((sum, word) => sum + (reminderNumberWords.get(word) ?? Number.NaN), 0);
}
