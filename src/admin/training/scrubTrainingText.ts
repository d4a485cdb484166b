import { withAsciiDigits } from '@/lib/asciiDigits';

type Rule = readonly [
  pattern: RegExp,
  written: string | ((found: string, ending?: string) => string),
];

const PRIVATE_KEY = '[A-Z ]*PRIVATE KEY-----';

/** In this order: a key would otherwise be taken apart as numbers. */
const secretRules: readonly Rule[] = [
  [new RegExp(`-----BEGIN ${PRIVATE_KEY}[^]*?(?:-----END ${PRIVATE_KEY}|$)`, 'g'), '[PRIVATE_KEY]'],
  [/\b(?:postgres(?:ql)?|mysql|mongodb(?:\+srv)?|redis):\/\/\S*/gi, '[CONNECTION]'],
  [/\bBearer\s+[^\s,;]+/gi, 'Bearer [SECRET]'],
  [/\beyJ[\w-]+\.[\w-]+\.[\w-]+\b/g, '[SECRET]'],
  [
    /(?:password|passwd|api[_ -]?key|secret|token|رمز(?:\s*عبور)?)\s*[:=]\s*(?:"[^"]*"|'[^']*'|[^\s,;]+)/gi,
    '[SECRET]',
  ],
  [/\b(?:sk-|ghp_|github_pat_|AKIA)[\w-]{12,}\b/g, '[SECRET]'],
  // Also takes runs without an address behind them, and leaves them: looking for one from each letter of a long
  // run anew would hold the page for seconds.
  [
    /[\w.+-]+(@[\w.-]+\.[a-z]{2,})?/gi,
    (found, address) => (address === undefined ? found : '[EMAIL]'),
  ],
  [/\bIR(?:[ -]*\d){24}\b/gi, '[BANK_ACCOUNT]'],
  [/(?:\+?98|0098|0)9(?:[ -]*\d){9}\b/g, '[PHONE]'],
  [/(?<!\d)(?:\d[ -]?){10,19}(?!\d)/g, '[IDENTIFIER]'],
];

const personRules: readonly Rule[] = [
  [/(?:آقای|خانم|مهندس|دکتر)\s+\p{L}+(?:\s+\p{L}+)?/gu, '[PERSON]'],
  [/\b(?:Mrs?|Ms|Dr)\.?\s+[A-Z][a-z]+(?:\s+[A-Z][a-z]+)?/g, '[PERSON]'],
];

const allRules = [...secretRules, ...personRules];

/** What stands for something taken out. It is never taken for private itself. */
const TAG =
  /(\[(?:ENTITY_[0-9A-F]{24}|PRIVATE_KEY|CONNECTION|SECRET|EMAIL|BANK_ACCOUNT|PHONE|IDENTIFIER|PERSON)\])/;
const LONGEST_TAG = '[ENTITY_]'.length + 24;
const MOST_PASSES = 16;

/** The stretches between tags have even places, the tags odd ones. */
export const splitAtTags = (text: string): string[] => text.split(TAG);

export function normalizeTrainingText(text: string): string {
  return withAsciiDigits(text.normalize('NFKC')).replace(
    /[\u200b-\u200f\u202a-\u202e\u2066-\u2069]/g,
    '',
  );
}

const applyRules = (text: string, rules: readonly Rule[]): string =>
  rules.reduce((left, [pattern, written]) => left.replace(pattern, written as string), text);

function scrubUntilSettled(text: string, rules: readonly Rule[]): string {
  let scrubbed = text;
  for (let pass = 0; pass < MOST_PASSES; pass += 1) {
    const before = scrubbed;
    scrubbed = splitAtTags(before)
      .map((part, place) => (place % 2 === 0 ? applyRules(part, rules) : part))
      .join('');
    if (scrubbed === before) break;
  }
  return scrubbed;
}

/** The text without secrets, addresses, numbers and titled names. */
export function scrubTrainingText(text: string): string {
  return scrubUntilSettled(normalizeTrainingText(text), allRules);
}

/** Leaves titled names, for which the user may have listed a tag of their own. Takes a normalized text. */
export const scrubAllButPeople = (text: string): string => scrubUntilSettled(text, secretRules);

/** The most characters that are sent as one source. */
export const trainingSourceLimit = 3980;

let letters: Intl.Segmenter | undefined;

/** Where a text that is too long ends: before the letter or the tag that would not be whole. */
function endWithin(text: string, limit: number): number {
  const start = Math.max(0, limit - LONGEST_TAG);
  let place = start;
  for (const [number, part] of splitAtTags(text.slice(start, limit + LONGEST_TAG)).entries()) {
    if (number % 2 === 1 && place < limit && place + part.length > limit) return place;
    place += part.length;
  }
  letters ??= new Intl.Segmenter();
  return letters.segment(text).containing(limit)?.index || limit;
}

export function cutTrainingText(text: string): string[] {
  const pieces: string[] = [];
  let rest = text;
  while (rest.length > trainingSourceLimit) {
    const end = endWithin(rest, trainingSourceLimit);
    pieces.push(rest.slice(0, end));
    rest = rest.slice(end);
  }
  return rest === '' ? pieces : [...pieces, rest];
}
