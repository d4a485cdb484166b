import { plainText, redactForAi } from '@/ai/redaction';

/** Hides names, codes and amounts from AI, and puts them back into its answer. */
export interface EntityTokenizer {
  tokenize: (text: string) => string;
  /** The same for every text in a JSON text; its keys and numbers stay, and the texts of the app's own fields. */
  tokenizeContext: (json: string, ownFields?: ReadonlySet<string>) => string;
  /** Tokens that others have made stay. */
  restore: (text: string) => string;
  clear: () => void;
}

const token = /\[ENTITY_0x[0-9a-f]{32}\]/g;
const timestamp = String.raw`(?<![\w-])\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d{3})?Z(?!\w)`;
const boardId = '[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}';
const messagePlace = String.raw`[1-9]\d{0,15}(?:\?message=[1-9]\d{0,15})?`;
/** Where our own conversations, messages and boards stand: the server knows their ids, and answers lead back to them. */
const ownAddress = String.raw`(?:\[source: |(?<![\w.:/@-]))/chat/(?:boards/${boardId}|${messagePlace})(?![\w-])`;
/** Times that machines have written, own addresses, and what has been hidden before. */
const untouched = new RegExp(`${token.source}|${timestamp}|${ownAddress}`, 'g');

/** What the redaction leaves in place of a number or an address. */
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

const withoutJoiner = (text: string) => text.replaceAll('\u200c', '');

/** Finds a name as people write it: with or without the joiner between its parts. */
function nameAsPattern(name: string): RegExp {
  const letters = [...name].map((letter) => letter.replace(/[\\^$.*+?()[\]{}|]/, '\\$&'));
  return new RegExp(letters.join('\u200c*'), 'gu');
}

/** Does something to the text between the matches, and leaves these as they are. */
function between(text: string, kept: RegExp, change: (text: string) => string): string {
  let changed = '';
  let end = 0;
  for (const match of text.matchAll(kept)) {
    changed += change(text.slice(end, match.index)) + match[0];
    end = match.index + match[0].length;
  }
  return changed + change(text.slice(end));
}

const nothing: ReadonlySet<string> = new Set();

function mapTexts(
  value: unknown,
  change: (text: string) => string,
  kept: ReadonlySet<string>,
): unknown {
  if (typeof value === 'string') return change(value);
  if (Array.isArray(value)) return value.map((each) => mapTexts(each, change, kept));
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, field]) => [
      name,
      typeof field === 'string' && kept.has(name) ? field : mapTexts(field, change, kept),
    ]),
  );
}

/** For one question and its answer. The names are those of the people and things that it may speak of. */
export function createEntityTokenizer(knownNames: readonly string[] = []): EntityTokenizer {
  const tokens = new Map<string, string>();
  const texts = new Map<string, string>();
  // The text is changed in the same way before it is searched; an unlike name would go out as it is.
  const plainNames = knownNames.map((name) => withoutJoiner(plainText(name)).trim());
  const names = [...new Set(plainNames)]
    .filter((name) => name.length > 1)
    .sort((a, b) => b.length - a.length)
    .map(nameAsPattern);

  function tokenFor(text: string): string {
    let known = tokens.get(text);
    if (known === undefined) {
      known = `[ENTITY_0x${crypto.randomUUID().replaceAll('-', '')}]`;
      tokens.set(text, known);
      texts.set(known, text);
    }
    return known;
  }

  const maskPiece = (piece: string) => {
    const redacted = redactForAi(piece);
    const text = redacted === '' ? piece.trim() : redacted;
    return [redactionMark, ...names, ...entities].reduce(
      (masked, pattern) => between(masked, token, (part) => part.replace(pattern, tokenFor)),
      text,
    );
  };
  const tokenize = (text: string) => between(text, untouched, maskPiece);

  return {
    tokenize,
    tokenizeContext: (json, ownFields = nothing) =>
      JSON.stringify(mapTexts(JSON.parse(json), tokenize, ownFields)),
    restore: (text) => text.replace(token, (each) => texts.get(each) ?? each),
    clear: () => {
      tokens.clear();
      texts.clear();
    },
  };
}
