import { isRecord } from '@/lib/ids';

const bareGreeting =
  /^(?:hi|hello|thanks|thank you|ok|okay|سلام|ممنون|صبح بخیر|چشم)[.!?\u061f\s]*$/i;
const easternDigits = /[\u0660-\u0669\u06f0-\u06f9]/g;

/** In this order: a key would otherwise be taken apart as numbers. */
const secrets: readonly (readonly [RegExp, string])[] = [
  [/-----BEGIN [^-]*PRIVATE KEY-----[\s\S]*?-----END [^-]*PRIVATE KEY-----/g, '[SECRET]'],
  [
    /\b(?:bearer\s+|(?:password|passwd|secret|api[_-]?key|access[_-]?token)\s*[:=]\s*)[^\s,;]+/gi,
    '[SECRET]',
  ],
  [/\bsk-[\w-]{12,}\b/g, '[SECRET]'],
  [/\bgh[pousr]_\w{12,}\b/g, '[SECRET]'],
  [/\beyJ[\w-]*\.[\w-]+\.[\w-]+\b/g, '[SECRET]'],
  [/[a-z\d._%+-]+@[a-z\d.-]+\.[a-z]{2,}/gi, '[EMAIL]'],
  [/\b[a-z]{2}\d{2}(?:[ -]?[a-z\d]){11,30}\b/gi, '[ACCOUNT]'],
  [/\+?\d[\d ().-]{6,}\d/g, '[NUMBER]'],
];

/** The text without what nobody should learn from it: secrets, addresses, accounts and numbers. */
export function redactForAi(text: string): string {
  if (bareGreeting.test(text.trim())) return '';
  const plain = text
    .normalize('NFKC')
    // The last four bits of both rows of digits are their value.
    .replace(easternDigits, (digit) => String(digit.charCodeAt(0) & 0xf));
  return secrets.reduce((left, [pattern, label]) => left.replace(pattern, label), plain);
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
