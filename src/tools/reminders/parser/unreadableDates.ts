import { persianMonthNames } from './reminderWords';

/**
 * Dates that say a day which the parser does not work out. Without these, "dentist on 15 June at 3pm" would be today
 * at three.
 */

const englishMonth =
  '(?:jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|june?|july?|aug(?:ust)?|sept?(?:ember)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?)';
const gregorianMonth =
  '(?:ژانویه|فوریه|مارس|آوریل|مه|ژوئن|ژوئیه|جولای|اوت|آگوست|سپتامبر|اکتبر|نوامبر|دسامبر)';
const persianMonth = `(?:${persianMonthNames.join('|')})`;

/** "june 9pm" names a person and an hour. */
const dayNumber = String.raw`\d{1,2}(?!\d|:\d| ?[ap]m\b)`;

const patterns = [
  // "Sat" and "sun" are words as well.
  'mon|tues?|wed|thu(?:rs?)?|fri|(?:on|by|until|next|this) (?:sat|sun)',
  String.raw`(?:sat|sun)(?= (?:at )?\d)|(?<=\d ?[ap]m )(?:sat|sun)`,
  'weekend|(?:end|start|beginning|middle) of (?:the |this |next )?(?:month|year)',
  '(?:start|beginning|middle) of (?:the |this |next )?week',
  `(?:اول|وسط|اوایل|اواسط|اواخر|آخر|سر) ?(?:این |همین )?(?:ماه|سال|برج|${persianMonth})|(?:اول|وسط|اوایل|اواسط) ?(?:این |همین )?هفته`,
  "christmas(?: eve)?|new year'?s?(?: eve)?|easter|thanksgiving|halloween|nowruz|yalda|eid",
  'نوروز|عید|یلدا|چهارشنبه ?سوری|سیزده ?به ?در|تاسوعا|عاشورا|اربعین',
  'روزهای? (?:زوج|فرد)',
  // Another day than today, which the talk before it has named.
  '(?:following|same|that) day|after next|every other|برج بعد',
  '(?:همون|همان|اون|آن) (?:روز|شب)|(?:روز|شب|صبح|هفته) ?(?:بعدش|قبلش)',
  String.raw`${englishMonth}\.? (?:the )?(?:\d{1,2} ?(?:st|nd|rd|th)|${dayNumber})`,
  String.raw`\d{1,2}(?: ?(?:st|nd|rd|th))?,? (?:of )?${englishMonth}`,
  `(?:in|by|until|till|since|before|after|during|of|next|this(?! may)|early|mid|late|end of) ${englishMonth}`,
  String.raw`\d{1,2} ${gregorianMonth}`,
  String.raw`${persianMonth} \d{1,2}`,
  String.raw`\d{1,2}([./-])\d{1,2}\1\d{2,4}`,
].map((source) => new RegExp(String.raw`(?<![\p{L}\p{N}_./])(?:${source})(?![\p{L}\p{N}_])`, 'u'));

const pairOfFigures = /(?<![\d./])(\d{1,2})\/(\d{1,2})(?![\d])/g;

function isDayAndMonth([pair, first, second]: RegExpMatchArray): boolean {
  const [a, b] = [Number(first), Number(second)];
  const isPossible = a >= 1 && b >= 1 && Math.min(a, b) <= 12 && Math.max(a, b) <= 31;
  // Support "24/7" is no 24 July.
  return isPossible && pair !== '24/7';
}

export function namesUnreadableDate(text: string): boolean {
  return (
    patterns.some((pattern) => pattern.test(text)) ||
    [...text.matchAll(pairOfFigures)].some(isDayAndMonth)
  );
}
