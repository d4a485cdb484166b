import { hidePrivate, isBareGreeting } from '@/ai/redaction';
import { withAsciiDigits } from '@/lib/asciiDigits';
import { createMarks } from './marks';

/** Numbers by themselves, and those of a list at its line; an address keeps its own. */
const numbers = /\b[a-z]+:\/\/\S+|^[ \t]*\d+[.)](?=[ \t])|(?<!\w)\d+(?!\w)/gim;
/** A mark that AI has changed stands for nothing any more. */
const brokenMark = /\[ENTITY_0x\w*\]/gi;
/** One of which only the beginning has come. */
const openMark = /\[(?:E[A-Z]*(?:_\w*)?)?$/;

export interface OwnWords {
  /** The text as it leaves for AI. What is given first decides how numbers are written. */
  hide: (text: string) => string;
  /** What AI made of it, or the beginning of that, with all that was hidden and all numbers as the person wrote them. */
  restore: (answer: string) => string;
}

/** For texts that come back changed, and that somebody may send then: for one request and its answer. */
export function createOwnWords(): OwnWords {
  const { markFor, restore } = createMarks();
  const written = new Map<string, string>();
  return {
    hide(text) {
      if (isBareGreeting(text)) return '';
      const masked = hidePrivate(text, markFor);
      const plain = withAsciiDigits(masked);
      for (const { 0: number, index } of plain.matchAll(numbers)) {
        if (!written.has(number)) written.set(number, masked.slice(index, index + number.length));
      }
      return plain;
    },
    restore: (answer) =>
      restore(
        answer.replace(openMark, '').replace(numbers, (number) => written.get(number) ?? number),
      ).replace(brokenMark, '…'),
  };
}

/** What is private in a text and no longer stands in what AI made of it. */
export function lostDetails(text: string, answer: string): string[] {
  const details: string[] = [];
  hidePrivate(text, (found, label) => {
    details.push(found);
    return label;
  });
  const [whole, kept] = [text.normalize('NFKC'), answer.normalize('NFKC')];
  return details
    .filter((detail) => !kept.includes(detail))
    .sort((a, b) => whole.indexOf(a) - whole.indexOf(b));
}
