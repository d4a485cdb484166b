import { createContext, useContext } from 'react';
import type { Board, BoardCard } from '@/contract/boards';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import type { GripHandlers } from './drag/useCardDrag';

/** What the cards and lists of a board can do. It stays the same, so that a change draws only what it concerns. */
export interface BoardActions {
  run: RunBoardOperation;
  /** Waits while another change is on its way. */
  runInTurn: RunBoardOperation;
  /** As it is shown now, with the cards that a filter hides. */
  readBoard: () => Board;
  isHidden: (card: BoardCard) => boolean;
  openCard: (cardId: string) => void;
  grip: GripHandlers;
}

/** Whether a change is on its way. A context, because 1,000 cards would be drawn anew for a property. */
export const BoardBusy = createContext(false);

export const useBoardBusy = () => useContext(BoardBusy);
