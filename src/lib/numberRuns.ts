const number = String.raw`\p{Nd}+(?:[.,:/٫٬]\p{Nd}+)*`;
const dash = String.raw`[-_\u2010-\u2015\u2212]`;
/** A new number begins here, and no later part of one. */
const start = String.raw`(?<![A-Za-z\p{N}]|\p{Nd}[.,:/٫٬])`;

const runs = [
  // The number of an account, whose country stands before its digits: IR12 0170 0000 …
  String.raw`${start}[A-Za-z]{2}[ -]?\p{Nd}{2}(?:[ -]?[A-Za-z]{4})?(?:[ -]?\p{Nd}{4}){2,7}(?:[ -]?\p{Nd}{1,3})?(?!\p{Nd})`,
  // Sums, also those that ask for their result. A bracket around the whole belongs to the sentence.
  String.raw`${start}(?:\((?=[^()=]{0,80}\)))?(?=\p{Nd}[\p{Nd}.,٫٬ ]{0,40}[)%٪ ]{0,3}[-+*×÷/−–xX])[\p{Nd}.,٫٬()%٪+*×÷/−–xX -]{1,80}=(?: ?[?؟]|[\p{Nd}.,٫٬+*×÷/−–= -]{0,80}\p{Nd})`,
  // Phone numbers.
  String.raw`(?<![A-Za-z\p{N}])(?:\+|\(?[0۰٠])\p{Nd}[\p{Nd} ()-]{4,}\p{Nd}`,
  // What is dialled to ask a network or a bank.
  String.raw`\*[*#]?\p{Nd}[\p{Nd}*]*#`,
  // Cards, dates and the like. Short numbers with blanks between them are a list, which is read as words are.
  `${start}${number}(?:${dash}${number}){2,}`,
  String.raw`${start}\p{Nd}+(?:(?: ?${dash} ?| )\p{Nd}{3,}){2,}(?![.,:/٫٬]?\p{Nd})`,
  // Numbers with a sign.
  String.raw`(?<![\p{L}\p{N}])[+\u2212-]\p{Nd}+(?:[.,٫]\p{Nd}+)*`,
];
const RUN = new RegExp(`(${runs.join('|')})`, 'gu');

/**
 * What is written from left to right in every language, but turned around by the Persian words beside it. Every second
 * part is such a run. Two numbers with a dash, as hours or a score, are none: they are read as words are.
 */
export const splitNumberRuns = (text: string): string[] => text.split(RUN);

/** For places outside the page, which know no elements. Nothing that is stored or sent gets these marks. */
export const markNumberRuns = (text: string): string => text.replace(RUN, '\u2066$1\u2069');
