import { isAskedFor } from '@/ai/isAskedFor';
import { hidePrivate, isBareGreeting, replaceFound } from '@/ai/redaction';
import { createNameFinder, type KnownNames, type NameFinder, replaceNames } from './knownNames';
import { mapTexts } from './mapTexts';
import { between, betweenMarks, createMarks, markPattern } from './marks';
import { createPeopleMarks } from './peopleMarks';

/** Hides names, codes and amounts from AI, and puts them back into its answer. */
export interface EntityTokenizer {
  tokenize: (text: string) => string;
  /** The same for a question about what people have written. */
  tokenizeQuestion: (text: string) => string;
  /** The same for every text in a JSON text; its keys and numbers stay, and the texts of the app's own fields. */
  tokenizeContext: (json: string, ownFields?: ReadonlySet<string>) => string;
  /** All that was hidden as it was written, and names as they are known. Tokens that others have made stay. */
  restore: (text: string) => string;
  clear: () => void;
}

const timestamp = String.raw`(?<![\w-])\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d{3})?Z(?!\w)`;
const boardId = '[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}';
const messagePlace = String.raw`[1-9]\d{0,15}(?:\?message=[1-9]\d{0,15})?`;
/** Where our own conversations, messages and boards stand: the server knows their ids, and answers lead back to them. */
const ownAddress = String.raw`(?:\[source: |(?<![\w.:/@-]))/chat/(?:boards/${boardId}|${messagePlace})(?![\w-])`;
/** Times that machines have written, own addresses, and what has been hidden before. */
const untouched = new RegExp(`${markPattern}|${timestamp}|${ownAddress}`, 'g');

/** What was redacted before it came here. */
const redactionMark = /\[(?:NUMBER|ACCOUNT|EMAIL)\]/g;

const entities = [
  // Titled names, with their title.
  /(?:شرکت|پروژه|آقای|خانم|مهندس|دکتر)\s+[\p{L}\p{N}_-]+(?:\s+\p{L}+)?/gu,
  // People and places of several words.
  /\b[A-Z][a-z]+(?:\s+[A-Z][a-z]+)+\b/g,
  // Tickets: "AB-123".
  /\b[A-Z]{2,}[- ]?\d+\b/g,
  /(?<![\p{L}\p{N}_])(?:[$€£]\s*)?\d[\d,.]*(?:\s*(?:تومان|ریال|دلار|میلیون|میلیارد|usd|eur))?(?![\p{L}\p{N}_])/giu,
];
/** Those that stand within a word would come back as others. */
const ownDigits = /[\u0660-\u0669\u06f0-\u06f9]+/g;

/** For one question and its answer. The names are those of the people and things that it may speak of. */
export function createEntityTokenizer(names: KnownNames = {}): EntityTokenizer {
  const { markFor, restore, clear } = createMarks();
  const findNames = createNameFinder(names);

  const markPeople = createPeopleMarks(findNames, markFor);

  function maskPiece(piece: string, findIn: NameFinder): string {
    const text = isBareGreeting(piece)
      ? piece.trim().normalize('NFKC')
      : hidePrivate(piece, (found, label) => (label === '[SECRET]' ? label : markFor(found)));
    const named = betweenMarks(text, (part) => replaceNames(part, findIn, markFor));
    const masked = [redactionMark, ...entities].reduce(
      (left, pattern) => betweenMarks(left, (part) => replaceFound(part, pattern, markFor)),
      named,
    );
    return betweenMarks(masked, (part) => part.replace(ownDigits, (digits) => markFor(digits)));
  }
  const maskWith = (findIn: NameFinder) => (text: string) =>
    between(markPeople(text), untouched, (piece) => maskPiece(piece, findIn));
  const tokenize = maskWith(findNames);

  return {
    tokenize,
    tokenizeQuestion: maskWith((text) => findNames(text, isAskedFor)),
    tokenizeContext: (json, ownFields) =>
      JSON.stringify(mapTexts(JSON.parse(json), tokenize, ownFields)),
    restore,
    clear,
  };
}
