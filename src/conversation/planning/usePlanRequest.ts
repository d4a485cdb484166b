import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { NameFinder } from '@/ai/privacy/knownNames';
import { mapTexts } from '@/ai/privacy/mapTexts';
import { createOwnWords } from '@/ai/privacy/ownWords';
import { readNameFinder } from '@/ai/privacy/readKnownNames';
import { runWithAiConsent } from '@/ai/processingBoundary';
import type { Board, BoardPlan, PlanBoardRequest } from '@/contract/boards';
import { text } from '@/i18n/text';
import { boardsApi } from '@/tools/boards/boardsApi';

/** The server takes no longer one. */
export const LONGEST_PROMPT = 2000;

/** Words of a conversation to find tasks in. */
export interface PlanSource {
  dialogId: number;
  text: string;
}

interface PlanState {
  plan: BoardPlan | null;
  isPreparing: boolean;
  /** In English. */
  problem: string | null;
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

const nothing: PlanState = { plan: null, isPreparing: false, problem: null };

/**
 * AI gets the board with its members and cards. Without the same names in what it is asked, it could neither see whose
 * task something is nor that there is a card for it.
 */
async function readOtherNames(
  { members, cards }: Board,
  dialogIds: readonly number[],
): Promise<NameFinder> {
  const findNames = await readNameFinder(dialogIds);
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
    const dialogIds = source ? [source.dialogId] : [];
    let problem: string = text(
      'Could not prepare a plan. Check AI availability and refresh the board before retrying.',
    );
    const ask = async (signal: AbortSignal): Promise<BoardPlan> => {
      const { hide, hideAsked, restore } = createOwnWords(await readOtherNames(board, dialogIds));
      signal.throwIfAborted();
      const body: PlanBoardRequest = {
        version: board.version,
        ...(source && { source: { ...source, text: hide(source.text) } }),
        prompt: hideAsked(prompt),
        consent: true,
      };
      if (body.prompt.length > LONGEST_PROMPT) {
        problem = text('With its names hidden, this text is too long for AI.');
        throw new Error(problem);
      }
      return mapTexts(
        await boardsApi.plan(board.id, body, signal),
        restore,
        ownFields,
      ) as BoardPlan;
    };
    let plan: BoardPlan | null = null;
    try {
      plan = await runWithAiConsent(dialogIds, ask, request.signal);
    } catch {
      // Whatever it was, the panel says what can be done.
    }
    if (running.current !== request) return;
    running.current = null;
    setState({ plan, isPreparing: false, problem: plan === null ? problem : null });
  }
  return { ...state, prepareBoardPlan, drop };
}
