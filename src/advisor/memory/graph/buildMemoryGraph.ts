/*
 * Turns conversations, notes, reminders, boards and voice notes into one graph. The work is a
 * generator that pauses between small pieces, and two drivers run it: one straight through, the
 * other with waits that let the page breathe. The sources are added to a shared draft in a fixed
 * order, which decides the order of nodes and edges in the result. The numbers on coverage are
 * worked out last, because they need the count of messages that went in.
 */
import type { BoardSnapshot } from '@/advisor/memory/sources/boardSnapshot';
import type { ConversationMemory } from '@/advisor/memory/sources/conversationMemory';
import type { VoiceMemoryRecord } from '@/contract/voice';
import { pageTurns } from '@/lib/pageTurns';
import type { Reminder } from '@/tools/reminders/reminderService';
import { addBoards } from './fromBoards';
import { addConversations } from './fromConversations';
import { addNotes, addReminders } from './fromNotes';
import { addVoiceMemories } from './fromVoice';
import { GraphDraft } from './graphDraft';
import type { MemoryGraph } from './memoryGraph';

export interface MemoryGraphInput {
  conversations: readonly ConversationMemory[];
  /** One a line. */
  notes: string;
  /** The open ones, of these conversations or of none. */
  reminders: readonly Reminder[];
  boards?: readonly BoardSnapshot[];
  voiceMemories?: readonly VoiceMemoryRecord[];
  /** There are more voice notes than these. */
  voiceIndexTruncated?: boolean;
}

function* graphSteps(input: MemoryGraphInput): Generator<void, MemoryGraph> {
  const { conversations, notes, reminders, boards = [], voiceMemories = [] } = input;
  const draft = new GraphDraft();
  // Holds unavailable conversations too, though `addConversations` passes over them. Their
  // reminders and voice notes therefore still find a title and go in.
  const titles = new Map(conversations.map(({ dialogId, dialog }) => [dialogId, dialog]));
  // `yield*` hands on the pauses and gives back the count that `omitted` needs below.
  const messages = yield* addConversations(draft, conversations);
  addNotes(draft, notes);
  yield;
  addReminders(draft, reminders, titles);
  yield* addBoards(draft, boards);
  yield* addVoiceMemories(draft, voiceMemories, titles);

  const count = <T>(list: readonly T[], counts: (item: T) => unknown) => list.filter(counts).length;
  const recordsOf = ({ memoryRecords = [] }: ConversationMemory) => memoryRecords.length;
  const records = conversations.reduce((sum, conversation) => sum + recordsOf(conversation), 0);
  // A voice note counts once, even when both its minutes and its transcript are cut.
  const cutVoices = count(
    voiceMemories,
    ({ minutesTruncated, transcriptTruncated }) => minutesTruncated || transcriptTruncated,
  );
  // `omitted` takes in records beyond the limit and unusable ones: 2,500 good records in a single
  // conversation put in 2,000 and leave 500. A cut voice index adds just 1 to `voiceTruncated`,
  // since nobody knows here how many notes it lacks.
  return draft.finish({
    sources: conversations.length,
    readable: count(conversations, recordsOf),
    partial: count(conversations, ({ status }) => status === 'partial' || status === 'unavailable'),
    messages,
    omitted: Math.max(0, records - messages),
    truncated: count(conversations, ({ historyTruncated }) => historyTruncated),
    boards: boards.length,
    boardCards: boards.reduce((sum, { cards }) => sum + cards.length, 0),
    voiceResults: voiceMemories.length,
    voiceTruncated: cutVoices + (input.voiceIndexTruncated ? 1 : 0),
  });
}

/** Thousands of messages hold the page for a tenth of a second and more: see `buildMemoryGraphInSteps`. */
export function buildMemoryGraph(input: MemoryGraphInput): MemoryGraph {
  const steps = graphSteps(input);
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
}

/** The same graph, made while the page stays usable. A worker would hold it longer, with what it gives back. */
export async function buildMemoryGraphInSteps(input: MemoryGraphInput): Promise<MemoryGraph> {
  // The lists of `input` are read step by step, so they must not change until the promise settles.
  const nextTurn = pageTurns();
  const steps = graphSteps(input);
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
    // Awaits only when there is a turn to wait for; awaiting after every message would slow down
    // thousands of steps for nothing.
    const turn = nextTurn();
    if (turn !== undefined) await turn;
  }
}
