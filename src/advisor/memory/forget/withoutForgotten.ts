/*
 * Takes removed messages out of remembered conversations and voice memories. Each conversation is
 * held against the removals that concern it: one without bounds drops it entirely, others filter
 * its records. Identity carries the outcome, as unchanged lists and inputs come back as the same
 * objects, and callers compare with `===` to decide whether to install or write.
 */
import type { MemoryInputs } from '@/advisor/memory/memorySnapshot';
import { timeOf } from '@/lib/timeOf';

interface RememberedMessage {
  dialogId: number;
  messageId: number;
  createdAt: string;
}

/** What a person, or somebody they talk to, has taken away. */
export type Removal =
  | { messageIds: ReadonlySet<number> }
  /** Of one conversation: all of it, or what stood there up to a message or a time. */
  | { dialogId: number; untilId?: number; until?: string };

const concerns = (removal: Removal, dialogId: number) =>
  'messageIds' in removal || removal.dialogId === dialogId;

function takesAway(removal: Removal, message: RememberedMessage): boolean {
  if ('messageIds' in removal) return removal.messageIds.has(message.messageId);
  // Both bounds are inclusive, and a message must lie within each that is given: `untilId` 40
  // takes message 40 and leaves 41. A missing `untilId` becomes infinity and excludes nothing.
  const { untilId = Number.POSITIVE_INFINITY, until } = removal;
  if (message.messageId > untilId) return false;
  return until === undefined || timeOf(message.createdAt) <= timeOf(until);
}

function withoutRemoved<Message extends RememberedMessage>(
  messages: readonly Message[],
  removals: readonly Removal[],
): readonly Message[] {
  const stays = (message: Message) =>
    !removals.some((removal) => concerns(removal, message.dialogId) && takesAway(removal, message));
  return messages.every(stays) ? messages : messages.filter(stays);
}

const isWhole = (removal: Removal) =>
  'dialogId' in removal && removal.untilId === undefined && removal.until === undefined;

type Remembered = Pick<MemoryInputs, 'conversations' | 'voiceMemories'>;

/** The same without what was taken away; the same object when that is nothing. */
export function withoutForgotten<Inputs extends Remembered>(
  inputs: Inputs,
  removals: readonly Removal[],
): Inputs {
  const conversations = inputs.conversations.flatMap((conversation) => {
    const { dialogId, memoryRecords = [] } = conversation;
    const concerned = removals.filter((removal) => concerns(removal, dialogId));
    // Only a removal of the whole dialog drops the conversation; one whose messages all went
    // singly stays, with an empty list.
    if (concerned.some(isWhole)) return [];
    const left = withoutRemoved(memoryRecords, concerned);
    return left === memoryRecords ? conversation : { ...conversation, memoryRecords: [...left] };
  });
  const voiceMemories = withoutRemoved(inputs.voiceMemories, removals);
  // Equal length alone would not do: a conversation that lost records keeps its place but is a new
  // object.
  const isUnchanged =
    voiceMemories === inputs.voiceMemories &&
    conversations.length === inputs.conversations.length &&
    conversations.every((conversation, place) => conversation === inputs.conversations[place]);
  return isUnchanged ? inputs : { ...inputs, conversations, voiceMemories };
}
