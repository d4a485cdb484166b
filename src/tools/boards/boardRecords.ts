import type { Board, BoardCard, BoardLabel } from '@/contract/boards';
import { text } from '@/i18n/text';
import { searchFor } from '@/lib/searchText';

export const labelNames: Readonly<Record<BoardLabel, string>> = {
  green: text('Ready'),
  yellow: text('Review'),
  orange: text('Priority'),
  red: text('Urgent'),
  purple: text('Idea'),
  blue: text('Research'),
};

export const canEdit = ({ role, archived }: Pick<Board, 'role' | 'archived'>) =>
  role !== 'viewer' && !archived;

export interface CardFilter {
  search: string;
  label: BoardLabel | null;
  ownOnly: boolean;
}

/** Of all lists, archived ones too: what is shown of them is up to the screen. */
export function filterBoardCards(
  { cards }: Pick<Board, 'cards'>,
  { search, label, ownOnly }: CardFilter,
  userId: number,
): BoardCard[] {
  const isWanted = searchFor(search.trim());
  return cards.filter(
    ({ archived, title, description, labels, assignees }) =>
      !archived &&
      isWanted(`${title} ${description}`) &&
      (label === null || labels.includes(label)) &&
      (!ownOnly || assignees.includes(userId)),
  );
}

/** The board as it looks after the move; without `beforeId` the card comes last in its new list. */
export function moveBoardCard(
  board: Board,
  cardId: string,
  listId: string,
  beforeId?: string,
): Board {
  const card = board.cards.find(({ id }) => id === cardId);
  if (card === undefined || cardId === beforeId) return board;
  const cards = board.cards.filter((each) => each !== card);
  const place = cards.findIndex(({ id }) => id === beforeId);
  cards.splice(place < 0 ? cards.length : place, 0, { ...card, listId });
  return { ...board, cards };
}
