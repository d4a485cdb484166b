const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

export const hasRightToLeft = (text: string): boolean => RIGHT_TO_LEFT.test(text);

/** Where a text begins to be read, by its first letter, as browsers choose it for `dir="auto"`. */
export function textDirection(text: string): 'ltr' | 'rtl' | undefined {
  const letter = /\p{L}/u.exec(text)?.[0];
  if (letter === undefined) return undefined;
  return hasRightToLeft(letter) ? 'rtl' : 'ltr';
}

/** The beginning of a text, without half a character at its end. */
export const cutText = (text: string, length: number): string =>
  text.slice(0, length).replace(/[\ud800-\udbff]$/, '');

export const countWords = (text: string): number => text.split(/\s+/).filter(Boolean).length;

const joinedLetters = /[\p{Script=Arabic}\p{M}\p{Cf}]{200}\p{M}*/gu;

/**
 * With a gap that nobody sees after each 200 letters that hang together. To find where their line may break, browsers
 * shape all of them anew for each line, which took a second for a long laugh in Persian.
 */
export const withGaps = (text: string): string =>
  text.length > 200 && hasRightToLeft(text) ? text.replace(joinedLetters, '$&\u200b') : text;
