import type { BoardSummary } from '@/contract/boards';
import { searchFor } from '@/lib/searchText';

export type BoardCollection = 'all' | 'starred' | 'archived';

/** The boards of a tab whose title has what is looked for; its blanks count. */
export function chooseBoards(
  boards: readonly BoardSummary[],
  collection: BoardCollection,
  search: string,
): BoardSummary[] {
  const isWanted = searchFor(search);
  return boards.filter(
    ({ archived, starred, title }) =>
      archived === (collection === 'archived') &&
      (collection !== 'starred' || starred) &&
      isWanted(title),
  );
}

/** The board that was last worked on; of two at the same time, the first. */
export const latestBoard = (boards: readonly BoardSummary[]) =>
  boards.reduce<BoardSummary | undefined>(
    (latest, board) =>
      !board.archived && (latest === undefined || board.updatedAt > latest.updatedAt)
        ? board
        : latest,
    undefined,
  );

export function countWork(boards: readonly BoardSummary[]) {
  const active = boards.filter(({ archived }) => !archived);
  const cards = active.reduce((sum, board) => sum + board.cards, 0);
  const completed = active.reduce((sum, board) => sum + board.completed, 0);
  return { boards: active.length, open: Math.max(0, cards - completed), completed };
}
