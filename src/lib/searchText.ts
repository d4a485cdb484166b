import { withAsciiDigits } from './asciiDigits.ts';

/** Arabic keyboards write yeh and kaf with other letters than Persian ones; few people type what stands above a letter. */
const foldLetters = (text: string): string =>
  withAsciiDigits(text.normalize('NFKC'))
    .replace(/[\u064a\u0649]/g, '\u06cc')
    .replace(/\u0643/g, '\u06a9')
    .replace(/\u06c0/g, '\u0647')
    .replace(/[\u064b-\u0652\u0654\u0670]/g, '')
    .toLocaleLowerCase();

/** The form in which searches and what they look through are compared. */
export const foldText = (text: string): string => foldLetters(text).replace(/\u200c/g, '');

/** Where Persian words are joined or parted is a matter of the writer: "می خواهم" is "می‌خواهم" and "میخواهم". */
const PERSIAN_GAP = /(?<=\p{Script=Arabic})[ \u200c]+(?=\p{Script=Arabic})/gu;

/** Tells of each folded text whether what somebody has typed occurs in it. */
export function searchFolded(typed: string): (folded: string) => boolean {
  const wanted = foldLetters(typed)
    .replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
    .replace(PERSIAN_GAP, ' ?')
    .replace(/\u200c/g, '');
  const pattern = new RegExp(wanted);
  return (folded) => pattern.test(folded);
}

/** Tells of each text whether what somebody has typed occurs in it. */
export function searchFor(typed: string): (text: string) => boolean {
  // Most lists are drawn while nothing is typed, and folding takes a while.
  if (typed === '') return () => true;
  const isWanted = searchFolded(typed);
  return (text) => isWanted(foldText(text));
}

/** The name of a person or bot that is typed with its @ or without. */
export const typedUsername = (typed: string) => typed.trim().replace(/^@/, '');
