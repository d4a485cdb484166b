import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';

/**
 * The tile that opened a card is gone when the card has moved or was archived, and could not take the focus back. It
 * goes to the card's new tile then, or to the list.
 */
export function useReturnToCard(
  lists: RefObject<HTMLElement | null>,
  cardId: string | null,
  listId: string | undefined,
): void {
  const lastList = useRef('');
  useLayoutEffect(() => {
    if (listId !== undefined) lastList.current = listId;
  });
  useEffect(() => {
    if (cardId === null) return;
    return () => {
      if (document.activeElement !== document.body) return;
      const find = (place: string) => lists.current?.querySelector<HTMLElement>(place);
      const tile = find(`[data-card-id="${CSS.escape(cardId)}"] .card-title`);
      const place = tile ?? find(`[data-list-id="${CSS.escape(lastList.current)}"]`);
      place?.focus({ preventScroll: true });
    };
  }, [cardId, lists]);
}
