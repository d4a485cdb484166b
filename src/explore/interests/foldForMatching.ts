/** The same letters, however a keyboard writes them. */
export const foldLetters = (text: string): string =>
  text.normalize('NFKC').toLowerCase().replaceAll('ي', 'ی').replaceAll('ك', 'ک');

/** Only words, with one space between them. */
export const foldForMatching = (text: string): string =>
  foldLetters(text)
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
