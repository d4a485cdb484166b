import { wholeWord } from './reminderWords';

export interface PartsOfDay {
  afternoon: boolean;
  noon: boolean;
  morning: boolean;
  evening: boolean;
  /** Without "pm", which is as good as an afternoon. */
  night: boolean;
  pm: boolean;
}

/** «صبحانه», «شبکه» and the name «شبنم» only begin like parts of the day. */
const persianPart = (words: string) => String.raw`(?:${words})(?:ه|ا|ها|ی)?(?!\p{L})`;

function either(persian: string, english: string) {
  const patterns = [new RegExp(persianPart(persian), 'u'), wholeWord(english)];
  return (text: string) => patterns.some((pattern) => pattern.test(text));
}
const isAfternoon = either('عصر|بعد ?از ?ظهر', 'afternoon');
const isNoon = either('ظهر', 'noon');
// "I am" is no morning.
const isMorning = either('صبح', String.raw`(?<!\bi )am(?! i\b)|morning`);
const isEvening = either('غروب', 'sunset|evening');
const isNight = either('شب', 'night|tonight|midnight');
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

/** Sources of patterns. */
export const midnight = String.raw`(?:(?:نیمه|نصفه?) ?شب|midnight)(?!\p{L})`;
export const partOfDay = `(?:${[
  midnight,
  persianPart('صبح|بعد ?از ?ظهر|ظهر|عصر|شب|غروب'),
  String.raw`(?:(?:in the |this )?(?:morning|afternoon|evening)|(?:at )?(?:night|noon)|tonight|[ap]m)(?!\p{L})`,
].join('|')})`;

const partBefore = new RegExp(`${partOfDay} ?$`, 'u');
const partAfter = new RegExp(`^ ?${partOfDay}`, 'u');

/** What stands directly before and after a place in a text, each empty where that is no part of the day. */
export function partsBeside(text: string, start: number, end: number) {
  return {
    before: partBefore.exec(text.slice(0, start))?.[0] ?? '',
    after: partAfter.exec(text.slice(end))?.[0] ?? '',
  };
}
