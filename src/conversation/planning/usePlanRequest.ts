import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { mapTexts } from '@/ai/privacy/mapTexts';
import { createOwnWords } from '@/ai/privacy/ownWords';
import { runWithAiConsent } from '@/ai/processingBoundary';
import type { Board, BoardPlan, PlanBoardRequest } from '@/contract/boards';
import { boardsApi } from '@/tools/boards/boardsApi';

/** Words of a conversation to find tasks in. */
export interface PlanSource {
  dialogId: number;
  text: string;
}

interface PlanState {
  plan: BoardPlan | null;
  isPreparing: boolean;
  hasFailed: boolean;
}

/** What a plan says for the app, and not for people. */
const ownFields: ReadonlySet<string> = new Set([
  'version',
  'type',
  'id',
  'listId',
  'cardId',
  'beforeId',
  'dueDate',
  'labels',
  'dependencies',
]);

const nothing: PlanState = { plan: null, isPreparing: false, hasFailed: false };

/** The plan that AI proposes for a board. Without `isAllowed` there is none, and none is on its way. */
export function usePlanRequest(board: Board, source: PlanSource | undefined, isAllowed: boolean) {
  const [state, setState] = useState(nothing);
  const running = useRef<AbortController | null>(null);

  function cancel() {
    running.current?.abort();
    running.current = null;
  }
  function drop() {
    cancel();
    setState(nothing);
  }
  const forget = useEffectEvent(drop);
  // What was made under a consent goes with it.
  useEffect(() => (isAllowed ? () => forget() : undefined), [isAllowed]);

  async function prepareBoardPlan(prompt: string) {
    if (running.current !== null || !isAllowed) return;
    const request = new AbortController();
    running.current = request;
    setState({ ...nothing, isPreparing: true });
    const { hide, restore } = createOwnWords(() => []);
    const body: PlanBoardRequest = {
      version: board.version,
      prompt,
      consent: true,
      ...(source && { source: { ...source, text: hide(source.text) } }),
    };
    let plan: BoardPlan | null = null;
    try {
      plan = await runWithAiConsent(
        source ? [source.dialogId] : [],
        async (signal) =>
          mapTexts(await boardsApi.plan(board.id, body, signal), restore, ownFields) as BoardPlan,
        request.signal,
      );
    } catch {
      // Whatever it was, the panel says what can be done.
    }
    if (running.current !== request) return;
    running.current = null;
    setState({ plan, isPreparing: false, hasFailed: plan === null });
  }
  return { ...state, prepareBoardPlan, drop };
}
