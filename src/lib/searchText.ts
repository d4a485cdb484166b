/**
 * The form in which searches and what they look through are compared: Arabic keyboards write yeh and kaf with other letters
 * than Persian ones, and few people type the joiners.
 */
export function foldText(text: string): string {
  return text
    .normalize('NFKC')
    .replace(/[\u064a\u0649]/g, '\u06cc')
    .replace(/\u0643/g, '\u06a9')
    .replace(/\u200c/g, '')
    .toLocaleLowerCase();
}

/** Tells of each text whether what somebody has typed occurs in it. */
export function searchFor(typed: string): (text: string) => boolean {
  const wanted = foldText(typed);
  if (wanted === '') return () => true;
  return (text) => foldText(text).includes(wanted);
}

/** The name of a person or bot that is typed with its @ or without. */
export const typedUsername = (typed: string) => typed.trim().replace(/^@/, '');
