/** A place on the board: before a card, or at the end of the list. */
export interface DropTarget {
  listId: string;
  beforeId?: string;
}

/** The list under a point of the window. */
export function findList(lists: HTMLElement, x: number, y: number): HTMLElement | null {
  const list = document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-list-id]');
  return list && lists.contains(list) ? list : null;
}

/** The place in a list at this height, as if the dragged card were gone. */
export function findPlace(list: HTMLElement, y: number, draggedId: string): DropTarget {
  const { listId = '' } = list.dataset;
  for (const tile of list.querySelectorAll<HTMLElement>('[data-card-id]')) {
    const { cardId } = tile.dataset;
    if (cardId === undefined || cardId === draggedId) continue;
    const { top, height } = tile.getBoundingClientRect();
    if (top + height / 2 > y) return { listId, beforeId: cardId };
  }
  return { listId };
}

export function findDropTarget(
  lists: HTMLElement,
  x: number,
  y: number,
  draggedId: string,
): DropTarget | null {
  const list = findList(lists, x, y);
  return list && findPlace(list, y, draggedId);
}
