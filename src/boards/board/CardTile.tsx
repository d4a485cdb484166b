/*
 * Draws one card of a list, with a row of small facts below its title. Clicks and grip events go
 * out through `actions`, and nothing is kept here. The data attributes are a contract with other
 * code: the drag code finds tiles by `data-card-id`, and `data-changes` marks the buttons that are
 * disabled while a change is on its way.
 */
import { memo } from 'react';
import { BoardAvatar } from '@/boards/parts/BoardAvatar';
import type { BoardCard, BoardMember } from '@/contract/boards';
import { formatMonthDay } from '@/i18n/dates';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { labelNames } from '@/tools/boards/boardRecords';
import {
  AttachIcon,
  CalendarIcon,
  ChatIcon,
  CheckIcon,
  ChecklistIcon,
  ParagraphIcon,
} from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import type { BoardActions } from './boardActions';

/**
 * A fourth assignee gets no face, and no count tells of the rest.
 */
const FACES = 3;

interface CardTileProps {
  card: BoardCard;
  members: readonly BoardMember[];
  editable: boolean;
  isDragged: boolean;
  /** A dragged card would come to stand before this one. */
  isDropPlace: boolean;
  /** As YYYY-MM-DD. */
  today: string;
  actions: BoardActions;
}

/**
 * Returns null for a card without any facts, so that no empty row is drawn.
 */
function CardFacts({ card, members, today }: Pick<CardTileProps, 'card' | 'members' | 'today'>) {
  const { dueDate, description, checklist, comments, attachments, assignees, completed } = card;
  // Null, an empty text and a length of 0 are all falsy, so one test covers the five of them.
  const parts = [dueDate, description, checklist.length, comments.length, attachments.length];
  if (!parts.some(Boolean) && assignees.length === 0) return null;
  // Cut first, then looked up: an assignee who is not among the members still uses up a place. Of
  // four assignees whose second is unknown, the first and third are shown. The empty array makes
  // `flatMap` leave the unknown one out.
  const faces = assignees
    .slice(0, FACES)
    .flatMap((assignee) => members.find(({ id }) => id === assignee) ?? []);
  const done = checklist.filter((item) => item.done).length;
  const urgency = () => {
    // Comes first, so a completed card is never marked late, however old its date.
    if (completed) return 'done';
    // Both are YYYY-MM-DD, where the order of the text is the order of the days. A card due today
    // is not late yet.
    return dueDate !== null && dueDate < today ? 'late' : undefined;
  };
  // Noon is added to the due date because `Date` reads a bare date as midnight UTC, which is still
  // the day before in zones to the west. With a time and no zone it is read as local time, and the
  // day stays right.
  return (
    <span className="card-facts">
      {dueDate !== null && (
        <span data-due={urgency()}>
          <CalendarIcon size={15} />
          {formatMonthDay(`${dueDate}T12:00`)}
        </span>
      )}
      {description !== '' && (
        <span title={translate('Has description')}>
          <ParagraphIcon size={15} />
        </span>
      )}
      {checklist.length > 0 && (
        <span title={translate('Checklist')}>
          <ChecklistIcon size={15} />
          {`${formatNumber(done)}/${formatNumber(checklist.length)}`}
        </span>
      )}
      {comments.length > 0 && (
        <span title={translate('Comments')}>
          <ChatIcon size={15} />
          {formatNumber(comments.length)}
        </span>
      )}
      {attachments.length > 0 && (
        <span title={translate('Attachments')}>
          <AttachIcon size={15} />
          {formatNumber(attachments.length)}
        </span>
      )}
      {faces.length > 0 && (
        <span className="board-faces">
          {faces.map(({ id, name, username }) => (
            <BoardAvatar key={id} small name={name || username} />
          ))}
        </span>
      )}
    </span>
  );
}

/**
 * `memo` compares each property by identity, so a tile is skipped only while `card`, `members` and
 * `actions` remain the same objects. An object or function made anew on each rendering of the
 * parent would draw all tiles again.
 */
export const CardTile = memo(function CardTile(props: CardTileProps) {
  const { card, members, editable, isDragged, isDropPlace, today, actions } = props;
  const { id, title, completed, cover, labels } = card;
  const { run, openCard, grip } = actions;
  useLanguage();
  // React writes a false data attribute as the text "false", which a selector for the bare
  // attribute would still match. `|| undefined` leaves the attribute out instead.
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the title is the button for the keyboard
    <article
      className="board-card"
      data-card-id={id}
      data-completed={completed || undefined}
      data-dragged={isDragged || undefined}
      data-before={isDropPlace || undefined}
      draggable={editable}
      onClick={({ target }) => {
        // Clicks on the buttons bubble up to here. Without this test the title would open the card
        // twice, and completing a card would open it as well. `closest` also catches a click on an
        // icon inside a button.
        if (!(target as Element).closest('button')) openCard(id);
      }}
    >
      {cover && <span className="card-cover" data-board-color={cover} />}
      {editable ? (
        <button
          type="button"
          className="card-done"
          data-changes
          aria-pressed={completed}
          aria-label={translate(completed ? 'Mark {0} incomplete' : 'Complete {0}', [title])}
          onClick={() => run({ type: 'updateCard', id, completed: !completed })}
        >
          {completed && <CheckIcon size={14} strokeWidth={3.5} />}
        </button>
      ) : (
        completed && (
          <span className="card-done" data-done role="img" aria-label={translate('Complete')}>
            <CheckIcon size={14} strokeWidth={3.5} />
          </span>
        )
      )}
      {labels.length > 0 && (
        <span className="card-labels">
          {labels.map((label) => {
            // A newer release may know more of them.
            const name = translate(labelNames[label] ?? label);
            return (
              <span key={label} data-label={label} title={name}>
                {name}
              </span>
            );
          })}
        </span>
      )}
      <button type="button" className="card-title" onClick={() => openCard(id)}>
        <bdi>{isolateNumbers(title)}</bdi>
      </button>
      {editable && (
        <button
          type="button"
          className="card-grip"
          data-changes
          aria-label={translate('Drag {0}. Open card to move with keyboard.', [title])}
          onPointerDown={(event) => grip.start(event, id, title)}
          onPointerMove={grip.move}
          onPointerUp={grip.end}
          onPointerCancel={grip.cancel}
          onLostPointerCapture={grip.cancel}
          onContextMenu={(event) => event.preventDefault()}
          onClick={() => {
            // A press that never became a drag leaves the waiting time untouched, so a plain click
            // or the keyboard opens the card.
            if (grip.allowClick()) openCard(id);
          }}
        />
      )}
      <CardFacts card={card} members={members} today={today} />
    </article>
  );
});
