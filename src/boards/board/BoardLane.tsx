/*
 * Draws one list as a lane: its header, its cards in the order given and, for those who may edit,
 * the form for a new card. Everything about dragging arrives as props, which the lane passes to
 * the right tile or turns into data attributes. It is memoized, so a drag redraws only lanes whose
 * props change, as long as the caller keeps arrays and actions the same between renders.
 */
import { memo } from 'react';
import type { BoardCard, BoardList, BoardMember } from '@/contract/boards';
import { translate, useLanguage } from '@/i18n/translate';
import { AddCardForm } from './AddForms';
import { BoardListHeader } from './BoardListHeader';
import type { BoardActions } from './boardActions';
import { CardTile } from './CardTile';
import type { DropTarget } from './drag/dropTarget';

interface BoardLaneProps {
  list: BoardList;
  /**
   * Already filtered and in order. The header's count is the length of this array, so under a
   * filter it counts the matches.
   */
  cards: readonly BoardCard[];
  members: readonly BoardMember[];
  editable: boolean;
  isFiltered: boolean;
  previousId: string | undefined;
  nextId: string | undefined;
  afterNextId: string | undefined;
  /** A card of this list that is on its way. */
  draggedId: string | undefined;
  /** Where in this list a dragged card would come to stand. */
  target: DropTarget | null;
  /**
   * Marks the lane as a whole, without a place among its cards. It is separate from target, and
   * either one lights up the lane.
   */
  isDraggedOver: boolean;
  today: string;
  actions: BoardActions;
}

/** A list of the board with its cards. */
export const BoardLane = memo(function BoardLane(props: BoardLaneProps) {
  // A target with beforeId marks the tile it would come to stand before; one without it marks the
  // end of the lane. With cards A and B, a beforeId of B marks B. The attributes become undefined
  // instead of false because React would write a false data attribute out as text, and a selector
  // for its presence would match.
  const { list, cards, members, editable, isFiltered, draggedId, target, today, actions } = props;
  const { previousId, nextId, afterNextId, isDraggedOver } = props;
  useLanguage();
  return (
    <section
      className="board-lane"
      tabIndex={-1}
      aria-label={translate('{0} list', [list.title])}
      data-list-id={list.id}
      data-target={target !== null || isDraggedOver || undefined}
    >
      <BoardListHeader
        list={list}
        count={cards.length}
        editable={editable}
        previousId={previousId}
        nextId={nextId}
        afterNextId={afterNextId}
        run={actions.run}
      />
      <div
        className="lane-cards"
        data-cards
        data-end={(target !== null && target.beforeId === undefined) || undefined}
      >
        {cards.map((card) => (
          <CardTile
            key={card.id}
            card={card}
            members={members}
            editable={editable}
            isDragged={card.id === draggedId}
            isDropPlace={card.id === target?.beforeId}
            today={today}
            actions={actions}
          />
        ))}
        {cards.length === 0 && (
          <p className="lane-empty">
            {translate(isFiltered ? 'No matching cards' : 'Room for something great')}
          </p>
        )}
      </div>
      {editable && <AddCardForm listId={list.id} actions={actions} />}
    </section>
  );
});
