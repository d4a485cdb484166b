import { useQueryClient } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { isApiError } from '@/api/errors';
import type { Board, BoardOperation } from '@/contract/boards';
import { currentSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { boardChanged } from './boardChanged';
import { moveBoardCard } from './boardRecords';
import { boardKeys } from './boardsApi';
import { describeBoardError } from './boardWording';
import type { BoardAnswer } from './keepUnchanged';
import { updateBoard } from './updateBoard';

/** Changes a board; gives it as it is then, or nothing when it stayed as it was. It never fails. */
export type RunBoardOperation = (
  operation: BoardOperation,
  version?: Board['version'],
) => Promise<Board | undefined>;

/** Without a network, the board is read again only when there is one. */
const RELOAD_MS = 5000;

function showMove(board: Board, operation: BoardOperation): Board {
  if (operation.type !== 'moveCard') return board;
  return moveBoardCard(board, operation.id, operation.listId, operation.beforeId);
}

/**
 * The one way in which a board's screen changes it. While a change is on its way, `isSaving` is true and another
 * one does nothing.
 */
export function useBoardOperations(userId: number, shown: Board | undefined) {
  const client = useQueryClient();
  const isRunning = useRef(false);
  const [isSaving, setSaving] = useState(false);

  const runBoardOperation: RunBoardOperation = async (operation, version) => {
    const session = currentSession(userId);
    if (isRunning.current || shown === undefined || session === null) return undefined;
    isRunning.current = true;
    setSaving(true);
    const queryKey = boardKeys.board(userId, shown.id);
    let before: BoardAnswer | undefined;
    try {
      // An answer from before the change must not overwrite it.
      await client.cancelQueries({ queryKey });
      before = client.getQueryData<BoardAnswer>(queryKey);
      const base = before?.board ?? shown;
      const moved = showMove(base, operation);
      if (moved !== base) client.setQueryData<BoardAnswer>(queryKey, { board: moved });
      const answer = await updateBoard(session, base, operation, version);
      if (session.ended.aborted) return undefined;
      void boardChanged(userId, base.id, answer);
      return answer.board;
    } catch (error) {
      if (session.ended.aborted) return undefined;
      if (before !== undefined) client.setQueryData<BoardAnswer>(queryKey, before);
      toast.error(describeBoardError(error));
      if (isApiError(error) && [403, 404, 409].includes(error.status)) {
        // What comes next would be made for the old board, and refused as well.
        const patience = new Promise((resolve) => setTimeout(resolve, RELOAD_MS));
        await Promise.race([client.refetchQueries({ queryKey }), patience]);
      }
      return undefined;
    } finally {
      isRunning.current = false;
      setSaving(false);
    }
  };
  return { runBoardOperation, isSaving };
}
