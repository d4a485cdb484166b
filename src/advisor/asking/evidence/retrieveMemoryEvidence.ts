import type {
  EvidenceOrigin,
  MemoryEvidence,
  MemoryGraph,
} from '@/advisor/memory/graph/memoryGraph';
import { redactAsWritten } from '@/ai/redaction';
import { comparable } from '@/lib/keywords';
import { toLocalDateTimeInput } from '@/tools/reminders/reminderDates';
import { labelsOfAsked, type NamedPeople } from './namedPeople';
import { answersIntentOf, asksForDates, questionKeywords } from './questionIntent';

export interface EvidenceQuery {
  question: string;
  permittedDialogIds: readonly number[];
  permittedBoardIds?: readonly string[];
  /** The memory on the map that the question is about. */
  focusNodeId?: string | undefined;
  limit?: number;
  /** The beginning of the day that the question is about: what was said before is left out. */
  since?: Date | null;
  people?: NamedPeople;
}

const MOST_OF_ONE_SOURCE = 8;
const SEED_SCORE = 9;
const NEIGHBOUR_SCORE = 3;
const KEYWORD_SCORE = 5;
const INTENT_SCORE = 8;
const BOARD_SCORE = 3;
const originScores: Readonly<Partial<Record<EvidenceOrigin, number>>> = {
  saved: 2,
  note: 3,
  reminder: 3,
  minutes: 5,
  transcript: 2,
};

const WINDOW = 1100;
const BEFORE_KEYWORD = 180;

/** What hangs together with the words of the question on the map. */
function graphScores(
  { nodes, edges }: MemoryGraph,
  keywords: readonly string[],
  focusNodeId: string | undefined,
  labels: ReadonlySet<string>,
): ReadonlyMap<string, number> {
  const isSeed = (id: string, label: string) =>
    id === focusNodeId || labels.has(label) || keywords.some((keyword) => label.includes(keyword));
  const seeds = new Set(
    nodes.filter(({ id, label }) => isSeed(id, label.toLowerCase())).map(({ id }) => id),
  );
  const near = new Set(seeds);
  for (const { from, to } of edges) {
    if (seeds.has(from)) near.add(to);
    if (seeds.has(to)) near.add(from);
  }
  const scores = new Map<string, number>();
  for (const { id, evidenceIds } of nodes) {
    if (!near.has(id)) continue;
    const score = seeds.has(id) ? SEED_SCORE : NEIGHBOUR_SCORE;
    for (const each of evidenceIds) scores.set(each, (scores.get(each) ?? 0) + score);
  }
  return scores;
}

const isOfBoard = ({ boardId }: MemoryEvidence) => boardId !== undefined;

/** Boards and cards bear the date of the board's last change, which says nothing about when they are due. */
const isTimeless = ({ origin, createdAt }: MemoryEvidence) =>
  createdAt === null || origin === 'board' || origin === 'board_card';

function sourceOf({ boardId, dialogId, origin }: MemoryEvidence): string {
  if (boardId !== undefined) return `board:${boardId}`;
  return dialogId === null ? `local:${origin}` : `chat:${dialogId}`;
}

/**
 * Among what comes from boards, open cards with a date go first, the earliest before the others. For a question about one
 * day those of that day go before them, or what is long overdue would leave no room.
 */
function openCardsFirst(ordered: readonly MemoryEvidence[], since: Date | null): MemoryEvidence[] {
  const day = since && toLocalDateTimeInput(since).slice(0, 10);
  const isOfDay = ({ dueAt }: MemoryEvidence) => day !== null && dueAt?.startsWith(day) === true;
  const ofBoards = ordered.filter(isOfBoard);
  const isOpen = ({ dueAt, isDone }: MemoryEvidence) => dueAt !== undefined && isDone !== true;
  const open = ofBoards
    .filter(isOpen)
    .sort(
      (a, b) =>
        Number(isOfDay(b)) - Number(isOfDay(a)) || (a.dueAt ?? '').localeCompare(b.dueAt ?? ''),
    );
  const sorted = [...open, ...ofBoards.filter((item) => !isOpen(item))].values();
  return ordered.map((item) => (isOfBoard(item) ? (sorted.next().value ?? item) : item));
}

/** A long recording would fill the whole request: what stands around the first keyword is enough. */
function aroundKeyword(item: MemoryEvidence, keywords: readonly string[]): MemoryEvidence {
  const isLong = item.origin === 'minutes' || item.origin === 'transcript';
  if (!isLong || keywords.length === 0) return item;
  // Before it is cut: half of a secret is not recognised.
  const text = redactAsWritten(item.text);
  const lower = text.toLowerCase();
  const places = keywords.map((word) => lower.indexOf(word)).filter((place) => place >= 0);
  const start = places.length === 0 ? 0 : Math.max(0, Math.min(...places) - BEFORE_KEYWORD);
  const end = start + WINDOW;
  const window = text.slice(start, end);
  return {
    ...item,
    text: `${start > 0 ? '… ' : ''}${window}${end < text.length ? ' …' : ''}`,
  };
}

/** What of the memory belongs to a question, the best first. */
export function retrieveMemoryEvidence(graph: MemoryGraph, query: EvidenceQuery): MemoryEvidence[] {
  const { question, focusNodeId, limit = 80, since = null, people } = query;
  const dialogIds = new Set(query.permittedDialogIds);
  const boardIds = new Set(query.permittedBoardIds);
  const keywords = questionKeywords(question);
  const labels = people ? labelsOfAsked(question, graph.evidence, people) : new Set<string>();
  const fromGraph = graphScores(graph, keywords, focusNodeId, labels);
  const intentOf = answersIntentOf(question);

  const isPermitted = ({ boardId, dialogId }: MemoryEvidence) =>
    boardId === undefined ? dialogId === null || dialogIds.has(dialogId) : boardIds.has(boardId);
  const isWanted = (item: MemoryEvidence) =>
    since === null || isTimeless(item) || Date.parse(item.createdAt ?? '') >= since.getTime();
  const candidates = graph.evidence
    .filter((item) => isPermitted(item) && isWanted(item))
    .map((item) => {
      const words = comparable(`${item.text} ${item.dialog}`);
      const hits = keywords.filter((keyword) => words.includes(keyword)).length;
      const score =
        (fromGraph.get(item.id) ?? 0) +
        hits * KEYWORD_SCORE +
        intentOf(item.text) * INTENT_SCORE +
        (originScores[item.origin] ?? 0) +
        (isOfBoard(item) ? BOARD_SCORE : 0);
      return { item, score, time: Date.parse(item.createdAt ?? '') || 0 };
    })
    .sort((a, b) => b.score - a.score || b.time - a.time);

  const isFound = ({ score }: { score: number }) => score > 0;
  const found = candidates.filter(isFound).map(({ item }) => item);
  const others = candidates.filter((each) => !isFound(each)).map(({ item }) => item);
  // Boards and notes count for something in any case. A summary of conversations needs their messages, too.
  const scored = found.some(({ dialogId }) => dialogId !== null) ? found : [...found, ...others];
  const ordered = asksForDates(question) ? openCardsFirst(scored, since) : scored;
  const taken: MemoryEvidence[] = [];
  const counts = new Map<string, number>();
  for (const item of ordered) {
    if (taken.length === limit) break;
    const source = sourceOf(item);
    const count = counts.get(source) ?? 0;
    if (count === MOST_OF_ONE_SOURCE) continue;
    counts.set(source, count + 1);
    taken.push(aroundKeyword(item, keywords));
  }
  return taken;
}
