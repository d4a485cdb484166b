/*
 * Moves memories and agreements from one status to the next when a member responds. A memory
 * response is dispatched by its checked action name, while an agreement collects one answer per
 * member and is matched once the last one arrives. Changes are saved as a new copy of the row
 * through saveItem, and repeating a finished memory action returns before anything is saved.
 */
import type { AgreementAnswer, MemoryResponse } from '../../../src/contract/together.ts';
import { choiceField } from '../../fields.ts';
import { Refusal, type Sent } from '../../http.ts';
import type { World } from '../../world.ts';
import { matchAnswers, readAnswer } from './agreements.ts';
import { type AgreementRow, type MemoryRow, saveItem } from './items.ts';
import { membershipHasChanged } from './itemView.ts';

function refuseLate(): never {
  throw new Refusal(409, 'This can no longer be changed.');
}

function approve(world: World, memory: MemoryRow, userId: number): void {
  // Comes before the status check, so a repeated approval succeeds quietly even after the memory
  // has moved on.
  if (memory.approvals.some((approval) => approval.userId === userId)) return;
  if (memory.status !== 'pending') refuseLate();
  const approvals = [...memory.approvals, { userId, at: world.isoNow() }];
  saveItem(world, { ...memory, approvals, status: 'approved' });
}

function reject(world: World, memory: MemoryRow, userId: number): void {
  if (memory.status === 'rejected') return;
  // Placed after the check for 'rejected', so a creator gets this refusal only while the memory
  // has not been rejected yet.
  if (memory.creatorId === userId) throw new Refusal(403, 'The other person decides about this.');
  if (memory.status !== 'pending') refuseLate();
  saveItem(world, { ...memory, status: 'rejected' });
}

/** One asks for it, the other confirms; only then is the content gone. */
function remove(world: World, memory: MemoryRow, userId: number): void {
  if (memory.status === 'deleted' || memory.removals.includes(userId)) return;
  if (!['pending', 'approved', 'removal_requested'].includes(memory.status)) refuseLate();
  // With removals [] user 7 makes it [7] and the status 'removal_requested'; user 9 then makes it
  // [7, 9], and the same save drops the payload.
  const removals = [...memory.removals, userId];
  if (removals.length === 1) saveItem(world, { ...memory, removals, status: 'removal_requested' });
  else saveItem(world, { ...memory, removals, status: 'deleted', payload: null });
}

/**
 * The keys must match the choices in respondToMemory, which indexes this object with the checked
 * action.
 */
const memoryActions = { approve, reject, remove };

export function respondToMemory(
  world: World,
  memory: MemoryRow,
  userId: number,
  body: Sent<MemoryResponse>,
): void {
  const action = choiceField(body, 'action', ['approve', 'reject', 'remove']);
  memoryActions[action](world, memory, userId);
}

function isOpen(world: World, agreement: AgreementRow): boolean {
  // A 'no_match' stays open, so members can still change their answers until the time runs out.
  const isUndecided = agreement.status === 'pending' || agreement.status === 'no_match';
  const isInTime = Date.parse(agreement.expiresAt) > world.now();
  return isUndecided && isInTime && !membershipHasChanged(world, agreement);
}

export function answerAgreement(
  world: World,
  agreement: AgreementRow,
  userId: number,
  body: Sent<AgreementAnswer>,
): void {
  if (!agreement.memberIds.includes(userId)) {
    throw new Refusal(403, 'You were not invited to this agreement.');
  }
  if (!isOpen(world, agreement)) refuseLate();
  // Answers are keyed by user, so a second one replaces the first and does not raise the count
  // below. After a 'no_match' all answers are present, and a single changed one is matched at
  // once.
  const answers = { ...agreement.answers, [userId]: readAnswer(body, agreement.options) };
  if (Object.keys(answers).length < agreement.memberIds.length) {
    saveItem(world, { ...agreement, answers });
    return;
  }
  const result = matchAnswers(agreement.options, answers);
  const status = result.matches.length > 0 ? 'matched' : 'no_match';
  saveItem(world, { ...agreement, answers, ...result, status });
}

/** What people said in private is theirs to erase at any time; what came of it stays once nobody can answer any more. */
export function withdrawAnswer(world: World, agreement: AgreementRow, userId: number): void {
  if (agreement.answers[userId] === undefined) return;
  const { [userId]: _, ...answers } = agreement.answers;
  const { [userId]: __, ...hints } = agreement.hints;
  // While the agreement is open, everyone's hints go, because they were worked out with the answer
  // that is now missing. Once it is closed, only this person's answer and hints go, and status and
  // matches stay.
  if (isOpen(world, agreement)) {
    saveItem(world, { ...agreement, answers, hints: {}, status: 'pending' });
  } else saveItem(world, { ...agreement, answers, hints });
}
