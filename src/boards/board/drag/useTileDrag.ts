import {
  type DragEvent,
  type PointerEvent,
  type RefObject,
  useEffect,
  useRef,
  useState,
} from 'react';
import type { Board } from '@/contract/boards';
import { type DropTarget, findDropTarget } from './dropTarget';

interface TileDrag {
  cardId: string;
  /** The list that the card was last over. */
  overListId: string | null;
}

const listUnder = ({ target }: DragEvent) =>
  (target as Element).closest<HTMLElement>('[data-list-id]')?.dataset.listId;

/** The browser's own drag and drop, for whole cards. Its handlers belong on the element that holds the lists. */
export function useTileDrag(
  lists: RefObject<HTMLElement | null>,
  board: Board,
  canMove: boolean,
  onDrop: (cardId: string, target: DropTarget) => void,
) {
  const [drag, setDrag] = useState<TileDrag | null>(null);
  const pressed = useRef<Element | null>(null);
  const tile = useRef<Element | null>(null);

  // A tile that goes in the middle of its drag reports no end of it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: tiles come and go with the board
  useEffect(() => {
    if (tile.current?.isConnected === false) {
      tile.current = null;
      setDrag(null);
    }
  }, [board]);

  return {
    tileDrag: drag,
    tileDragHandlers: {
      onPointerDownCapture: ({ target }: PointerEvent) => {
        pressed.current = target as Element;
      },
      onDragStart: (event: DragEvent) => {
        const dragged = event.target as HTMLElement;
        const cardId = dragged.dataset?.cardId;
        if (cardId === undefined) return;
        // The event names the tile, whatever was pressed in it.
        if (!canMove || pressed.current?.closest('button')) return event.preventDefault();
        event.dataTransfer.setData('text/plain', cardId);
        event.dataTransfer.effectAllowed = 'move';
        tile.current = dragged;
        setDrag({ cardId, overListId: null });
      },
      onDragOver: (event: DragEvent) => {
        const overListId = listUnder(event);
        if (drag === null || !canMove || overListId === undefined) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = 'move';
        if (drag.overListId !== overListId) setDrag({ ...drag, overListId });
      },
      onDrop: (event: DragEvent) => {
        if (drag === null || !canMove || lists.current === null) return;
        event.preventDefault();
        const target = findDropTarget(lists.current, event.clientX, event.clientY, drag.cardId);
        tile.current = null;
        setDrag(null);
        if (target !== null) onDrop(drag.cardId, target);
      },
      onDragEnd: () => {
        tile.current = null;
        setDrag(null);
      },
    },
  };
}
