import { parseDependencyLines } from '@/advisor/memory/graph/dependencies';
import { addressOf } from '@/advisor/memory/graph/evidenceAddress';
import type { MemoryEvidence } from '@/advisor/memory/graph/memoryGraph';
import { nodeEvidence } from '@/advisor/memory/graph/nodeEvidence';
import type { MemorySnapshot } from '@/advisor/memory/memorySnapshot';
import { selectionProblems } from '@/advisor/memory/sources/selectionProblems';
import { namePeopleFor } from '@/ai/personForAi';
import type { EntityTokenizer } from '@/ai/privacy/entityTokenizer';
import type { KnownNames } from '@/ai/privacy/knownNames';
import { listedNames } from '@/ai/privacy/listedNames';
import { getLanguage } from '@/i18n/translate';
import { nextTurn } from '@/lib/nextTurn';
import { cutText } from '@/lib/texts';
import { deviceTimezone } from '@/tools/reminders/parser/parseReminderIntent';
import type { Reminder } from '@/tools/reminders/reminderService';
import {
  evidenceToConversations,
  timestamp,
  wordsWithoutSecrets,
} from './evidence/conversationExcerpts';
import type { NamedPeople } from './evidence/namedPeople';
import { packAdvisorContext } from './evidence/packAdvisorContext';

const LONGEST_NOTES = 6000;
const LONGEST_STYLE = 1000;
const MOST_BOARD_MEMORIES = 16;
const FOCUS_EVIDENCE = 6;

const FIRST_BUDGET = 42_000;
const LAST_BUDGET = 12_000;
const LONGEST_CONTEXT = 58_000;

/**
 * What the app writes itself goes out as it stands: a sentence with a number, or with the name of somebody's chat in it,
 * would arrive full of masks. None of these fields ever holds a word of a person.
 */
const ownFields: ReadonlySet<string> = new Set([
  'timezone',
  'from',
  'to',
  'preferredLanguage',
  'languageDirective',
  'note',
  'type',
  'status',
  'source',
  'url',
  'boardId',
  'cardId',
  'dueAt',
  'priority',
]);

const directives = {
  en: 'Answer naturally in English.',
  fa: 'Answer naturally in Persian (فارسی).',
};

const packing = {
  recentMessageLimit: 80,
  note: 'The evidence was retrieved from the encrypted local memory graph. It is a bounded index and not complete history. Never treat unavailable or omitted content as known. Names joined by ≡ are those of one person.',
};

export interface FocusedVoice {
  url: string;
  minutes: string;
  transcript: string;
}

export interface ContextMaterial {
  question: string;
  snapshot: MemorySnapshot;
  boardIds: readonly string[];
  evidence: readonly MemoryEvidence[];
  focusNodeId: string | undefined;
  people: NamedPeople;
  focusedVoice: FocusedVoice | null;
  style: string;
  notes: string;
  commitments: readonly Reminder[];
  /** The beginning of today, when the question is about it. */
  since: Date | null;
}

/** "Open" and "List" on two lines would pass for the name of somebody. */
const onOneLine = (words: string) => words.replace(/\s*\n\s*/g, '; ');

/** The due date of a card has a field of its own, in a form that passes the masks. */
const withoutDueLine = ({ text: words, dueAt }: MemoryEvidence) =>
  dueAt === undefined ? words : words.replace(/^Due: .*\n?/m, '');

const boardMemory = (item: MemoryEvidence) => ({
  board: cutText(item.dialog, 100),
  boardId: item.boardId,
  cardId: item.cardId,
  url: addressOf(item),
  source: item.origin,
  dueAt: item.dueAt,
  isDone: item.isDone,
  excerpt: onOneLine(wordsWithoutSecrets(withoutDueLine(item), 600)),
});

const focusMemory = (item: MemoryEvidence) => ({
  conversation: cutText(item.dialog, 100),
  messageId: item.messageId,
  url: addressOf(item),
  source: item.origin,
  excerpt: onOneLine(wordsWithoutSecrets(item.text, 800)),
});

function baseContext(material: ContextMaterial, titled: (item: MemoryEvidence) => MemoryEvidence) {
  const { question, snapshot, boardIds, evidence, focusNodeId, since } = material;
  const { graph, ids } = snapshot;
  const isPersian = /[\u0600-\u06ff]/.test(question) || getLanguage() === 'fa';
  const preferredLanguage = isPersian ? 'fa' : 'en';
  const notes = cutText(material.notes.trim(), LONGEST_NOTES);
  const focused =
    focusNodeId === undefined
      ? []
      : nodeEvidence(graph, focusNodeId, ids, FOCUS_EVIDENCE, boardIds);
  return {
    // Without it, whoever answers cannot tell what is due this week.
    referenceDate: new Date().toISOString(),
    timezone: deviceTimezone(),
    requestedPeriod: since && { from: since.toISOString(), to: new Date().toISOString() },
    preferredLanguage,
    languageDirective: directives[preferredLanguage],
    communicationStyle: cutText(material.style, LONGEST_STYLE),
    personalNotesAndDependencies: notes,
    knowledgeGraph: parseDependencyLines(notes),
    memoryGraphCoverage: graph.coverage,
    memoryGraphEvidence: focused.map((item) => focusMemory(titled(item))),
    boardMemories: evidence
      .filter(({ boardId }) => boardId !== undefined)
      .slice(0, MOST_BOARD_MEMORIES)
      .map(boardMemory),
    focusedVoiceSource: material.focusedVoice,
    activeCommitments: material.commitments.map(({ title, due_at, priority }) => ({
      title: cutText(title, 200),
      dueAt: timestamp(due_at) ?? '',
      priority,
    })),
  };
}

/** Everybody and everything whose name must not leave the device. */
export function namesToHide(
  known: Required<Omit<KnownNames, 'rooms'>>,
  entities: string,
  { evidence, snapshot }: Pick<ContextMaterial, 'evidence' | 'snapshot'>,
): KnownNames {
  // The senders of all else are words of the app's own, such as "Board".
  const hasPerson = ({ origin }: MemoryEvidence) =>
    ['message', 'saved', 'board_comment', 'board_activity'].includes(origin);
  return {
    ...known,
    people: [
      ...known.people,
      ...evidence
        .filter((item) => hasPerson(item) && item.sender !== 'You')
        .map((item) => item.sender),
      ...snapshot.boards.flatMap(({ members }) => members.map(({ name }) => name)),
    ],
    titles: [...known.titles, ...listedNames(entities)],
  };
}

/** What a question takes along, without names and numbers, and as much of it as the server takes. */
export async function sealContext(
  material: ContextMaterial,
  tokenizer: EntityTokenizer,
): Promise<string> {
  const { question, people, snapshot, evidence } = material;
  const nameFor = namePeopleFor(question);
  const titled = <Item extends { dialogId: number | null; dialog: string }>(item: Item): Item => {
    const partner = people.partnerIn(item.dialogId);
    return partner ? { ...item, dialog: nameFor(partner) } : item;
  };
  const signed = (item: MemoryEvidence): MemoryEvidence => {
    const writer = people.writerOf(item);
    return writer ? { ...item, sender: nameFor(writer) } : item;
  };
  const base = baseContext(material, titled);
  const excerpts = evidenceToConversations(
    snapshot.conversations.map(titled),
    evidence.map(signed),
  );
  let budget = FIRST_BUDGET;
  for (;;) {
    // Searching a text for hundreds of names holds the page.
    await nextTurn();
    const packed = packAdvisorContext(base, excerpts, budget, packing);
    const context = tokenizer.tokenizeContext(packed, ownFields);
    if (context.length <= LONGEST_CONTEXT) return context;
    if (budget <= LAST_BUDGET) throw new Error(selectionProblems.tooLarge);
    budget = Math.floor(budget * 0.8);
  }
}
