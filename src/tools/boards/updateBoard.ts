import { doOnce } from '@/api/doOnce';
import type { Board, BoardOperation } from '@/contract/boards';
import type { Session } from '@/session/session';
import { boardsApi } from './boardsApi';
import { isOnBoard } from './isOnBoard';

/** Changes a board as somebody has it before them, once, though an answer may get lost. */
export function updateBoard(
  { ended, userId }: Session,
  shown: Board,
  operation: BoardOperation,
  version = shown.version,
) {
  return doOnce(ended, [shown.id, operation], {
    before: async () => shown,
    work: () => boardsApi.update(shown.id, version, operation),
    find: async (before) => {
      const now = await boardsApi.get(shown.id);
      return isOnBoard(operation, before, now.board, userId) ? now : undefined;
    },
  });
}
