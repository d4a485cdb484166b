/** They come along when something is copied from a sentence of two directions. */
const directionMark = /[\u200e\u200f\u202a-\u202e\u2066-\u2069].*$/s;

/** Punctuation after an address ends the sentence, not the address; "…/Tehran_(city)" keeps its bracket. */
export function trimAddress(candidate: string): string {
  const written = candidate.replace(directionMark, '');
  const address = written.replace(/[.,!?:;)\]}>»،؛؟…]+$/, '');
  return written[address.length] === ')' && address.includes('(') ? `${address})` : address;
}
