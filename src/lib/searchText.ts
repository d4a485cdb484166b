import { withAsciiDigits } from './asciiDigits.ts';

/**
 * Arabic keyboards write yeh and kaf with other letters than Persian ones. Few people type what stands above a letter:
 * they look for José as "jose", and for آرش as «ارش».
 */
const foldLetters = (text: string): string =>
  withAsciiDigits(text.normalize('NFKD'))
    .toLowerCase()
    .replace(/[\u0300-\u036f\u064b-\u0655\u0670]/g, '')
    .replace(/[\u064a\u0649]/g, '\u06cc')
    .replace(/\u0643/g, '\u06a9')
    .replace(/\u06d5/g, '\u0647')
    .normalize('NFC');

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

/** Of a name of three words, people type two, or begin with the last one. */
export function searchForName(typed: string): (name: string) => boolean {
  const isPartOf = typed.split(/\s+/).filter(Boolean).map(searchFolded);
  if (isPartOf.length === 0) return () => true;
  return (name) => {
    const folded = foldText(name);
    return isPartOf.every((isIn) => isIn(folded));
  };
}

/** The name of a person or bot that is typed with its @ or without. */
export const typedUsername = (typed: string) => typed.trim().replace(/^@/, '');
