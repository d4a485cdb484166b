/*
 * Puts the messages of conversations into the draft, each with its sender, its file, the decision
 * or task it states and the things it mentions. Conversations share a budget of records, and the
 * generator pauses after each message that goes in and returns their number. What a text is
 * recognised as is remembered per record, so that building again is cheaper. Edges to nodes made
 * for the message itself skip the draft's search for duplicates, which relies on a message coming
 * up once.
 */
import type { ConversationMemory, MemoryRecord } from '@/advisor/memory/sources/conversationMemory';
import { isPositiveId } from '@/lib/ids';
import type { GraphDraft } from './graphDraft';
import { decisionPattern, findMentions, type Mention, taskPattern } from './recognisers';

/**
 * Shared out, not a strict ceiling: 10 conversations get 600 each, one alone stops at 2,000, and
 * 300 still get 30 each, which makes 9,000.
 */
const ALL_RECORDS = 6000;

/** How many messages of each conversation are remembered, when there are so many conversations. */
export const recordsPerConversation = (conversations: number) =>
  Math.max(30, Math.min(2000, Math.floor(ALL_RECORDS / Math.max(1, conversations))));

interface Recognised {
  isDecision: boolean;
  isTask: boolean;
  mentions: readonly Mention[];
}

/** A record stays the same object for as long as its text does. Reading 6,000 texts anew takes most of a build. */
const recognised = new WeakMap<MemoryRecord, Recognised>();

/**
 * Keyed by the object, not its text: a record changed in place would keep its old mentions.
 * Replace the record instead.
 */
function recognise(record: MemoryRecord): Recognised {
  let found = recognised.get(record);
  if (found === undefined) {
    const { text } = record;
    found = {
      isDecision: decisionPattern.test(text),
      isTask: taskPattern.test(text),
      mentions: findMentions(text),
    };
    recognised.set(record, found);
  }
  return found;
}

const RELATED_ENTITIES = 6;

/**
 * The message node takes its evidence id as its own id, so equal texts stay separate messages.
 * People and files are found by name and shared between messages.
 */
function addRecord(draft: GraphDraft, conversation: string, title: string, record: MemoryRecord) {
  const { dialogId, messageId, sender, username, text, fileName, createdAt, saved } = record;
  const evidenceId = draft.quote({
    id: `message:${dialogId}:${messageId}`,
    dialogId,
    dialog: title,
    messageId,
    sender,
    username,
    text,
    createdAt: createdAt || null,
    origin: saved ? 'saved' : 'message',
  });
  const source = { evidenceId, dialogId };
  draft.node('conversation', title, source, conversation);
  const message = draft.node('message', text, source, evidenceId);
  draft.edgeOfNew(conversation, message, saved ? 'saved in' : 'contains');
  const person = draft.node('person', sender, source);
  draft.edgeOfNew(person, message, 'sent');
  if (fileName) draft.edgeOfNew(message, draft.node('file', fileName, source), 'contains');

  const { isDecision, isTask, mentions } = recognise(record);
  // An empty id stands for "no decision" here, and the draft ignores edges that have one.
  const decision = isDecision ? draft.node('decision', text, source, `decision:${evidenceId}`) : '';
  draft.edgeOfNew(message, decision, 'records');
  const task = isTask ? draft.node('task', text, source, `task:${evidenceId}`) : '';
  draft.edgeOfNew(message, task, 'mentions');

  const entities = draft.linkMentions(mentions, message, source, true);
  // A text that is both counts as a decision here; its task keeps just the edge from the message.
  const primary = decision || task;
  draft.edgeOfNew(conversation, primary, 'discussed');
  draft.edgeOfNew(person, primary, 'contributed');
  // The decision or task is new with this message, so its edges can't be doubles. The person may
  // have met the same entity before, hence the checked `edge` in the next loop.
  for (const entity of entities) draft.edgeOfNew(primary, entity, 'related in source');
  for (const entity of entities) draft.edge(person, entity, 'discussed');
  // Ties the first entity to at most five others instead of joining every pair: six entities make
  // 5 edges, not 15.
  const [first = '', ...others] = entities.slice(0, RELATED_ENTITIES);
  draft.edge(conversation, first, 'discussed');
  for (const other of others) draft.edge(first, other, 'appears in the same source');
}

const isUsable = ({ messageId, dialogId, text }: MemoryRecord, conversation: ConversationMemory) =>
  dialogId === conversation.dialogId && isPositiveId(messageId) && text.trim() !== '';

/** Gives how many messages went in. */
export function* addConversations(
  draft: GraphDraft,
  conversations: readonly ConversationMemory[],
): Generator<void, number> {
  const kept = recordsPerConversation(conversations.length);
  let messages = 0;
  for (const conversation of conversations) {
    const { dialogId, dialog, status, memoryRecords = [] } = conversation;
    // Leaves no conversation node, but the conversation still counts among the sources in the
    // coverage.
    if (status === 'unavailable') continue;
    const id = `conversation:${dialogId}`;
    draft.node('conversation', dialog, { dialogId }, id);
    // Takes the end of the list before looking at what is usable, so unusable records use up
    // places. `kept` is at least 30; with 0, `slice` would return the whole list.
    for (const record of memoryRecords.slice(-kept)) {
      if (!isUsable(record, conversation)) continue;
      addRecord(draft, id, dialog, record);
      messages += 1;
      yield;
    }
  }
  return messages;
}
