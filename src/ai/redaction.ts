import { withAsciiDigits } from '@/lib/asciiDigits';
import { isRecord } from '@/lib/isRecord';
import { betweenMarks } from './privacy/marks';

const bareGreeting =
  /^(?:hi|hello|thanks|thank you|ok|okay|سلام|ممنون|صبح بخیر|چشم)[.!?\u061f\s]*$/i;

const SHORTEST_ACCOUNT = 13;

/** A country, then mostly digits: "LH4567 leaves at nine" begins like one. Words after it are no part of it. */
function accountIn(found: string): string {
  const [account = '', number = ''] = /^..(.*\d)[a-z]*/i.exec(found) ?? [];
  const signs = number.replace(/[ -]/g, '');
  const digits = signs.replace(/\D/g, '');
  return signs.length >= SHORTEST_ACCOUNT && digits.length * 2 >= signs.length ? account : '';
}

const whole = (found: string) => found;

/** What no ordinary word looks like: letters with digits, a long number, or something in quotes. */
const code = String.raw`(?:(?!\d+(?:st|nd|rd|th|-[a-z]+)\b)(?=[^\s,;،؛]*\d)(?=[^\s,;،؛]*[a-z])[^\s,;،؛]{3,}[^\s,;،؛.!?؟)]|\d{4,}|["'«“‘][^"'»”’\n]{3,60}["'»”’])`;
/** "My password is hunter2", "the PIN for the gate is 4821". "The password is wrong" stays. */
const afterPassword = String.raw`(?<=\b(?:password|passwd|passcode|passphrase|pwd|pin(?:[ -](?:code|number))?)(?:\s?[:=]\s{0,3}|(?:['’]s|(?:\s(?:for|of|to|on|at)(?:\s[\w'’-]{1,20}){1,4})?\s(?:is|was)(?:\s(?:now|still))?:?)?\s{1,3}))`;
/** «رمزم ۱۲۳۴ است», «رمز وای‌فای golabi7». Not the money that is called so, nor the year of something: «در» is a door, too, but not before a number. */
const afterPersianPassword = String.raw`(?<=(?<![\p{L}\p{M}])(?:رمز(?![\s\u200c]?ارز)|پسورد|گذرواژه|کلمه\u0654?[\s\u200c]?عبور)[\p{L}\p{M}]{0,3}(?:[\s\u200c]{1,2}(?!(?:سال|از|تا|ساعت|تاریخ)\s|در\s+\d)[\p{L}\p{M}]{1,20}){0,4}[\s:=]{1,3})`;

/** What to look for, its label, and how much of a find it is. In this order: a key would otherwise be taken apart as numbers. */
const secrets: readonly (readonly [RegExp, string, ((found: string) => string)?])[] = [
  // The end may have been cut off.
  [/-----BEGIN [^-]*PRIVATE KEY-----[\s\S]*?(?:-----END [^-]*PRIVATE KEY-----|$)/g, '[SECRET]'],
  [
    /\b(?:bearer\s+|(?:password|passwd|secret|api[_-]?key|access[_-]?token)\s*[:=]\s*)[^\s,;]+/gi,
    '[SECRET]',
  ],
  // The word for "red" ends alike.
  [/(?<![\u0600-\u06ff])رمز(?:[\s\u200c]*عبور)?\s*[:=]\s*[^\s,;]+/g, '[SECRET]'],
  // What it opens stands behind the word in Persian: «رمز وای‌فای: golabi7». "The secret of success: work" is none.
  [
    /(?<![\p{L}\p{M}])(?:رمز|پسورد|گذرواژه|کلمه\u0654?[\s\u200c]*عبور)[\p{L}\p{M}]{0,3}(?:[\s\u200c]+[\p{L}\p{M}]+){0,3}\s*[:=]\s*(?=[^\s,;]*[a-z\d])[^\s,;]+/giu,
    '[SECRET]',
  ],
  [new RegExp(afterPassword + code, 'gi'), '[SECRET]'],
  [new RegExp(afterPersianPassword + code, 'giu'), '[SECRET]'],
  [/\bcv[vc]2?\s?[:=]?\s?\d{3,4}\b/gi, '[SECRET]'],
  [/\bsk-[\w-]{12,}\b/g, '[SECRET]'],
  [/\bgh[pousr]_\w{12,}\b/g, '[SECRET]'],
  [/\beyJ[\w-]*\.[\w-]+\.[\w-]+\b/g, '[SECRET]'],
  // No name before an @ is longer, and without an end each letter of a text would be one to begin with.
  [/[a-z\d._%+-]{1,64}@[a-z\d.-]+\.[a-z]{2,}/gi, '[EMAIL]'],
  [/\b[a-z]{2}\d{2}(?:[ -]?[a-z\d]){11,30}\b/gi, '[ACCOUNT]', accountIn],
  // Between its groups may stand dashes of all kinds, or the joiner that Persian keyboards have for a space.
  [/\+?\d[\d ().\u200c-\u2015-]{6,}\d/g, '[NUMBER]'],
  // A card's number, whatever parts its groups.
  [/(?<!\d)\d{4}(?: ?[/_|] ?\d{4}){3}(?!\d)/g, '[NUMBER]'],
];

/**
 * Replaces what a pattern finds, whatever digits it is written in; `change` gets it as it was written. Digits of all
 * keyboards take one place, so that both forms of a text have the same places.
 */
export function replaceFound(
  text: string,
  pattern: RegExp,
  change: (found: string) => string,
  partOf = whole,
): string {
  const plain = withAsciiDigits(text);
  let changed = '';
  let end = 0;
  pattern.lastIndex = 0;
  for (let match = pattern.exec(plain); match !== null; match = pattern.exec(plain)) {
    const { length } = partOf(match[0]);
    // What is none may hide the beginning of one.
    pattern.lastIndex = match.index + Math.max(1, length);
    if (length === 0) continue;
    changed += text.slice(end, match.index) + change(text.slice(match.index, match.index + length));
    end = match.index + length;
  }
  return changed + text.slice(end);
}

/** Letters and signs in their plain forms. Not fractions and powers: "1½" would become eleven halves, and "m²" m2. */
export const inPlainForms = (text: string): string =>
  text.replace(/\P{No}+/gu, (part) => part.normalize('NFKC'));

/** The text with something else for each secret, address, account and number in it, and with its digits as they were. */
export const hidePrivate = (text: string, hide: (found: string, label: string) => string): string =>
  secrets.reduce(
    (left, [pattern, label, partOf]) =>
      betweenMarks(left, (part) =>
        replaceFound(part, pattern, (found) => hide(found, label), partOf),
      ),
    inPlainForms(text),
  );

/** A greeting alone tells AI nothing. */
export const isBareGreeting = (text: string) => bareGreeting.test(text.trim());

/** The text without what nobody should learn from it: secrets, addresses, accounts and numbers. */
export const redactForAi = (text: string): string => withAsciiDigits(redactAsWritten(text));

/** The same with its digits as they were, for what is redacted long before it leaves. */
export const redactAsWritten = (text: string): string =>
  isBareGreeting(text) ? '' : hidePrivate(text, (_, label) => label);

const participantFields = new Set(['senderName', 'conversationName', 'username', 'displayName']);
const textFields = new Set([
  'text',
  'draft',
  'question',
  'sourceText',
  'content',
  'title',
  // Of categories.
  'name',
  'summary',
]);

/** A copy of a request's body without names of people, and with its texts redacted. */
export function redactAiPayload<T>(body: T, redact = redactForAi): T {
  return redactUnder(body, '', redact) as T;
}

function redactUnder(value: unknown, key: string, redact: typeof redactForAi): unknown {
  if (typeof value === 'string') {
    if (participantFields.has(key)) return '[PARTICIPANT]';
    return textFields.has(key) ? redact(value) : value;
  }
  if (Array.isArray(value)) return value.map((each) => redactUnder(each, key, redact));
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, field]) => [name, redactUnder(field, name, redact)]),
  );
}
