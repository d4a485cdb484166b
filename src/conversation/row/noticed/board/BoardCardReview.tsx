/*
 * Lets a person check a card suggested from a message, change its title and due date, choose a
 * board and list, and add it. The edited fields and the error live here, while `useDestination`
 * holds the boards, the choice among them and the state of loading. `NoticeReview` runs the
 * submit: it calls `addToBoard`, closes on null, and otherwise gives the returned text back
 * through `onError`. `DestinationNote` reads the same destination to explain why a choice is
 * missing or not needed.
 */
import { useState } from 'react';
import { Link } from 'react-router';
import { NoticeReview, NoticeSource } from '@/conversation/row/noticed/NoticeReview';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { DateInput } from '@/ui/forms/DateInput';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import type { BoardAction } from './boardAction';
import {
  addMessageCard,
  boardHasSourceCard,
  formatSourceTime,
  type SourceMessage,
  UnusableDestinationError,
} from './boardCard';
import { suggestionLabel } from './suggestionLabel';
import { useDestination } from './useDestination';

interface BoardCardReviewProps {
  open: boolean;
  onClose: () => void;
  userId: number;
  message: SourceMessage;
  action: BoardAction;
  /** Gets the id of the board that has the card now. */
  onAdded: (boardId: string) => void;
}

/**
 * The warning about a passed date shows only while the field is empty. The other hint depends on
 * the suggestion alone, so it stays when a different date is picked; without a suggested date
 * there is no hint.
 */
function dateHint({ dueDate: suggested, pastDate }: BoardAction, chosen: string) {
  if (pastDate && chosen === '') {
    return translate('The date in this message has passed. Choose a new due date if needed.');
  }
  return suggested && translate('Date suggested from the message. Please confirm it.');
}

/** Shows what the members of a board will see, before they see it. */
export function BoardCardReview(props: BoardCardReviewProps) {
  const { open, onClose, userId, message, action, onAdded } = props;
  // The suggestion only seeds the state. A later change of `action` does not replace what stands
  // in the fields; that takes a new mount.
  const [title, setTitle] = useState(action.title);
  // An empty string stands for no date, both in the input and in the details handed to
  // `addMessageCard`.
  const [dueDate, setDueDate] = useState(action.dueDate ?? '');
  const [error, setError] = useState('');
  const destination = useDestination(userId, open);
  const { boards, board, lists, boardId, listId, isLoadingBoards, isLoadingBoard } = destination;
  // Stays false as long as no board is loaded, so the note about an existing card can appear a
  // moment after the board was chosen.
  const isThere =
    board !== undefined && boardHasSourceCard(board.cards, message.dialogId, message.messageId);
  // A title of spaces alone trims to nothing and keeps the button disabled. The trimming is for
  // this test only; the title is passed on as typed.
  const canAdd = !isThere && boardId !== '' && listId !== '' && title.trim() !== '';

  // Turns every failure into a text instead of throwing. `NoticeReview` awaits this without a
  // catch, so a rejection would leave its dialog in the saving state, where it cannot be
  // dismissed.
  async function addToBoard(): Promise<string | null> {
    try {
      const details = { kind: action.kind, title, dueDate };
      await addMessageCard(userId, { boardId, listId }, details, message);
      // Called before null is returned, so the parent knows the board before the dialog closes.
      onAdded(boardId);
      return null;
    } catch (failure) {
      // The same `retry` that the button in `DestinationNote` runs. It is called for both kinds of
      // failure, since a board or list that was refused may no longer be what the form shows.
      destination.retry();
      return failure instanceof UnusableDestinationError
        ? translate('This board or list is no longer editable. Choose another destination.')
        : translate('Could not add the card. Check your connection and try again.');
    }
  }

  return (
    <NoticeReview
      open={open}
      onClose={onClose}
      title={translate('Review board card')}
      description={translate('Check the suggestion before sharing it with a board.')}
      found={{ label: suggestionLabel(action.kind), title: action.title }}
      save={{
        label: translate('Add card to board'),
        busyLabel: translate('Adding…'),
        isPossible: canAdd,
      }}
      onSave={addToBoard}
      error={error}
      onError={setError}
    >
      {(isAdding) => (
        <>
          <FormField label={translate('Card title')}>
            <TextInput
              dir={writingDirection(title)}
              autoFocus
              maxLength={200}
              value={title}
              onChange={(event) => {
                setTitle(event.target.value);
                // A failure tells about the values that were sent, so it goes as soon as the title
                // differs from them.
                setError('');
              }}
            />
          </FormField>
          <FormField label={translate('Due date (optional)')} hint={dateHint(action, dueDate)}>
            <DateInput
              type="date"
              value={dueDate}
              onChange={(event) => setDueDate(event.target.value)}
            />
          </FormField>
          <div className="notice-columns">
            <FormField label={translate('Destination board')}>
              <select
                className="field"
                value={boardId}
                disabled={isAdding || isLoadingBoards}
                onChange={(event) => {
                  destination.pickBoard(event.target.value);
                  // The error may have been about the board chosen before, so a new choice starts
                  // without it.
                  setError('');
                }}
              >
                <option value="">{translate('Choose a board')}</option>
                {boards.map(({ id, title: name }) => (
                  <option key={id} value={id}>
                    {name}
                  </option>
                ))}
              </select>
            </FormField>
            <FormField label={translate('Board list')}>
              <select
                className="field"
                value={listId}
                disabled={isAdding || boardId === '' || isLoadingBoard || lists.length === 0}
                onChange={(event) => {
                  destination.pickList(event.target.value);
                  setError('');
                }}
              >
                {lists.length === 0 && <option value="">{translate('Choose a list')}</option>}
                {lists.map(({ id, title: name }) => (
                  <option key={id} value={id}>
                    {name}
                  </option>
                ))}
              </select>
            </FormField>
          </div>
          <DestinationNote destination={destination} isThere={isThere} onLeave={onClose} />
          <NoticeSource
            caption={
              <>
                {translate('Source message')} · <bdi>{message.sender}</bdi> ·{' '}
                {formatSourceTime(message.createdAt)}
              </>
            }
            text={message.text}
          />
          <p className="notice-hint">
            {translate('Board members will see the message text, sender and time in the new card.')}
          </p>
        </>
      )}
    </NoticeReview>
  );
}

interface DestinationNoteProps {
  /**
   * Taken from the hook's return type, so a field renamed there shows up here as a type error.
   */
  destination: ReturnType<typeof useDestination>;
  isThere: boolean;
  onLeave: () => void;
}

/** Why there is nothing to choose, or no need to. */
function DestinationNote({ destination, isThere, onLeave }: DestinationNoteProps) {
  // The order of these checks matters. While boards are loading, or after that failed, the list
  // may be empty too, and testing for emptiness first would tell people to create a board they may
  // already have.
  const { boards, board, lists, boardId, isLoadingBoards, hasFailed, retry } = destination;
  if (isLoadingBoards) {
    return (
      <p className="notice-hint">
        <Spinner size={14} label={translate('Loading boards…')} /> {translate('Loading boards…')}
      </p>
    );
  }
  if (hasFailed) {
    return (
      <Button variant="subtle" onClick={retry}>
        {translate('Could not load boards. Retry')}
      </Button>
    );
  }
  if (boards.length === 0) {
    return (
      <p className="notice-hint">
        {translate('Create a board or ask for editing access to import tasks.')}
      </p>
    );
  }
  // Comes before the check for lists: where the card already exists, adding a list would not help.
  if (isThere) {
    return (
      <p className="notice-hint">
        {translate('This message is already on this board.')}{' '}
        <Link
          className="font-semibold text-accent-ink"
          to={`/chat/boards/${encodeURIComponent(boardId)}`}
          onClick={onLeave}
        >
          {translate('Open board')}
        </Link>
      </p>
    );
  }
  // An undefined `board` means that none is loaded, and empty `lists` then say nothing about it.
  // Only a loaded board without lists gets this advice.
  if (board !== undefined && lists.length === 0) {
    return <p className="notice-hint">{translate('Add a list to this board first.')}</p>;
  }
  // Nothing stands in the way of choosing, so no note is shown.
  return null;
}
