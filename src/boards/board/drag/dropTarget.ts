/** A place on the board: before a card, or at the end of the list. */
export interface DropTarget {
  listId: string;
  beforeId?: string;
}

/** The place under a point of the window, as if the dragged card were gone. */
export function findDropTarget(
  lists: HTMLElement,
  x: number,
  y: number,
  draggedId: string,
): DropTarget | null {
  const region = document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-list-id]');
  const listId = region?.dataset.listId;
  if (!region || listId === undefined || !lists.contains(region)) return null;
  for (const tile of region.querySelectorAll<HTMLElement>('[data-card-id]')) {
    const { cardId } = tile.dataset;
    if (cardId === undefined || cardId === draggedId) continue;
    const { top, height } = tile.getBoundingClientRect();
    if (top + height / 2 > y) return { listId, beforeId: cardId };
  }
  return { listId };
}
