import { foldText } from '@/lib/searchText';
import { everydayNames, everydayTitles, nicknameWords, wordsBesideNames } from './everydayNames';

export interface KnownNames {
  /** Found by each of their parts. */
  people?: readonly string[];
  /**
   * Whom nobody has chosen: they sit in some group, and may be called "Coffee Lover". Their first name is found likewise,
   * all else alone only with its capital letter, or as "@leyla".
   */
  acquaintances?: readonly string[];
  /** Of conversations and accounts, and all else: found as a whole. */
  titles?: readonly string[];
  /** Likewise, but a word alone only with its capital letter: many groups are called "Dinner" or «شام». */
  rooms?: readonly string[];
}

interface FoundName {
  start: number;
  end: number;
  /** As it is known: "tom" and "Tom" are one person, also to whoever reads only marks. */
  name: string;
}

interface Word {
  text: string;
  start: number;
  folded: string;
}

interface Part {
  name: string;
  owners: Set<string>;
}

interface Phrase {
  name: string;
  words: readonly string[];
}

/** What also means something else is a name where `isPerson` says so of the text up to its end, and of the rest. */
export type NameFinder = (
  text: string,
  isPerson?: (first: string, rest: string) => boolean,
) => FoundName[];

const everyday = new Set(Array.from(everydayNames, foldText));
const besideNames = new Set(Array.from(wordsBesideNames, foldText));
const titleWords = new Set(Array.from(everydayTitles, foldText));
const nicknames = new Set(Array.from(nicknameWords, foldText));
/** Behind a name these are said to a person, whatever else the name means: «بهار جان». */
const callings = new Set(['جان', 'جون', 'خانم', 'خانوم', 'اقا']);
/** Together no name and what it is called are longer, and each letter of a longer word would be one to part it at. */
const LONGEST_JOINED = 40;
/** Halves of names that are written as one word or as two. Others are words by themselves: «به نام» is no بهنام. */
const halves = 'محمد علی امیر غلام رضا حسین حسن مهدی عباس فاطمه زهرا'.split(' ');

function wordsIn(text: string, pattern: RegExp): Word[] {
  return Array.from(text.matchAll(pattern), (match) => ({
    text: match[0],
    start: match.index,
    folded: foldText(match[0]),
  }));
}

/** A half space stands within names and before endings: «علی‌رضا», «سارا‌جان». */
const joinedWord = /[\p{L}\p{M}\p{N}_\u200c]+/gu;
const shortWord = /[\p{L}\p{M}\p{N}_]+/gu;
const isPersian = (text: string) => /^\p{Script=Arabic}/u.test(text);

/** «علیرضا» as «علی رضا». */
function partName(folded: string): string | undefined {
  const first = halves.find((half) => folded.startsWith(half));
  const second = first && folded.slice(first.length);
  return second && halves.includes(second) ? `${first} ${second}` : undefined;
}

/** Whether all words of a title are those of most titles, as in "Family trip". */
export const isEverydayTitle = (title: string): boolean =>
  wordsIn(title, joinedWord).every(({ folded }) => titleWords.has(folded));

const endOf = ({ start, text }: Word) => start + text.length;

const isNext = (text: string, first: Word, second: Word) =>
  /^[\s\u200c-]*$/.test(text.slice(endOf(first), second.start));

/** "Will you come?", "May I?", "Mark the day": the capital letter is that of the sentence. */
function isVerb(text: string, word: Word): boolean {
  const before = text.slice(0, word.start);
  const said = before.trimEnd();
  const isFirst = said === '' || /[.!?:…]$/.test(said) || before.includes('\n', said.length);
  const next = /^\s+(?:i|you|we|he|she|they|it|me|us|him|them|the|this|that|a|an|my|your|our)\b/i;
  return isFirst && next.test(text.slice(endOf(word)));
}

/** What is looked for, in the form of `foldText`. */
interface NameIndex {
  parts: Map<string, Part>;
  /** By their first word, the longest first. */
  phrases: Map<string, Phrase[]>;
  /** All words of both. */
  words: Set<string>;
  /** Parts that most people write for what else they mean. */
  everyday: ReadonlySet<string>;
}

function indexNames(names: KnownNames): NameIndex {
  const { people = [], acquaintances = [], titles = [], rooms = [] } = names;
  const parts = new Map<string, Part>();
  const phrases = new Map<string, Phrase[]>();
  const ambiguous = new Set(everyday);
  const index: NameIndex = { parts, phrases, words: new Set(), everyday: ambiguous };

  function addPart(name: string, owner: string): void {
    const folded = foldText(name);
    const part = parts.get(folded) ?? { name, owners: new Set() };
    part.owners.add(owner);
    parts.set(folded, part);
    index.words.add(folded);
  }
  function addPhrase(name: string, pattern = joinedWord): void {
    const words = wordsIn(name, pattern).map(({ folded }) => folded);
    const [first] = words;
    if (first === undefined || name.length < 2) return;
    phrases.set(first, [...(phrases.get(first) ?? []), { name, words }]);
    for (const word of words) index.words.add(word);
  }

  const partsOf = (name: string) =>
    wordsIn(name, joinedWord).filter(({ folded }) => folded.length > 1 && /\p{L}/u.test(folded));
  function addParts(words: readonly Word[], owner: string): void {
    for (const { text, folded } of words) {
      addPart(text, owner);
      // Many people type a space for the half space, or neither of them.
      const parted = text.includes('\u200c') ? text : partName(folded);
      if (parted !== undefined) addPhrase(parted, shortWord);
    }
  }

  for (const name of new Set(people)) {
    const words = partsOf(name);
    addParts(words, name);
    if (words.length === 0) addPhrase(name);
  }
  const persons = new Set(people.map((name) => foldText(name.trim())));
  const isOfPerson = ({ folded }: Word) => parts.has(folded) && !everyday.has(folded);
  const whole = new Set(titles.map((name) => name.trim()));
  for (const title of new Set([...whole, ...rooms.map((name) => name.trim())])) {
    // One person must not have two names for whoever reads only marks.
    if (persons.has(foldText(title)) || wordsIn(title, joinedWord).every(isOfPerson)) continue;
    if (!whole.has(title) && !/\s/.test(title)) ambiguous.add(foldText(title));
    if (ambiguous.has(foldText(title))) addPart(title, title);
    else addPhrase(title);
  }
  const known = new Set(people);
  const distant = [...new Set(acquaintances)]
    .filter((name) => !known.has(name))
    .map((name) => {
      const isOrdinary = ({ folded }: Word) => nicknames.has(folded) || titleWords.has(folded);
      return { name, words: partsOf(name).filter((word) => isOfPerson(word) || !isOrdinary(word)) };
    });
  // One person's family name is another one's first name.
  for (const { name, words } of distant) {
    if (!name.startsWith('@')) addParts(words.slice(0, 1), name);
  }
  for (const { name, words } of distant) {
    for (const { text, folded } of words) {
      const hasCapitals = text.toUpperCase() !== text.toLowerCase();
      // "omid_92" is no other word.
      if (!parts.has(folded) && hasCapitals && /^[\p{L}\p{M}]+$/u.test(text)) ambiguous.add(folded);
    }
    addParts(words, name);
  }
  for (const alike of phrases.values()) alike.sort((a, b) => b.words.length - a.words.length);
  return index;
}

/** Finds names as people write them: in any letter case, on any keyboard, and never within other words. */
export function createNameFinder(names: KnownNames): NameFinder {
  const index = indexNames(names);

  /** «محمدجواد», «ساراجان»: many people leave out the space. */
  function partJoined(word: Word): Word[] {
    const { text, folded, start } = word;
    const isWhole = text.length !== folded.length || text.length > LONGEST_JOINED;
    if (isWhole || !isPersian(text)) return [word];
    for (let cut = 2; cut < folded.length - 1; cut += 1) {
      const owners = index.parts.get(folded.slice(0, cut))?.owners;
      const rest = folded.slice(cut);
      const others = index.parts.get(rest)?.owners;
      if (owners && (callings.has(rest) || [...owners].some((owner) => others?.has(owner)))) {
        const second = { text: text.slice(cut), folded: rest, start: start + cut };
        return [{ text: text.slice(0, cut), folded: folded.slice(0, cut), start }, second];
      }
    }
    return [word];
  }

  const wordsOf = (text: string): Word[] =>
    wordsIn(text, joinedWord).flatMap((word) => {
      if (index.words.has(word.folded)) return [word];
      if (!word.text.includes('\u200c')) return partJoined(word);
      const pieces = wordsIn(word.text, shortWord);
      return pieces.map((piece) => ({ ...piece, start: word.start + piece.start }));
    });

  /** Whether two words that follow each other belong to the name of one person. */
  function areOfOne(text: string, first: Word | undefined, second: Word | undefined): boolean {
    if (first === undefined || second === undefined || first.folded === second.folded) return false;
    const owners = index.parts.get(first.folded)?.owners;
    const others = index.parts.get(second.folded)?.owners;
    if (owners === undefined || others === undefined) return false;
    return isNext(text, first, second) && [...owners].some((owner) => others.has(owner));
  }

  function isName(text: string, words: readonly Word[], place: number): boolean {
    const word = words[place] as Word;
    if (!index.everyday.has(word.folded) || text[word.start - 1] === '@') return true;
    if (/^\p{Lu}/u.test(word.text)) return !isVerb(text, word);
    const [before, after] = [words[place - 1], words[place + 1]];
    // "from the" stands in many an address book, and in most texts.
    const isTelling = (other?: Word) => !besideNames.has(other?.folded ?? '');
    return (
      (after !== undefined && callings.has(after.folded) && isNext(text, word, after)) ||
      (isTelling(before) && areOfOne(text, before, word)) ||
      (isTelling(after) && areOfOne(text, word, after))
    );
  }

  return (text, isPerson) => {
    const words = wordsOf(text);
    const found: FoundName[] = [];
    for (let place = 0; place < words.length; place += 1) {
      const word = words[place] as Word;
      const { start, folded } = word;
      const phrase = index.phrases
        .get(folded)
        ?.find((each) => each.words.every((part, i) => words[place + i]?.folded === part));
      const part = index.parts.get(folded);
      if (phrase !== undefined) {
        place += phrase.words.length - 1;
        found.push({ start, end: endOf(words[place] as Word), name: phrase.name });
      } else if (
        part !== undefined &&
        (isName(text, words, place) ||
          isPerson?.(text.slice(0, endOf(word)), text.slice(endOf(word))))
      ) {
        found.push({ start, end: endOf(word), name: part.name });
      }
    }
    return found;
  };
}

/** The text with something else for each name in it; `change` gets it as it is known and as it is written. */
export function replaceNames(
  text: string,
  findNames: NameFinder,
  change: (name: string, written: string) => string,
): string {
  let changed = '';
  let rest = 0;
  for (const { start, end, name } of findNames(text)) {
    changed += text.slice(rest, start) + change(name, text.slice(start, end));
    rest = end;
  }
  return changed + text.slice(rest);
}
