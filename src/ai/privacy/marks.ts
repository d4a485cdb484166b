/** Stands for something that does not leave the device. */
const mark = /\[ENTITY_0x[0-9a-f]{32}\]/g;
export const markPattern = mark.source;

/** Does something to the text between the matches, and leaves these as they are. */
export function between(text: string, kept: RegExp, change: (text: string) => string): string {
  let changed = '';
  let end = 0;
  for (const match of text.matchAll(kept)) {
    changed += change(text.slice(end, match.index)) + match[0];
    end = match.index + match[0].length;
  }
  return changed + change(text.slice(end));
}

/** The digits of a mark could pass for a telephone number. */
export const betweenMarks = (text: string, change: (text: string) => string): string =>
  text.includes('[ENTITY_0x') ? between(text, mark, change) : change(text);

/** Between the names of one person. */
export const SAME_PERSON = '≡';
/** All but the first, which is the one that the app shows; also where only the beginning of them has come. */
const otherNames = new RegExp(`${SAME_PERSON}(?:${mark.source}|(?:\\[\\w*)?$)`, 'g');

interface Marks {
  /** The same text always has the same mark, however it is written in this place. */
  markFor: (text: string, written?: string) => string;
  /** Puts the texts back; marks that others have made stay. */
  restore: (text: string) => string;
  clear: () => void;
}

export function createMarks(): Marks {
  const marks = new Map<string, string>();
  const texts = new Map<string, string>();
  return {
    markFor(text, written = text) {
      let known = marks.get(text);
      if (known === undefined) {
        known = `[ENTITY_0x${crypto.randomUUID().replaceAll('-', '')}]`;
        marks.set(text, known);
        texts.set(known, text);
      }
      // Who is "ali" in a list of names is Ali to whoever writes of him.
      const isBetter = /^\p{Lu}/u.test(written) && /^\p{Ll}/u.test(texts.get(known) ?? '');
      if (isBetter) texts.set(known, written);
      return known;
    },
    restore: (text) =>
      text.replace(otherNames, '').replace(mark, (each) => texts.get(each) ?? each),
    clear() {
      marks.clear();
      texts.clear();
    },
  };
}
