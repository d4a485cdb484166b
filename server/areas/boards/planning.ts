/*
 * Registers one POST route that hands the board and a prompt to planBoard and answers the proposed
 * changes together with the version they were made for.
 */
import type { BoardPlan, PlanBoardRequest } from '../../../src/contract/boards.ts';
import { isRecord } from '../../../src/lib/isRecord.ts';
import { planBoard } from '../../assistant/boardPlans.ts';
import { filledField } from '../../fields.ts';
import { type Api, answer, Refusal, readBody, textField } from '../../http.ts';
import { hasAiAccess } from '../../rows/aiAccess.ts';
import { requireMembership } from '../../rows/conversations.ts';
import { requireBoardCall, requireVersion } from './store.ts';

/** Proposes changes; what somebody chooses of them comes back as a change of the board. */
export function addBoardPlanRoute(api: Api): void {
  api.post('/api/boards/:id/intelligence', async (call) => {
    const body = await readBody<PlanBoardRequest>(call);
    const { world, userId, board } = requireBoardCall(call);
    if (!hasAiAccess(world, userId)) {
      throw new Refusal(403, 'Osmire AI Pro is required to use AI features.', 'AI_NOT_GRANTED');
    }
    if (body.consent !== true) throw new Refusal(403, 'Planning with AI needs your consent.');
    // A stale version ends in a 409 before planBoard runs, so proposals fit the content that the
    // caller has seen.
    requireVersion(board, body.version);
    const source = isRecord(body.source) ? body.source : null;
    // Without a source object no membership is asked for, and the excerpt below stays empty.
    if (source !== null) requireMembership(world, Number(source.dialogId), userId);
    const plan: BoardPlan = {
      version: board.version,
      ...planBoard(board.content, {
        prompt: filledField(body, 'prompt', 2000),
        excerpt: source === null ? '' : textField(source, 'text', 100_000),
        now: world.now(),
      }),
    };
    return answer(call, plan);
  });
}
