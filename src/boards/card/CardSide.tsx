/*
 * Draws the side column of the card dialog. Due date, labels, members and cover edit the shared
 * draft through change and wait for the card's save. Moving the card, by one place or to another
 * list, goes to the board at once through run instead, and is held back while the draft has
 * unsaved changes. Those who may not edit see the draft controls disabled and no move section.
 */
import { BoardAvatar } from '@/boards/parts/BoardAvatar';
import { type Board, type BoardCard, labelColors } from '@/contract/boards';
import { translate, useLanguage } from '@/i18n/translate';
import { toggled } from '@/lib/toggled';
import { BoardColorPicker } from '@/tools/boards/BoardColorPicker';
import { labelNames } from '@/tools/boards/boardRecords';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { IconButton } from '@/ui/controls/IconButton';
import { Checkbox } from '@/ui/forms/Checkbox';
import { DateInput } from '@/ui/forms/DateInput';
import { FormField } from '@/ui/forms/FormField';
import { ArrowDownIcon, ArrowUpIcon, CheckIcon } from '@/ui/icons';
import { CardPart } from './CardPart';
import type { CardPartProps } from './cardFields';

interface CardSideProps extends CardPartProps {
  card: BoardCard;
  board: Board;
  busy: boolean;
  isDirty: boolean;
  run: RunBoardOperation;
}

/** By one place within its list. */
function OrderButtons({ card, board, isDirty, run }: CardSideProps) {
  const { id, listId } = card;
  // Archived cards of the list are left out, so that one step always passes a card that can be
  // seen.
  const cards = board.cards.filter((each) => each.listId === listId && !each.archived);
  // Is -1 for an archived card, which is not among those kept above; both steps then count as
  // being at the end.
  const place = cards.findIndex((each) => each.id === id);
  /** Not disabled at the ends, or the focus would be gone after the last step. */
  const step = (isLast: boolean, next: BoardCard | undefined) => ({
    'aria-disabled': isLast || isDirty || undefined,
    // aria-disabled tells assistive technology but does not stop clicks, so the handler has to
    // refuse them itself.
    onClick() {
      if (isLast || isDirty) return;
      // The card lands before next. In A, B, C, D, moving B (place 1) up names cards[0], A. Moving
      // it down names cards[3], D, because B has to pass C: the result is A, C, B, D. Moving C
      // down finds nothing at cards[4], so beforeId is left out, which is how the last place is
      // asked for.
      void run({ type: 'moveCard', id, listId, ...(next && { beforeId: next.id }) });
    },
  });
  // At place 0 the step up is refused, so cards[-1], which is undefined, is never sent. The step
  // down is refused at cards.length - 1 in the same way.
  return (
    <span className="card-order">
      <IconButton label={translate('Move up')} {...step(place < 1, cards[place - 1])}>
        <ArrowUpIcon />
      </IconButton>
      <IconButton
        label={translate('Move down')}
        {...step(place < 0 || place === cards.length - 1, cards[place + 2])}
      >
        <ArrowDownIcon />
      </IconButton>
    </span>
  );
}

function MoveCard(props: CardSideProps) {
  // Unsaved edits block the select as well as the order buttons, and a hint under the select says
  // why.
  const { card, board, busy, isDirty, run } = props;
  // An archived list holds its card still, but no card can be moved there.
  const lists = board.lists.filter(({ id, archived }) => !archived || id === card.listId);
  // The select shows card.listId and not a draft, so it changes once the board has taken the move.
  // No beforeId is sent from here: the choice is of a list, not of a place in it.
  return (
    <CardPart title={translate('Move card')} aside={<OrderButtons {...props} />}>
      <select
        className="field"
        aria-label={translate('Move card to list')}
        value={card.listId}
        disabled={busy || isDirty}
        onChange={({ target }) => void run({ type: 'moveCard', id: card.id, listId: target.value })}
      >
        {lists.map(({ id, title, archived }) => (
          <option key={id} value={id} disabled={archived}>
            {title}
          </option>
        ))}
      </select>
      {isDirty && <p className="card-hint">{translate('Save changes before moving.')}</p>}
    </CardPart>
  );
}

/** What belongs to the card, beside what it says. */
export function CardSide(props: CardSideProps) {
  const { board, fields, change, editable } = props;
  // An unset date or cover is null. The date input needs a string, so null becomes '' on the way
  // in and an emptied input becomes null again on the way out. Without a cover the picker shows
  // violet, but the draft stays null until a colour is picked, which is also why the remove button
  // tests for null.
  const { dueDate, labels, assignees, cover } = fields;
  useLanguage();
  return (
    <aside className="card-side">
      <FormField label={translate('Due date')}>
        <DateInput
          type="date"
          max="9999-12-31"
          disabled={!editable}
          value={dueDate ?? ''}
          onChange={({ target }) => change({ dueDate: target.value || null })}
        />
      </FormField>
      <CardPart title={translate('Labels')}>
        <div className="card-label-choice">
          {labelColors.map((label) => (
            <button
              key={label}
              type="button"
              data-label={label}
              aria-pressed={labels.includes(label)}
              disabled={!editable}
              onClick={() => change({ labels: toggled(labels, label) })}
            >
              {translate(labelNames[label])}
              {labels.includes(label) && <CheckIcon size={17} />}
            </button>
          ))}
        </div>
      </CardPart>
      <CardPart title={translate('Members')}>
        <div className="card-members">
          {board.members.map(({ id, name, username }) => (
            <Checkbox
              key={id}
              disabled={!editable}
              checked={assignees.includes(id)}
              onChange={() => change({ assignees: toggled(assignees, id) })}
            >
              <span aria-hidden="true">
                <BoardAvatar small name={name || username} />
              </span>
              <bdi>{name || username}</bdi>
            </Checkbox>
          ))}
        </div>
      </CardPart>
      <CardPart
        title={translate('Cover')}
        aside={
          editable &&
          cover !== null && (
            <button
              type="button"
              className="card-text-button"
              onClick={() => change({ cover: null })}
            >
              {translate('Remove cover')}
            </button>
          )
        }
      >
        <BoardColorPicker
          value={cover ?? 'violet'}
          disabled={!editable}
          onChange={(color) => change({ cover: color })}
        />
      </CardPart>
      {editable && <MoveCard {...props} />}
    </aside>
  );
}
