/*
 * Groups the cards that pass the filter under their unarchived lists, and hands back the former
 * array wherever a list's cards are the same objects in the same order, so a reader can compare by
 * identity.
 */
import { useMemo, useRef } from 'react';
import type { Board, BoardCard } from '@/contract/boards';
import { type CardFilter, filterBoardCards } from '@/tools/boards/boardRecords';

/**
 * One shared array, so an unknown list also gets the same array every time.
 */
const none: readonly BoardCard[] = [];

const isSame = (a: readonly BoardCard[], b: readonly BoardCard[]) =>
  a.length === b.length && a.every((card, index) => card === b[index]);

/** The lists on the screen with their cards. A list whose cards are the same as before keeps its array. */
export function useShownCards(board: Board, filter: CardFilter, userId: number) {
  const before = useRef(new Map<string, BoardCard[]>());
  return useMemo(() => {
    const lists = board.lists.filter(({ archived }) => !archived);
    const cards = new Map<string, BoardCard[]>(lists.map(({ id }) => [id, []]));
    // A card in an archived list finds no entry and is left out.
    for (const card of filterBoardCards(board, filter, userId)) cards.get(card.listId)?.push(card);
    for (const [listId, now] of cards) {
      const then = before.current.get(listId);
      if (then !== undefined && isSame(then, now)) cards.set(listId, then);
    }
    before.current = cards;
    // The totals pass over the filter: they count hidden cards too.
    const counted = board.cards.filter(({ archived, listId }) => !archived && cards.has(listId));
    return {
      lists,
      cardsOf: (listId: string) => cards.get(listId) ?? none,
      counted: counted.length,
      completed: counted.filter(({ completed }) => completed).length,
    };
  }, [board, filter, userId]);
}
