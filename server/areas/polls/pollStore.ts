/*
 * Stores polls and passes on what happens to them. A change to a stored poll goes through
 * savePoll, which writes the journal, then the row, then calls the registered watches. Loading the
 * module also registers the clean-up for deleted dialogs and accounts, which uses the same path
 * when it takes votes out of other people's polls.
 */
import { addToJournal } from '../../journal.ts';
import { memberIdsOf, whenDialogDeleted } from '../../rows/conversations.ts';
import type { MessageRow } from '../../rows/messages.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';

/**
 * A poll starts with messageId and closedAt both null: not yet sent, and open. Options count from
 * 0, and votes hold at most one entry for each user.
 */
export interface PollRow {
  id: string;
  dialogId: number;
  creatorId: number;
  operationId: string;
  createdAt: string;
  optionCount: number;
  messageId: number | null;
  closedAt: string | null;
  votes: { userId: number; optionIndex: number }[];
}

export const pollsTable = defineTable<PollRow>('polls');
const byDialog: Index<PollRow> = (poll) => poll.dialogId;
const byOperation: Index<PollRow> = ({ creatorId, operationId }) => `${creatorId}:${operationId}`;

export function pollsOf(world: World, dialogId: number): readonly PollRow[] {
  return world.table(pollsTable).where(byDialog, dialogId);
}

/**
 * The creator is part of the key, so an operation id used by somebody else finds nothing here.
 */
export function findPollByOperation(
  world: World,
  creatorId: number,
  operationId: string | null,
): PollRow | undefined {
  return world.table(pollsTable).where(byOperation, `${creatorId}:${operationId}`)[0];
}

type PollWatch = (world: World) => void;
const watches = new Set<PollWatch>();

/** An area in which something waits for a poll says here what happens when one changes. */
export function whenPollChanges(watch: PollWatch): void {
  watches.add(watch);
}

/** Keeps a change and tells everybody who sees the poll. */
export function savePoll(world: World, poll: PollRow): PollRow {
  // The payload carries ids only, since counts and the own vote differ by time and viewer.
  addToJournal(world, memberIdsOf(world, poll.dialogId), {
    eventType: 'poll.updated',
    entityType: 'poll',
    entityId: poll.id,
    payload: { pollId: poll.id, dialogId: poll.dialogId },
  });
  world.table(pollsTable).set(poll.id, poll);
  // Watches run once the row is stored, so one that reads the table finds the new state.
  for (const watch of watches) watch(world);
  return poll;
}

/** A poll belongs to the message that its creator sends with the same operation id. */
export function bindPoll(world: World, message: MessageRow): void {
  const poll = findPollByOperation(world, message.senderId, message.operationId);
  // Without a poll the left side is undefined, which also differs from null, so this one test
  // covers both a missing poll and one that is already bound.
  if (poll?.messageId !== null || poll.dialogId !== message.dialogId) return;
  savePoll(world, { ...poll, messageId: message.id });
}

whenDialogDeleted((world, dialogId) => {
  world.table(pollsTable).deleteWhere((poll) => poll.dialogId === dialogId);
});

whenAccountDeleted((world, userId) => {
  const table = world.table(pollsTable);
  // Own polls go first, so the loop below does not save and announce a poll that is about to
  // vanish.
  table.deleteWhere((poll) => poll.creatorId === userId);
  for (const poll of table.filter(({ votes }) => votes.some((vote) => vote.userId === userId))) {
    savePoll(world, { ...poll, votes: poll.votes.filter((vote) => vote.userId !== userId) });
  }
});
