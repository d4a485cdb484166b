const number = String.raw`\p{Nd}+(?:[.,:/٫٬]\p{Nd}+)*`;
const dash = String.raw`[-_\u2010-\u2015\u2212]`;
/** A new number begins here, and no later part of one. */
const start = String.raw`(?<![A-Za-z\p{N}]|\p{Nd}[.,:/٫٬])`;
/**
 * Behind a Latin letter all digits keep their order, and their place beside it: "INV-2026-01-12", "/chat/12-34-56". The
 * country of an account's number holds only that number.
 */
const apart = String.raw`(?<![A-Za-z](?![ -]?\p{Nd}{2}(?:[ -]?\p{Nd}{4}){2})[^\p{L}\n]{0,80})`;

const runs = [
  // The number of an account, whose country stands before its digits: IR12 0170 0000 …
  String.raw`${start}[A-Za-z]{2}[ -]?\p{Nd}{2}(?:[ -]?[A-Za-z]{4})?(?:[ -]?\p{Nd}{4}){2,7}(?:[ -]?\p{Nd}{1,3})?(?!\p{Nd})`,
  // Sums, also those that ask for their result. A bracket around the whole belongs to the sentence.
  String.raw`${start}(?:\((?=[^()=]{0,80}\)))?(?=\p{Nd}[\p{Nd}.,٫٬ ]{0,40}[)%٪ ]{0,3}[-+*×÷/−–xX])[\p{Nd}.,٫٬()%٪+*×÷/−–xX -]{1,80}=(?: ?[?؟]|[\p{Nd}.,٫٬+*×÷/−–= -]{0,80}\p{Nd})`,
  // Phone numbers. The zeros of "250,000 - 300,000" and "8:00 - 10:00" begin none.
  String.raw`(?<![A-Za-z\p{N}]|(?<!\p{Nd})\p{Nd}{1,3}[.,٫٬])(?=[+(]{0,2}(?:\p{Nd}[ ()-]{0,3}){7})(?:\+|\(?[0۰٠])\p{Nd}[\p{Nd} ()-]{4,}\p{Nd}`,
  // What is dialled to ask a network or a bank.
  String.raw`\*[*#]?\p{Nd}[\p{Nd}*]{0,200}#`,
  // Cards, dates and the like. Short numbers with blanks between them are a list, which is read as words are.
  `${start}${number}(?:${dash}${number}){2,}`,
  String.raw`${start}\p{Nd}+(?:(?: ?${dash} ?| {1,2})\p{Nd}{3,}){2,}(?![.,:/٫٬]?\p{Nd})`,
  // Numbers with a sign. At the beginning of a line it may be that of a list, and behind a number it means "to".
  String.raw`(?<=[^\s\p{N}] |[(«"])[+\u2212-]\p{Nd}+(?:[.,٫]\p{Nd}+)*[%٪]?`,
];
/** Most places of a text begin none, and looking back from each would take long. */
const mayBegin = String.raw`(?=\*|(?<![A-Za-z\p{N}])[A-Za-z\p{Nd}(+\u2212-])`;
const RUN = new RegExp(`${mayBegin}${apart}(${runs.join('|')})`, 'gu');

/** Each run has one, most texts have none, and a list draws hundreds of texts. */
const digit = /\p{Nd}/u;

/**
 * What is written from left to right in every language, but turned around by the Persian words beside it. Every second
 * part is such a run. Two numbers with a dash, as hours or a score, are none: they are read as words are.
 */
export const splitNumberRuns = (text: string): string[] =>
  digit.test(text) ? text.split(RUN) : [text];

/** For places outside the page, which know no elements. Nothing that is stored or sent gets these marks. */
export const markNumberRuns = (text: string): string =>
  // Within the isolate, groups of Arabic digits need their order forced as well.
  text.replace(RUN, (run) =>
    /[\u0660-\u0669]/.test(run) ? `\u2066\u202d${run}\u202c\u2069` : `\u2066${run}\u2069`,
  );
