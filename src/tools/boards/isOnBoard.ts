/*
 * Decides from two states of a board whether a change has arrived, for use when the answer to it
 * was lost. Additions are recognised by an id that was not there before, edits by the values they
 * leave, and moves by the resulting order. A plan is checked step by step with the same function.
 */
import type { Board, BoardOperation } from '@/contract/boards';
import { moveBoardCard } from './boardRecords';

type Identified = { id: string };

/**
 * Compares the JSON text, so order counts: ['red', 'blue'] is not the same as ['blue', 'red'].
 */
const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** Whether it has all that the change names; what the change leaves out may be anything. */
const shows = (item: object, { type: _, ...fields }: { type: string }) =>
  Object.entries(fields).every(
    ([name, value]) => value === undefined || isSame(item[name as keyof typeof item], value),
  );

const isAdded = <Item extends Identified>(
  before: readonly Item[],
  now: readonly Item[],
  isWanted: (item: Item) => boolean,
) => now.some((item) => isWanted(item) && !before.some(({ id }) => id === item.id));

/**
 * Whether a change that was made for the board as it was `before` has reached it by `now`. Of two people who comment in
 * the same words, each has their own comment.
 */
export function isOnBoard(
  operation: BoardOperation,
  before: Board,
  now: Board,
  userId: number,
): boolean {
  const cardOf = (board: Board, cardId: string) => board.cards.find(({ id }) => id === cardId);
  switch (operation.type) {
    case 'addList':
      return isAdded(before.lists, now.lists, (list) => shows(list, operation));
    case 'addCard':
      return isAdded(before.cards, now.cards, (card) => shows(card, operation));
    case 'comment': {
      // If the user is no longer a member, both names are undefined and no comment matches.
      const me = now.members.find(({ id }) => id === userId);
      const [old, present] = [before, now].map((board) => cardOf(board, operation.id)?.comments);
      return isAdded(
        old ?? [],
        present ?? [],
        ({ text, name }) => text === operation.text && [me?.name, me?.username].includes(name),
      );
    }
    case 'addAttachment': {
      const { id, title, url } = operation;
      const [old, present] = [before, now].map((board) => cardOf(board, id)?.attachments);
      return isAdded(old ?? [], present ?? [], (link) => link.title === title && link.url === url);
    }
    case 'removeAttachment':
      // A card that is gone altogether also counts: `some` is then not called, and the negated
      // undefined gives true.
      return !cardOf(now, operation.id)?.attachments.some(
        ({ id }) => id === operation.attachmentId,
      );
    case 'updateList':
      return now.lists.some((list) => shows(list, operation));
    case 'updateCard':
      // The operation's id is among the compared fields, so another card with the same title does
      // not match.
      return now.cards.some((card) => shows(card, operation));
    case 'moveCard': {
      const { id, listId, beforeId } = operation;
      const inList = ({ cards }: Board) => cards.filter((card) => card.listId === listId);
      // Making the move again must change nothing. With tea, milk in the list, moving tea to the
      // end gives milk, tea, so the move has not arrived yet.
      return isSame(inList(now), inList(moveBoardCard(now, id, listId, beforeId)));
    }
    case 'moveList': {
      const place = now.lists.findIndex(({ id }) => id === operation.id);
      // Without a `beforeId` the list must be last, where the next id is undefined as well. The
      // check of `place` is needed because -1 would compare the first list.
      return place >= 0 && now.lists[place + 1]?.id === operation.beforeId;
    }
    case 'applyPlan':
      return operation.operations.every((step) => isOnBoard(step, before, now, userId));
    default:
      // The remaining operations name fields of the board itself: `archived: true` is looked for
      // in `now.archived`.
      return shows(now, operation);
  }
}
