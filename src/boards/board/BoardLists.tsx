/*
 * Lays out the lanes of a board and joins the two ways of dragging a card, useCardDrag and
 * useTileDrag, which both end in the same moveCard. What is being dragged and where it would land
 * is worked out here and handed only to the lanes concerned. What the cards need to act is bundled
 * in one memoized object, so that lanes with unchanged props can skip drawing. The parent hears
 * through onDragging when a drag starts and ends.
 */
import { memo, type RefObject, useLayoutEffect, useMemo } from 'react';
import type { Board, BoardCard, BoardList } from '@/contract/boards';
import { localDate } from '@/conversation/planning/boardHealth';
import { translate, useLanguage } from '@/i18n/translate';
import { canEdit } from '@/tools/boards/boardRecords';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { useLatest } from '@/ui/useLatest';
import { AddListForm } from './AddForms';
import { BoardLane } from './BoardLane';
import { type BoardActions, useBoardBusy } from './boardActions';
import type { BoardLayout } from './boardLayout';
import type { DropTarget } from './drag/dropTarget';
import { useCardDrag } from './drag/useCardDrag';
import { useTileDrag } from './drag/useTileDrag';
import { useBusyButtons } from './useBusyButtons';
import { useRunInTurn } from './useRunInTurn';

interface BoardListsProps {
  area: RefObject<HTMLDivElement | null>;
  board: Board;
  lists: readonly BoardList[];
  cardsOf: (listId: string) => readonly BoardCard[];
  layout: BoardLayout;
  isFiltered: boolean;
  /** By the filter. */
  isHidden: (card: BoardCard) => boolean;
  run: RunBoardOperation;
  openCard: (cardId: string) => void;
  onDragging: (isDragging: boolean) => void;
}

/** The lists, between which cards are dragged. What moves here draws nothing else of the screen. */
export const BoardLists = memo(function BoardLists(props: BoardListsProps) {
  const { area, board, lists, cardsOf, layout, isFiltered, isHidden, run, openCard, onDragging } =
    props;
  useLanguage();
  const busy = useBoardBusy();
  const editable = canEdit(board);
  // The target's fields are spread into the operation, so a drop at the end of a list goes out
  // without a card to stand before.
  const moveCard = (id: string, place: DropTarget) => void run({ type: 'moveCard', id, ...place });
  // The rest object grip is new on every render, so its functions are taken out one by one below
  // to serve as dependencies.
  const { active, target, preview, ...grip } = useCardDrag(area, moveCard);
  // Switched off while a change is being saved, as well as for those who may not edit.
  const { tileDrag, tileDragHandlers } = useTileDrag(area, board, editable && !busy, moveCard);
  const isDragging = active !== null || tileDrag !== null;
  // Runs before the browser paints, so the parent can stop its polling as soon as the drag shows.
  useLayoutEffect(() => onDragging(isDragging), [isDragging, onDragging]);
  useBusyButtons(area, busy);

  const { start, move, end, cancel, allowClick } = grip;
  const runInTurn = useRunInTurn(run, busy);
  // Actions get a function to read the board instead of the board itself, which would give every
  // lane new actions after each reading.
  const readBoard = useLatest(() => board);
  const actions = useMemo<BoardActions>(
    () => ({
      run,
      runInTurn,
      readBoard,
      isHidden,
      openCard,
      grip: { start, move, end, cancel, allowClick },
    }),
    [run, runInTurn, readBoard, isHidden, openCard, start, move, end, cancel, allowClick],
  );
  // At most one id, from whichever kind of drag is going on. Its list is looked up in the whole
  // board, not in the filtered cards.
  const draggedId = active?.id ?? tileDrag?.cardId;
  const draggedFrom = board.cards.find(({ id }) => id === draggedId)?.listId;
  // A plain string, so lanes see the same value until the day changes, although it is computed on
  // every render.
  const today = localDate(new Date());

  return (
    <>
      <div
        ref={area}
        className="board-lanes-area"
        data-layout={layout}
        data-dragging={active !== null || undefined}
        {...tileDragHandlers}
      >
        {lists.map((list, index) => (
          <BoardLane
            key={list.id}
            list={list}
            cards={cardsOf(list.id)}
            members={board.members}
            editable={editable}
            isFiltered={isFiltered}
            previousId={lists[index - 1]?.id}
            nextId={lists[index + 1]?.id}
            afterNextId={lists[index + 2]?.id}
            draggedId={draggedFrom === list.id ? draggedId : undefined}
            target={target?.listId === list.id ? target : null}
            isDraggedOver={tileDrag?.overListId === list.id}
            today={today}
            actions={actions}
          />
        ))}
        {editable && <AddListForm boardId={board.id} run={run} />}
      </div>
      <p className="sr-only" aria-live="polite">
        {active && translate('Drag cards to keep things moving')}
      </p>
      {preview}
    </>
  );
});
