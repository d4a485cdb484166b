import type { MemoryNodeKind } from './nodeKinds';

/**
 * Persian writes the parts of a word with a zero-width non-joiner between them, with a blank, or joined, depending on
 * the keyboard: each is found.
 */
const JOINT = String.raw`[\s\u200c]*`;

const joined = (...parts: string[]) => parts.join(JOINT);

export const PERSIAN_DECIDED = [
  joined('تصمیم', 'گرفتیم'),
  joined('توافق', 'کردیم'),
  joined('تصویب', 'شد'),
].join('|');

/** Keyboards put the mark before or behind its letter. */
export const PERSIAN_PLEASE = 'لطف(?:اً|ًا)';

/** What begins a text of these kinds, and says no more than the kind does. */
export const PERSIAN_DECISIONS = joined('تصمیم', 'ها');
export const PERSIAN_ACTIONS = joined('اقدام', 'ها');
export const PERSIAN_MINUTES = joined('صورت', 'جلسه');

const anyOf = (...alternatives: string[]) => new RegExp(alternatives.join('|'), 'i');

/** The text records a decision. */
export const decisionPattern = anyOf(
  String.raw`\b(?:we\s+(?:decided|agreed|approved)|(?:decided|agreed)\s+to|final\s+decision)\b`,
  String.raw`\b(?:decision|approved)\s*:`,
  PERSIAN_DECIDED,
  String.raw`تصمیم\s*:`,
);

/** The text holds a task or a request. */
export const taskPattern = anyOf(
  String.raw`\b(?:todo|to-do|to do|action\s+item|deadline)\s*:`,
  String.raw`\b(?:please\s+(?:send|review|finish|prepare|update)|need\s+to|due\s+(?:on|by))\b`,
  String.raw`(?:وظیفه|اقدام|مهلت)\s*:`,
  PERSIAN_PLEASE,
  String.raw`باید\s`,
);

/** Persian words hold non-joiners. */
const LETTER = String.raw`[\p{L}\p{N}\u200c_]`;
const WORD = String.raw`[\p{L}\p{N}\u200c_-]+`;
const CONNECTING = 'on|by|with|for|is|in|will|and|تا|در|با';

interface EntityPattern {
  kind: MemoryNodeKind;
  relation: string;
  /** The first group is the name. */
  pattern: RegExp;
}

const entityPatterns: readonly EntityPattern[] = [
  { kind: 'topic', relation: 'mentions', pattern: /#([\p{L}\p{N}\u200c_-]{2,40})/gu },
  {
    kind: 'topic',
    relation: 'about',
    pattern: new RegExp(
      String.raw`(?:\bproject|پروژه)\s+(${WORD}(?:\s+(?!(?:${CONNECTING})(?!${LETTER}))${WORD})?)`,
      'giu',
    ),
  },
  { kind: 'person', relation: 'mentions', pattern: /@([\p{L}\p{N}_.-]{2,40})/gu },
  {
    kind: 'file',
    relation: 'mentions',
    pattern:
      /(?<!\S)([\p{L}\p{N}\u200c_-]+\.(?:pdf|docx?|xlsx?|pptx?|csv|txt|png|jpe?g|zip))(?![\p{L}\p{N}])/giu,
  },
  {
    kind: 'date',
    relation: 'mentions',
    pattern: /\b(20\d{2}[-/]\d{1,2}[-/]\d{1,2}|\d{1,2}[-/]\d{1,2}[-/]20\d{2})\b/g,
  },
];

export interface Mention {
  kind: MemoryNodeKind;
  name: string;
  relation: string;
}

/** Every topic, person, file and date that a text names, as often as it does. */
export function findMentions(text: string): Mention[] {
  return entityPatterns.flatMap(({ kind, relation, pattern }) =>
    Array.from(text.matchAll(pattern), ([, name = '']) => ({ kind, name, relation })),
  );
}
