/*
 * Runs retrieval, packing and transcript cutting on small made-up memories, with no mocks.
 * Builders turn short ids into messages and cards, and the retrieval tests compare the ids that
 * come back, so both selection and order are checked. The packing tests go from evidence through
 * excerpts to JSON and read that back. Expected orders follow from the score constants, so
 * changing one of those can move results here.
 */
import { expect, test } from 'vitest';
import type { MemoryEvidence, MemoryGraph } from '@/advisor/memory/graph/memoryGraph';
import type { ConversationMemory } from '@/advisor/memory/sources/conversationMemory';
import { evidenceToConversations } from './conversationExcerpts';
import { focusVoiceExcerpt } from './focusVoiceExcerpt';
import { packAdvisorContext } from './packAdvisorContext';
import { type EvidenceQuery, retrieveMemoryEvidence } from './retrieveMemoryEvidence';

/**
 * The id doubles as the second of `createdAt`, so a higher id is a later message. Ids above 59
 * must bring their own time, or the date is invalid.
 */
const message = (id: string, text: string, more: Partial<MemoryEvidence> = {}): MemoryEvidence => ({
  id,
  dialogId: 4,
  dialog: 'Club',
  messageId: Number(id) || null,
  sender: 'Omid',
  text,
  createdAt: `2027-01-01T10:00:${id.padStart(2, '0')}.000Z`,
  origin: 'message',
  ...more,
});

/**
 * A card without `dueAt` has no such field at all, and its text avoids the word "due", which would
 * count as a sign of a task.
 */
const card = (id: string, dueAt: string | undefined, more: Partial<MemoryEvidence> = {}) =>
  message(id, `Card ${id}\nStatus: Open\n${dueAt ? `Due: ${dueAt}` : 'No date'}`, {
    dialogId: null,
    messageId: null,
    boardId: 'b',
    origin: 'board_card',
    isDone: false,
    ...(dueAt && { dueAt: `${dueAt}T12:00:00.000Z` }),
    ...more,
  });

/**
 * The cast lets a test give only the fields that retrieval reads.
 */
const graphOf = (evidence: MemoryEvidence[], rest: Partial<MemoryGraph> = {}) =>
  ({ nodes: [], edges: [], evidence, coverage: {}, ...rest }) as unknown as MemoryGraph;

/**
 * Chat 9 is not among the permitted ones, so its evidence must never come back unless a test
 * permits it.
 */
const retrieve = (graph: MemoryGraph, question: string, more: Partial<EvidenceQuery> = {}) =>
  retrieveMemoryEvidence(graph, {
    question,
    permittedDialogIds: [4, 5],
    permittedBoardIds: ['b'],
    ...more,
  }).map(({ id }) => id);

test('what hangs together with the question comes first, and only what may be read', () => {
  const node = { kind: 'topic' as const, dialogIds: [], weight: 1 };
  const graph = graphOf(
    [
      message('1', 'Hello'),
      message('2', 'Bring the tent'),
      message('3', 'At nine'),
      message('9', 'tent', { dialogId: 9 }),
    ],
    {
      nodes: [
        { ...node, id: 'tent', label: 'Tent', evidenceIds: ['2', '9'] },
        { ...node, id: 'gate', label: 'Gate', evidenceIds: ['3'] },
      ],
      edges: [{ from: 'gate', to: 'tent', relation: 'related' }],
    },
  );
  // Message 2 has 9 from its node and 5 for the keyword, message 3 has 3 as a neighbour. Message 1
  // scores nothing and falls out.
  expect(retrieve(graph, 'Where is the tent?')).toEqual(['2', '3']);
  // Nothing scores here, so time alone decides, newest first.
  expect(retrieve(graph, '?')).toEqual(['3', '2', '1']);
  // With the focus on the gate the roles swap: 9 for message 3, 3 for message 2.
  expect(retrieve(graph, '?', { focusNodeId: 'gate' })).toEqual(['3', '2']);
});

test('a question that no message speaks of takes the latest ones along, after what counts more', () => {
  const graph = graphOf([message('1', 'Hello'), message('2', 'At nine'), card('3', undefined)]);
  // The card's 3 points are no find in a conversation, so the unscored messages follow it.
  expect(retrieve(graph, 'Summarize it')).toEqual(['3', '2', '1']);
  // Message 1 scores 5 and belongs to a dialog, so message 2 is no longer added.
  expect(retrieve(graph, 'Hello')).toEqual(['1', '3']);
});

test('no source takes more than eight places', () => {
  const many = Array.from({ length: 20 }, (_, place) => message(String(place + 1), 'tent'));
  const other = message('30', 'tent', { dialogId: 5 });
  // Eight of the twenty from chat 4, plus the one from chat 5.
  expect(retrieve(graphOf([...many, other]), 'tent')).toHaveLength(9);
  expect(retrieve(graphOf([...many, other]), 'tent', { limit: 3 })).toHaveLength(3);
});

test('open cards come in the order of their dates before a board is cut to eight', () => {
  const later = Array.from({ length: 9 }, (_, place) =>
    card(String(place + 10), `2027-02-1${place}`),
  );
  const cards = [
    ...later,
    card('2', undefined),
    card('3', '2020-01-01', { isDone: true }),
    card('1', '2026-12-30'),
    card('4', '2027-01-01'),
  ];
  const question = 'Which of my board tasks are overdue?';
  // Card 3 has the earliest date but is done, so it stays behind the open ones.
  expect(retrieve(graphOf(cards), question).slice(0, 3)).toEqual(['1', '4', '10']);
  const today = { since: new Date(2027, 0, 1) };
  // The day itself beats the overdue card. `since` is local midnight because the day is compared
  // as a local date.
  expect(retrieve(graphOf(cards), 'What is due today?', today).slice(0, 2)).toEqual(['4', '1']);
});

test('a question about today leaves out older messages, but no card of an old board', () => {
  const old = { createdAt: '2026-12-01T10:00:00.000Z' };
  const evidence = [
    message('1', 'news', old),
    message('2', 'news'),
    card('3', '2027-01-01', old),
    message('4', 'news', { createdAt: null }),
  ];
  // Message 4 stays because an unknown time cannot prove that it is older.
  const since = new Date('2027-01-01T00:00:00.000Z');
  expect(retrieve(graphOf(evidence), 'What is new today?', { since }).sort()).toEqual([
    '2',
    '3',
    '4',
  ]);
});

const memory = (dialogId: number): ConversationMemory => ({
  dialogId,
  dialog: `Chat ${dialogId}`,
  type: 'group',
  status: 'available',
  unreadable: 0,
  recentMessages: [],
  historyTruncated: false,
});
const options = { recentMessageLimit: 80, note: 'Note' };

// Quotes and line breaks grow when escaped in JSON, so counting plain characters would overrun the
// smaller budgets.
test.each([42_000, 3000, 1500])('within %i characters every line keeps its source', (budget) => {
  const words = 'The "north" gate\n'.repeat(60);
  const evidence = [4, 5].flatMap((dialogId) =>
    [1, 2, 3].map((place) =>
      message(String(dialogId * 10_000_000 + place), words, {
        dialogId,
        createdAt: `2027-01-0${place}T10:00:00.000Z`,
      }),
    ),
  );
  const packed = packAdvisorContext(
    { a: 1 },
    evidenceToConversations([memory(4), memory(5), memory(6)], evidence),
    budget,
    options,
  );
  expect(packed.length).toBeLessThanOrEqual(budget);
  const { recentConversationsHistory: history, coverage } = JSON.parse(packed);
  // Chat 6 has nothing to quote and may be dropped from the history, yet the coverage still counts
  // it.
  expect(coverage).toEqual({ selected: 3, available: 3, ...options });
  for (const dialogId of [4, 5]) {
    const lines: string[] = history.find(
      (each: ConversationMemory) => each.dialogId === dialogId,
    ).recentMessages;
    // Even the tightest budget must keep the newest line of both chats.
    expect(lines.at(-1)).toMatch(
      new RegExp(
        `^\\[2027-01-03.* \\[source: /chat/${dialogId}\\?message=${dialogId}0000003\\]$`,
        's',
      ),
    );
    // Lines begin with an ISO time, so sorting them as text equals oldest first.
    expect(lines).toEqual(lines.toSorted());
    for (const line of lines) expect(line).toMatch(/\[source: \/chat\/\d\?message=\d{8}\]$/);
  }
});

test('a context that cannot hold anything useful says so', () => {
  const one = evidenceToConversations([memory(4)], [message('1', 'Hello')]);
  expect(() => packAdvisorContext({ notes: 'x'.repeat(500) }, one, 400, options)).toThrow(
    /Memory is too large/,
  );
  // Measures the empty frame. Ten characters more leave a share of 10 - 4 = 6, below the shortest
  // line of 12.
  const { length } = packAdvisorContext(
    {},
    evidenceToConversations([memory(4)], []),
    1000,
    options,
  );
  expect(() => packAdvisorContext({}, one, length + 10, options)).toThrow(/Too many conversations/);
});

test('a long transcript is cut around the words of the question', () => {
  const text = `${'a '.repeat(1500)}harbour ${'b '.repeat(1500)}`;
  const around = focusVoiceExcerpt(text, 'What about the harbour?');
  // The keyword stands at 3000, so the cut runs from 2600 to 5796, with marks on both sides.
  expect(around).toMatch(/^…\n.*harbour.*\n…$/s);
  expect(around.length).toBeLessThanOrEqual(3200);
  // "Who" is too short for a keyword, so 2300 characters of the beginning and 897 of the end
  // remain.
  expect(focusVoiceExcerpt(text, 'Who?')).toMatch(/^a a .*\n…\n.*b b$/s);
  expect(focusVoiceExcerpt(' short ', 'Who?')).toBe('short');
});
