import { withAsciiDigits } from '@/lib/asciiDigits';
import { foldText } from '@/lib/searchText';
import { everydayNames, wordsBesideNames } from './everydayNames';

export interface KnownNames {
  /** Found by each of their parts. */
  people?: readonly string[];
  /** Of conversations and accounts, and all else: found as a whole. */
  titles?: readonly string[];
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

const fold = (text: string) => foldText(withAsciiDigits(text));

function wordsIn(text: string, pattern: RegExp): Word[] {
  return Array.from(text.matchAll(pattern), (match) => ({
    text: match[0],
    start: match.index,
    folded: fold(match[0]),
  }));
}

/** A half space stands within names and before endings: «علی‌رضا», «سارا‌جان». */
const joinedWord = /[\p{L}\p{M}\p{N}_\u200c]+/gu;
const shortWord = /[\p{L}\p{M}\p{N}_]+/gu;
const endOf = ({ start, text }: Word) => start + text.length;

/** Finds names as people write them: in any letter case, on any keyboard, and never within other words. */
export function createNameFinder({ people = [], titles = [] }: KnownNames) {
  const parts = new Map<string, Part>();
  /** By their first word, the longest first. */
  const phrases = new Map<string, Phrase[]>();
  const vocabulary = new Set<string>();

  function addPart(part: string, owner: string): void {
    const folded = fold(part);
    vocabulary.add(folded);
    const known = parts.get(folded);
    if (known === undefined) parts.set(folded, { name: part, owners: new Set([owner]) });
    else known.owners.add(owner);
  }
  function addPhrase(name: string, pattern = joinedWord): void {
    const words = wordsIn(name, pattern).map(({ folded }) => folded);
    const [first] = words;
    if (first === undefined || name.length < 2) return;
    for (const word of words) vocabulary.add(word);
    const alike = phrases.get(first) ?? [];
    alike.push({ name, words });
    phrases.set(first, alike);
  }

  for (const name of new Set(people)) {
    const words = wordsIn(name, joinedWord).filter(
      ({ folded }) => folded.length > 1 && /\p{L}/u.test(folded),
    );
    for (const { text } of words) {
      addPart(text, name);
      // Many people type a space for the half space.
      if (text.includes('\u200c')) addPhrase(text, shortWord);
    }
    if (words.length === 0) addPhrase(name);
  }
  const persons = new Set(people.map((name) => fold(name.trim())));
  for (const name of new Set(titles)) {
    const title = name.trim();
    const isOfPerson = ({ folded }: Word) => parts.has(folded) && !everydayNames.has(folded);
    // One person must not have two names for whoever reads only marks.
    if (persons.has(fold(title)) || wordsIn(title, joinedWord).every(isOfPerson)) continue;
    if (everydayNames.has(fold(title))) addPart(title, title);
    else addPhrase(title);
  }
  for (const alike of phrases.values()) alike.sort((a, b) => b.words.length - a.words.length);

  function wordsOf(text: string): Word[] {
    return wordsIn(text, joinedWord).flatMap((word) => {
      if (!word.text.includes('\u200c') || vocabulary.has(word.folded)) return [word];
      return wordsIn(word.text, shortWord).map((each) => ({
        ...each,
        start: word.start + each.start,
      }));
    });
  }

  return (text: string): FoundName[] => {
    const words = wordsOf(text);
    const found: FoundName[] = [];

    const isBeside = (word: Word, part: Part, other: Word | undefined) => {
      const { name, owners } = (other && parts.get(other.folded)) ?? {};
      if (other === undefined || owners === undefined || name === part.name) return false;
      const [first, second] = word.start < other.start ? [word, other] : [other, word];
      if (!/^[\s\u200c-]+$/.test(text.slice(endOf(first), second.start))) return false;
      // "from the" stands in many an address book, and in most texts.
      return (
        !wordsBesideNames.has(other.folded) && [...owners].some((owner) => part.owners.has(owner))
      );
    };
    const isName = (place: number, part: Part) => {
      const word = words[place] as Word;
      return (
        !everydayNames.has(word.folded) ||
        /^\p{Lu}/u.test(word.text) ||
        isBeside(word, part, words[place - 1]) ||
        isBeside(word, part, words[place + 1])
      );
    };

    for (let place = 0; place < words.length; place += 1) {
      const word = words[place] as Word;
      const phrase = phrases
        .get(word.folded)
        ?.find((each) => each.words.every((part, i) => words[place + i]?.folded === part));
      if (phrase !== undefined) {
        place += phrase.words.length - 1;
        found.push({ start: word.start, end: endOf(words[place] as Word), name: phrase.name });
        continue;
      }
      const part = parts.get(word.folded);
      if (part !== undefined && isName(place, part)) {
        found.push({ start: word.start, end: endOf(word), name: part.name });
      }
    }
    return found;
  };
}
