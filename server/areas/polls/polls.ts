/*
 * Lets members of a dialog create, read, vote on and close polls. Creation writes a draft that
 * nobody is told of; later changes go through savePoll, which announces them. Routes for a single
 * poll begin with requirePoll, which finds the poll and checks membership, and answers that carry
 * a poll are built by toRecord for the person who asked.
 */
import { randomUUID } from 'node:crypto';
import type { CreatePollRequest, PollRecord } from '../../../src/contract/polls.ts';
import { idField, numberField, uuidField } from '../../fields.ts';
import { type Api, answer, type Call, Refusal, readBody, requireUserId } from '../../http.ts';
import { requireMayWrite, requireMembership } from '../../rows/conversations.ts';
import type { World } from '../../world.ts';
import { findPollByOperation, type PollRow, pollsTable, savePoll } from './pollStore.ts';

/**
 * Turns the votes into counts, so the record does not say who chose what. With three options and
 * two votes for index 2, counts are [0, 0, 2] and total is 2. The own vote depends on the viewer,
 * and an own vote of 0 stays 0, as only a missing one becomes null.
 */
function toRecord(poll: PollRow, viewerId: number): PollRecord {
  const counts = Array<number>(poll.optionCount).fill(0);
  for (const { optionIndex } of poll.votes) counts[optionIndex] = (counts[optionIndex] ?? 0) + 1;
  return {
    id: poll.id,
    dialogId: poll.dialogId,
    messageId: poll.messageId,
    optionCount: poll.optionCount,
    creatorId: poll.creatorId,
    closedAt: poll.closedAt,
    total: poll.votes.length,
    counts,
    myVote: poll.votes.find(({ userId }) => userId === viewerId)?.optionIndex ?? null,
  };
}

interface PollCall {
  world: World;
  userId: number;
  poll: PollRow;
}

function requirePoll(call: Call): PollCall {
  const world = call.get('world');
  const userId = requireUserId(call);
  const poll = world.table(pollsTable).get(call.req.param('id') ?? '');
  if (poll === undefined) throw new Refusal(404, 'This poll was not found.');
  requireMembership(world, poll.dialogId, userId);
  return { world, userId, poll };
}

/**
 * Without an optionIndex the vote is withdrawn; with one it replaces the earlier vote.
 */
function changeVote(call: Call, { world, userId, poll }: PollCall, optionIndex?: number): Response {
  if (poll.closedAt !== null) throw new Refusal(409, 'This poll is closed.');
  const mine = poll.votes.find((vote) => vote.userId === userId);
  // Covers the same choice made again and also a withdrawal without a vote, where both sides are
  // undefined. Nothing is saved or announced then.
  if (mine?.optionIndex === optionIndex) return answer(call, toRecord(poll, userId));
  // Builds a new list, so the stored row stays as it is until savePoll replaces it.
  const votes = poll.votes.filter((vote) => vote !== mine);
  if (optionIndex !== undefined) votes.push({ userId, optionIndex });
  return answer(call, toRecord(savePoll(world, { ...poll, votes }), userId));
}

export function addPollsArea(api: Api): void {
  api.post('/api/polls', async (call) => {
    const body = await readBody<CreatePollRequest>(call);
    const creatorId = requireUserId(call);
    const world = call.get('world');
    const operationId = uuidField(body, 'operationId');
    const known = findPollByOperation(world, creatorId, operationId);
    // A repeated request gets its poll before membership and the right to write are checked, so a
    // retry still works if these have changed since.
    if (known !== undefined) return answer(call, toRecord(known, creatorId));
    const membership = requireMembership(world, idField(body, 'dialogId'), creatorId);
    if (membership.dialog.type === 'channel') throw new Refusal(400, 'Channels have no polls.');
    requireMayWrite(world, membership);
    const optionCount = numberField(body, 'optionCount', 2, 8);
    // The bounds alone would let 2.5 through.
    if (!Number.isInteger(optionCount)) throw new Refusal(400, 'A poll has 2 to 8 choices.');
    const id = randomUUID();
    // Written straight to the table and not through savePoll: members hear of the poll only once a
    // message is bound to it.
    const poll = world.table(pollsTable).set(id, {
      id,
      dialogId: membership.dialog.id,
      creatorId,
      operationId,
      createdAt: world.isoNow(),
      optionCount,
      messageId: null,
      closedAt: null,
      votes: [],
    });
    return answer(call, toRecord(poll, creatorId));
  });

  api.delete('/api/polls/:id/draft', (call) => {
    const { world, userId, poll } = requirePoll(call);
    if (poll.creatorId !== userId) throw new Refusal(403, 'Only its creator can discard a poll.');
    if (poll.messageId !== null) throw new Refusal(409, 'This poll has been sent.');
    world.table(pollsTable).delete(poll.id);
    return call.body(null, 204);
  });

  api.get('/api/polls/:id', (call) => {
    const { userId, poll } = requirePoll(call);
    return answer(call, toRecord(poll, userId));
  });

  api.put('/api/polls/:id/vote', async (call) => {
    const { optionIndex } = await readBody<{ optionIndex: number }>(call);
    // Looked up after the body has been read. Nothing is awaited from here to the save, so two
    // votes arriving together cannot overwrite each other.
    const found = requirePoll(call);
    // With three options 0, 1 and 2 pass, while -1, 1.5 and 3 are refused. A missing index must
    // stop here as well, because changeVote would take undefined as a withdrawal.
    const exists = Number.isInteger(optionIndex) && (optionIndex as number) >= 0;
    if (!exists || (optionIndex as number) >= found.poll.optionCount) {
      throw new Refusal(400, 'This choice does not exist.');
    }
    return changeVote(call, found, optionIndex as number);
  });

  api.delete('/api/polls/:id/vote', (call) => changeVote(call, requirePoll(call)));

  api.put('/api/polls/:id/close', (call) => {
    const { world, userId, poll } = requirePoll(call);
    if (poll.creatorId !== userId) throw new Refusal(403, 'Only its creator can close a poll.');
    // Closing again keeps the first closing time and announces nothing.
    if (poll.closedAt !== null) return answer(call, toRecord(poll, userId));
    return answer(call, toRecord(savePoll(world, { ...poll, closedAt: world.isoNow() }), userId));
  });
}
