import { withAsciiDigits } from '@/lib/asciiDigits';
import { isRecord } from '@/lib/isRecord';

const bareGreeting =
  /^(?:hi|hello|thanks|thank you|ok|okay|سلام|ممنون|صبح بخیر|چشم)[.!?\u061f\s]*$/i;

/** In this order: a key would otherwise be taken apart as numbers. */
const secrets: readonly (readonly [RegExp, string])[] = [
  // The end may have been cut off.
  [/-----BEGIN [^-]*PRIVATE KEY-----[\s\S]*?(?:-----END [^-]*PRIVATE KEY-----|$)/g, '[SECRET]'],
  [
    /\b(?:bearer\s+|(?:password|passwd|secret|api[_-]?key|access[_-]?token)\s*[:=]\s*)[^\s,;]+/gi,
    '[SECRET]',
  ],
  [/\bsk-[\w-]{12,}\b/g, '[SECRET]'],
  [/\bgh[pousr]_\w{12,}\b/g, '[SECRET]'],
  [/\beyJ[\w-]*\.[\w-]+\.[\w-]+\b/g, '[SECRET]'],
  // No name before an @ is longer, and without an end each letter of a text would be one to begin with.
  [/[a-z\d._%+-]{1,64}@[a-z\d.-]+\.[a-z]{2,}/gi, '[EMAIL]'],
  [/\b[a-z]{2}\d{2}(?:[ -]?[a-z\d]){11,30}\b/gi, '[ACCOUNT]'],
  // Between its groups may stand dashes of all kinds, or the joiner that Persian keyboards have for a space.
  [/\+?\d[\d ().\u200c-\u2015-]{6,}\d/g, '[NUMBER]'],
];

/** Letters and digits in one form, however they were typed. */
export const plainText = (text: string): string => withAsciiDigits(text.normalize('NFKC'));

/** The text without what nobody should learn from it: secrets, addresses, accounts and numbers. */
export function redactForAi(text: string): string {
  if (bareGreeting.test(text.trim())) return '';
  return secrets.reduce((left, [pattern, label]) => left.replace(pattern, label), plainText(text));
}

const participantFields = new Set(['senderName', 'conversationName', 'username', 'displayName']);
const textFields = new Set(['text', 'draft', 'question', 'sourceText', 'content', 'title']);

/** A copy of a request's body without names of people, and with its texts redacted. */
export function redactAiPayload<T>(body: T): T {
  return redactUnder(body, '') as T;
}

function redactUnder(value: unknown, key: string): unknown {
  if (typeof value === 'string') {
    if (participantFields.has(key)) return '[PARTICIPANT]';
    return textFields.has(key) ? redactForAi(value) : value;
  }
  if (Array.isArray(value)) return value.map((each) => redactUnder(each, key));
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, field]) => [name, redactUnder(field, name)]),
  );
}
