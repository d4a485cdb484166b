import { replaceEqualDeep } from '@tanstack/react-query';
import type { Board } from '@/contract/boards';

/** As `get` and `update` give it, and the cache keeps it. */
export interface BoardAnswer {
  board: Board;
}

/**
 * The new answer, with all that is as before in the same objects, so that only what has changed is drawn again. Cards
 * are found by their id: once one of them has moved, none stands where it stood.
 */
export function keepUnchanged(before: unknown, now: unknown): unknown {
  if (before === undefined) return now;
  const { cards: known, ...earlier } = (before as BoardAnswer).board;
  const { cards: fresh, ...board } = (now as BoardAnswer).board;
  const byId = new Map(known.map((card) => [card.id, card]));
  const cards = fresh.map((card) => {
    const earlierCard = byId.get(card.id);
    return earlierCard && JSON.stringify(earlierCard) === JSON.stringify(card) ? earlierCard : card;
  });
  const isSame = cards.length === known.length && cards.every((card, i) => card === known[i]);
  const rest = replaceEqualDeep(earlier, board);
  if (isSame && rest === earlier) return before;
  return { board: { ...rest, cards: isSame ? known : cards } };
}
