import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { NameFinder } from '@/ai/privacy/knownNames';
import { mapTexts } from '@/ai/privacy/mapTexts';
import { createOwnWords } from '@/ai/privacy/ownWords';
import { readNameFinder } from '@/ai/privacy/readKnownNames';
import { runWithAiConsent } from '@/ai/processingBoundary';
import type { Board, BoardPlan } from '@/contract/boards';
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

/**
 * AI gets the board with its members and cards. Without the same names in the conversation, it could neither see whose
 * task something is nor that there is a card for it.
 */
async function readOtherNames({ members, cards }: Board, dialogId: number): Promise<NameFinder> {
  const findNames = await readNameFinder([dialogId]);
  const titles = cards.filter(({ archived }) => !archived).map(({ title }) => title);
  const board = [...members.map(({ name }) => name), ...titles].join('\n');
  const onBoard = new Set(findNames(board).map(({ name }) => name));
  return (text) => findNames(text).filter(({ name }) => !onBoard.has(name));
}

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
    const body = { version: board.version, prompt, consent: true } as const;
    const ask = async (signal: AbortSignal): Promise<BoardPlan> => {
      if (source === undefined) return boardsApi.plan(board.id, body, signal);
      const findNames = await readOtherNames(board, source.dialogId);
      signal.throwIfAborted();
      const { hide, restore } = createOwnWords(findNames);
      const excerpt = { ...source, text: hide(source.text) };
      const plan = await boardsApi.plan(board.id, { ...body, source: excerpt }, signal);
      return mapTexts(plan, restore, ownFields) as BoardPlan;
    };
    let plan: BoardPlan | null = null;
    try {
      plan = await runWithAiConsent(source ? [source.dialogId] : [], ask, request.signal);
    } catch {
      // Whatever it was, the panel says what can be done.
    }
    if (running.current !== request) return;
    running.current = null;
    setState({ plan, isPreparing: false, hasFailed: plan === null });
  }
  return { ...state, prepareBoardPlan, drop };
}
