import { isAskedFor } from '@/ai/isAskedFor';
import { hidePrivate, inPlainForms, isBareGreeting, replaceFound } from '@/ai/redaction';
import { withAsciiDigits } from '@/lib/asciiDigits';
import { everydayNames } from './everydayNames';
import { type NameFinder, replaceNames } from './knownNames';
import { betweenMarks, createMarks } from './marks';
import { createPeopleMarks } from './peopleMarks';

/** Numbers by themselves, and those of a list at its line; an address keeps its own. */
const numbers = /\b[a-z]+:\/\/\S+|^[ \t]*\d+[.)](?=[ \t])|(?<!\w)\d+(?!\w)/gim;
/** A mark that AI has changed stands for nothing any more. */
const brokenMark = /\[ENTITY_0x\w*\]/gi;
/** One of which only the beginning has come. */
const openMark = /\[(?:E[A-Z]*(?:_\w*)?)?$/;

/** Where somebody lives: "12 Baker Street", «خیابان ولیعصر، کوچه بهار، پلاک ۱۲». */
const addresses = [
  /\b\d{1,5}[A-Za-z]?,? (?:\p{Lu}[\p{L}'’.-]{0,20} ){1,4}(?:Street|St|Road|Rd|Avenue|Ave|Lane|Ln|Drive|Dr|Boulevard|Blvd|Court|Ct|Square|Sq|Terrace)\b/gu,
  /(?<!\p{L})(?:(?:خیابان|کوچه|بلوار|میدان|بزرگراه)[^\n.!؟]{1,100}?)?پلاک[\s\u200c:]{0,3}\d+/gu,
];

/** Whether the words beside a number are Persian, as far as its line has any. Marks tell nothing of that. */
function isAmongPersian(text: string, start: number, end: number): boolean {
  const [before = ''] = text.slice(0, start).split('\n').slice(-1);
  const [after = ''] = text.slice(end).split('\n', 1);
  const letters = [
    /\p{L}(?=\P{L}*$)/u.exec(before.replace(brokenMark, '')),
    /\p{L}/u.exec(after.replace(brokenMark, '')),
  ];
  return letters.every((found) => found === null || /\p{Script=Arabic}/u.test(found[0]));
}

const hideDetails = (text: string, hide: (found: string) => string): string =>
  addresses.reduce(
    (left, pattern) => betweenMarks(left, (part) => replaceFound(part, pattern, hide)),
    hidePrivate(text, hide),
  );

export interface OwnWords {
  /** The text as it leaves for AI. What is given first decides how names are written. */
  hide: (text: string) => string;
  /** The same for what AI is asked: one that is only a greeting stays. */
  hideAsked: (text: string) => string;
  /** What AI made of it, or the beginning of that, with all that was hidden as the person wrote it. */
  restore: (answer: string) => string;
}

/** For texts that come back changed, and that somebody may send then: for one request and its answer. */
export function createOwnWords(findNames: NameFinder): OwnWords {
  const { markFor, restore } = createMarks();
  /** Of numbers, which take them among Persian words alone. */
  const persianForms = new Map<string, string>();
  const ownForms = new Map<string, string>();

  function maskName(name: string, typed: string): string {
    const isPhrase = /\s/.test(typed);
    // Whoever types "tom" in haste means Tom; all else is a matter of the writer, also "the weekend plans".
    const form = ownForms.get(name) ?? (!isPhrase && /^\p{Ll}/u.test(typed) ? name : typed);
    ownForms.set(name, form);
    return markFor(form, isPhrase ? form : typed);
  }

  const markPeople = createPeopleMarks(findNames, maskName);

  function hide(text: string, findIn = findNames): string {
    if (isBareGreeting(text)) return '';
    const masked = betweenMarks(markPeople(text), (piece) =>
      betweenMarks(hideDetails(piece, markFor), (part) => replaceNames(part, findIn, maskName)),
    );
    const plain = withAsciiDigits(masked);
    for (const { 0: number, index } of plain.matchAll(numbers)) {
      const form = masked.slice(index, index + number.length);
      if (form !== number) persianForms.set(number, form);
    }
    return plain;
  }

  function writeNumber(number: string, place: number, text: string): string {
    const form = persianForms.get(number);
    return form && isAmongPersian(text, place, place + number.length) ? form : number;
  }

  return {
    hide: (text) => hide(text),
    hideAsked: (text) => hide(text, (part) => findNames(part, isAskedFor)) || text,
    restore: (answer) =>
      restore(answer.replace(openMark, '').replace(numbers, writeNumber)).replace(brokenMark, '…'),
  };
}

/** What is private in a text, and the names in it, that no longer stand in what AI made of it. */
export function lostDetails(text: string, answer: string, findNames: NameFinder): string[] {
  const [whole, kept] = [inPlainForms(text), inPlainForms(answer)];
  const lost: string[] = [];
  const rest = hideDetails(text, (found) => {
    if (!kept.includes(found)) lost.push(found);
    return ' ';
  });
  const named = new Set(findNames(kept).map(({ name }) => name));
  for (const { start, end, name } of findNames(rest)) {
    const written = rest.slice(start, end);
    // "Will you come?" may well become "Are you coming?".
    if (!named.has(name) && !everydayNames.has(written.toLowerCase())) lost.push(written);
    named.add(name);
  }
  return lost.sort((a, b) => whole.indexOf(a) - whole.indexOf(b));
}
