import type { Face } from './marks';
import { shuffle } from './random';

export const MOST_MOVES = 8;
export const PAIRS = 3;

export interface PairsBoard {
  cards: readonly Face[];
  /** Places of cards that are face up and not matched yet; two of them do not match. */
  open: readonly number[];
  matched: readonly number[];
  moves: number;
}

export const dealPairs = (): PairsBoard => ({
  cards: shuffle<Face>(['star', 'moon', 'heart', 'star', 'moon', 'heart']),
  open: [],
  matched: [],
  moves: 0,
});

export const arePairsFound = ({ cards, matched }: PairsBoard) => matched.length === cards.length;

/** Two cards that do not match are still looked at. */
export const isTurningBack = ({ open }: PairsBoard) => open.length === 2;

export const arePairsLost = (board: PairsBoard) =>
  board.moves >= MOST_MOVES && !arePairsFound(board) && !isTurningBack(board);

export const turnBack = (board: PairsBoard): PairsBoard => ({ ...board, open: [] });

/** The board itself where a card cannot be turned. */
export function turnCard(board: PairsBoard, place: number): PairsBoard {
  const { cards, open, matched, moves } = board;
  const isClosed = isTurningBack(board) || arePairsFound(board) || arePairsLost(board);
  if (isClosed || open.includes(place) || matched.includes(place)) return board;
  const [first] = open;
  if (first === undefined) return { ...board, open: [place] };
  return cards[first] === cards[place]
    ? { ...board, open: [], matched: [...matched, first, place], moves: moves + 1 }
    : { ...board, open: [first, place], moves: moves + 1 };
}
