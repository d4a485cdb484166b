/*
 * Checks the memory graph from outside: small conversations, notes, boards and voice notes go in,
 * and the nodes, edges, evidence and counts that come out are compared. The helpers fill in whole
 * records so that a test names just the fields it is about. Edges are flattened to strings and
 * compared as a full list, so an extra edge or another order fails a test as surely as a missing
 * one.
 */
import { expect, test } from 'vitest';
import type { BoardSnapshot, CardSnapshot } from '@/advisor/memory/sources/boardSnapshot';
import type { ConversationMemory } from '@/advisor/memory/sources/conversationMemory';
import type { VoiceMemoryRecord } from '@/contract/voice';
import { rememberedConversation } from '@/testing/rememberedConversation';
import type { Reminder } from '@/tools/reminders/reminderService';
import {
  buildMemoryGraph,
  buildMemoryGraphInSteps,
  type MemoryGraphInput,
} from './buildMemoryGraph';
import { overdueDependencyAlerts, parseDependencyLines } from './dependencies';
import type { MemoryGraph } from './memoryGraph';
import { nodeEvidence } from './nodeEvidence';
import { nodeDisplayLabel } from './nodeLabels';

/**
 * Message ids start at 1, so the first text of dialog 7 becomes `message:7:1`. The given fields
 * come last and can override anything, such as the status.
 */
const said = (dialogId: number, texts: string[], fields: Partial<ConversationMemory> = {}) => ({
  ...rememberedConversation(dialogId, '2026-01-01T10:00:00.000Z', texts.length, (place) => ({
    messageId: place + 1,
    sender: 'Sara',
    text: texts[place] ?? '',
  })),
  ...fields,
});

/**
 * The due time is 01:00 at +03:30, which is 21:30 UTC on the day before; hence the graph is
 * expected to show 2026-02-28 and not March 1.
 */
const reminder = (fields: Partial<Reminder>): Reminder => ({
  id: 1,
  title: 'Sign hosting contract',
  due_at: '2026-03-01T01:00:00+03:30',
  timezone: 'Asia/Tehran',
  status: 'pending',
  priority: 'normal',
  dialog_id: null,
  message_id: null,
  operation_id: '',
  version: 1,
  ...fields,
});

const card = (fields: Partial<CardSnapshot>): CardSnapshot => ({
  id: 'c1',
  listId: 'l1',
  title: 'Book hut',
  description: '',
  labels: [],
  completed: false,
  dueDate: null,
  assignees: [],
  checklist: [],
  dependencies: [],
  attachments: [],
  comments: [],
  ...fields,
});

/**
 * Knows one list, `l1`, and one member, 5. Cards that refer to other lists or members test what
 * happens to loose references.
 */
const board = (cards: CardSnapshot[]): BoardSnapshot => ({
  id: 'b1',
  title: 'Hike',
  description: 'For #alps',
  updatedAt: '2026-01-02T00:00:00.000Z',
  role: 'owner',
  lists: [{ id: 'l1', title: 'Soon' }],
  members: [{ id: 5, name: 'Bea' }],
  activity: [],
  cards,
});

const voice = (fields: Partial<VoiceMemoryRecord>): VoiceMemoryRecord => ({
  dialogId: 7,
  messageId: 90,
  createdAt: '2026-01-01T10:00:00.000Z',
  updatedAt: '2026-01-01T10:00:00.000Z',
  transcript: '',
  minutes: '',
  transcriptTruncated: false,
  minutesTruncated: false,
  ...fields,
});

const build = (input: Partial<MemoryGraphInput>) =>
  buildMemoryGraph({ conversations: [], notes: '', reminders: [], ...input });

const edges = (graph: MemoryGraph) =>
  graph.edges.map(({ from, relation, to }) => `${from} | ${relation} | ${to}`);
const nodeOf = (graph: MemoryGraph, id: string) => graph.nodes.find((node) => node.id === id);

test('a message joins its conversation, its sender, what it decides and what it names', () => {
  const graph = build({
    conversations: [said(7, ['We decided: need to go, #launch #Launch @ali'])],
  });
  const message = 'message:7:1';
  // The two spellings of the tag lead to one topic and one edge. The decision is also tied to the
  // conversation, the sender and what the message names, while the task has just its edge from the
  // message.
  expect(edges(graph)).toEqual([
    `conversation:7 | contains | ${message}`,
    `person:sara | sent | ${message}`,
    `${message} | records | decision:${message}`,
    `${message} | mentions | task:${message}`,
    `${message} | mentions | topic:launch`,
    `${message} | mentions | person:ali`,
    `conversation:7 | discussed | decision:${message}`,
    `person:sara | contributed | decision:${message}`,
    `decision:${message} | related in source | topic:launch`,
    `decision:${message} | related in source | person:ali`,
    'person:sara | discussed | topic:launch',
    'person:sara | discussed | person:ali',
    'conversation:7 | discussed | topic:launch',
    'topic:launch | appears in the same source | person:ali',
  ]);
  // The id is in lower case; the label keeps the spelling that came first, as the notes test shows
  // with "Alpha".
  expect(nodeOf(graph, 'topic:launch')).toMatchObject({ label: 'launch', weight: 2 });
});

test('notes make topics and dependencies, whose prerequisite may be overdue', () => {
  // The empty line gets no number: "Alpha" is `note:0`, "alpha" is `note:1` and the Website line
  // is `note:2`. The line with two arrows yields no dependency edge.
  const notes = 'Alpha\n\nalpha\nWebsite → Hosting contract\nA -> B -> C';
  const graph = build({ notes, reminders: [reminder({}), reminder({ id: 2, dialog_id: 99 })] });
  expect(nodeOf(graph, 'topic:alpha')).toMatchObject({
    label: 'Alpha',
    weight: 2,
    evidenceIds: ['note:0', 'note:1'],
  });
  expect(nodeOf(graph, 'topic:hosting contract')?.evidenceIds).toEqual(['note:2']);
  expect(edges(graph)).toEqual([
    'topic:website | depends on | topic:hosting contract',
    'task:sign hosting contract | due | date:2026-02-28',
  ]);
  // The commitment fell due on 28 February at 21:30 UTC, so it is overdue on 2 March and not yet
  // on 1 February. Its title, "Sign hosting contract", has to match the prerequisite "Hosting
  // contract" despite the extra word and the capital.
  const alerts = (now: string) =>
    overdueDependencyAlerts(parseDependencyLines(notes), [reminder({})], Date.parse(now));
  expect(alerts('2026-03-02')).toEqual([
    'Website: prerequisite Hosting contract has an overdue commitment.',
  ]);
  expect(alerts('2026-02-01')).toEqual([]);
});

test('a board gives its cards, their steps and those who work on them', () => {
  const graph = build({
    boards: [
      board([
        card({
          assignees: [5, 6],
          dueDate: '2026-05-01',
          checklist: [
            { title: 'Call', done: false },
            { title: 'Pay', done: true },
          ],
          dependencies: ['c2', 'c9'],
          comments: [{ name: 'Ali', text: 'Ask for #snow', createdAt: '2026-01-03' }],
        }),
        card({ id: 'c2', listId: 'gone', title: 'Buy map' }),
      ]),
    ],
  });
  const hut = 'task:board-card:b1:c1';
  const map = 'task:board-card:b1:c2';
  // Loose ends give no edge: member 6 and card `c9` are not on the board, and the step "Pay" is
  // already done. Card `c2` names a list that does not exist and is put under `topic:board`
  // instead.
  expect(edges(graph)).toEqual([
    'board:b1 | mentions | topic:alps',
    `board:b1 | has task | ${hut}`,
    'board:b1 | has list | topic:soon',
    `topic:soon | contains | ${hut}`,
    `${hut} | due | date:2026-05-01`,
    `person:bea | assigned | ${hut}`,
    `${hut} | has step | task:call`,
    `person:ali | commented | ${hut}`,
    `${hut} | mentions | topic:snow`,
    `board:b1 | has task | ${map}`,
    'board:b1 | has list | topic:board',
    `topic:board | contains | ${map}`,
    `${hut} | depends on | ${map}`,
  ]);
  const names = graph.nodes.map((node) => nodeDisplayLabel(node, graph));
  expect(names).toContain('Book hut');
  expect(names).toContain('Call');
  // Evidence from a board is given only when the board is named in the last argument; without it
  // the same call returns nothing.
  expect(nodeEvidence(graph, hut, [], 8)).toEqual([]);
  expect(nodeEvidence(graph, hut, [], 8, ['b1']).map(({ id }) => id)).toEqual([
    'board-comment:b1:c1:0',
    'board-card:b1:c1',
  ]);
});

test('a voice note is called by its first words, and its lines are decisions and tasks', () => {
  const minutes =
    'Meeting minutes:\n1. Budget approved: we agreed to cut costs\n2. Please send the plan to Bea';
  // The conversation is unavailable and has no messages, yet its voice note is joined to it. The
  // note of dialog 8, which is not among the conversations, and the empty note 91 leave no edges.
  const graph = build({
    conversations: [said(7, [], { status: 'unavailable' })],
    voiceMemories: [voice({ minutes }), voice({ dialogId: 8, minutes }), voice({ messageId: 91 })],
  });
  expect(nodeOf(graph, 'voice:7:90')?.label).toBe(
    'Meeting minutes: Budget approved: we agreed to cut costs',
  );
  expect(edges(graph)).toEqual([
    'conversation:7 | contains voice note | voice:7:90',
    'voice:7:90 | records | decision:voice:minutes:7:90:1',
    'voice:7:90 | records | task:voice:minutes:7:90:2',
  ]);
  const labels = graph.nodes.map((node) => nodeDisplayLabel(node, graph));
  // The list number and the opening "Please" are gone from the label, and the sentence starts with
  // a capital again.
  expect(labels).toContain('Send the plan to Bea');

  const heading = (words: string) =>
    build({
      conversations: [said(7, [])],
      voiceMemories: [voice({ transcript: `${words}:\nSpeaker 1: همه فردا ساعت نه می‌رویم` })],
    }).nodes.find(({ kind }) => kind === 'voice')?.label;
  // The same Persian heading may be written with a zero-width non-joiner, with a space or as one
  // word. Each form has to be recognised and give way to "Transcript", and the "Speaker 1" mark
  // has to go as well.
  for (const words of ['صورت\u200cجلسه', 'صورت جلسه', 'صورتجلسه', 'اقدام\u200cها']) {
    expect(heading(words)).toBe('Transcript: همه فردا ساعت نه می‌رویم');
  }
});

test('of many conversations each gives its last messages, and the counts tell what was left out', () => {
  const texts = Array.from({ length: 40 }, (_, place) => `Message ${place}`);
  const conversations = Array.from({ length: 201 }, (_, place) => said(place + 1, texts));
  const graph = build({ conversations, voiceIndexTruncated: true });
  // With 201 conversations each keeps 30 of its 40 messages, so 6030 are counted as messages and
  // 2010 as omitted.
  expect(graph.coverage).toMatchObject({
    sources: 201,
    readable: 201,
    messages: 201 * 30,
    omitted: 201 * 10,
    voiceTruncated: 1,
  });
  // Newest first and at most 2. The third argument lists the dialogs that may be drawn on, so
  // naming dialog 2 gives nothing for conversation 1.
  const conversation = nodeEvidence(graph, 'conversation:1', [1], 2);
  expect(conversation.map(({ text }) => text)).toEqual(['Message 39', 'Message 38']);
  expect(nodeEvidence(graph, 'conversation:1', [2])).toEqual([]);
  expect(build({})).toMatchObject({ nodes: [], edges: [], evidence: [] });
});

test('a graph that is made in steps is the same', async () => {
  // The 50 topics each return in 40 of the 2000 messages, so nodes and weights have to add up
  // across the steps. `toEqual` also compares the order within the lists.
  const texts = Array.from({ length: 2000 }, (_, place) => `We decided #topic${place % 50} @ali`);
  const input = { conversations: [said(1, texts)], notes: 'Alpha', reminders: [] };
  expect(await buildMemoryGraphInSteps(input)).toEqual(buildMemoryGraph(input));
});
