/** They come along when something is copied from a sentence of two directions. */
const directionMark = /[\u200e\u200f\u202a-\u202e\u2066-\u2069].*$/s;
const ending = /[.,!?:;)\]}>»،؛؟…]/;

/**
 * An address that stands in a text, and what it opens. Punctuation after it ends the sentence, not the address;
 * "…/Tehran_(city)" keeps its bracket.
 */
export function bareAddress(candidate: string): { address: string; href: string } {
  const written = candidate.replace(directionMark, '');
  let end = written.length;
  while (ending.test(written.charAt(end - 1))) end -= 1;
  const opened = written.slice(0, end);
  const address = written[end] === ')' && opened.includes('(') ? `${opened})` : opened;
  return { address, href: /^www\./i.test(address) ? `https://${address}` : address };
}
