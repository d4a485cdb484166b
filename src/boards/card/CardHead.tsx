/*
 * Draws the top of the card dialog: the completed switch, the title and the list the card is in.
 * Both controls write into the shared draft through change, so nothing reaches the board until
 * onSave runs. The form around them is the one the dialog's footer button submits by formId;
 * noValidate leaves the check for an empty title to the dialog.
 */
import type { Board, BoardCard } from '@/contract/boards';
import { translate, useLanguage } from '@/i18n/translate';
import { writingDirection } from '@/ui/forms/writingDirection';
import { CheckIcon } from '@/ui/icons';
import type { CardPartProps } from './cardFields';

interface CardHeadProps extends CardPartProps {
  /** Of the form that saves the card. */
  formId: string;
  card: BoardCard;
  board: Board;
  onSave: () => void;
}

export function CardHead(props: CardHeadProps) {
  const { formId, card, board, fields, change, editable, onSave } = props;
  const { title, completed } = fields;
  useLanguage();
  return (
    <form
      id={formId}
      className="card-head"
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        onSave();
      }}
    >
      <button
        type="button"
        className="card-complete"
        disabled={!editable}
        aria-pressed={completed}
        aria-label={translate(completed ? 'Mark incomplete' : 'Mark complete')}
        onClick={() => change({ completed: !completed })}
      >
        {completed && <CheckIcon size={17} strokeWidth={3} />}
      </button>
      <div>
        {/* Grows with the text, of which its frame holds a copy. */}
        <span className="card-name" data-copy={title}>
          <textarea
            required
            rows={1}
            maxLength={200}
            disabled={!editable}
            dir={writingDirection(title)}
            aria-label={translate('Card title')}
            value={title}
            onChange={({ target }) => change({ title: target.value })}
            onKeyDown={(event) => {
              // Enter does not submit a form from a textarea, so it is done by hand here. With
              // Shift held the key keeps its usual effect, a new line.
              if (event.key !== 'Enter' || event.shiftKey) return;
              // Keeps the line break of this Enter out of the title that is about to be saved.
              event.preventDefault();
              onSave();
            }}
          />
        </span>
        <p className="card-place">
          {translate('In list')}{' '}
          <b dir="auto">{board.lists.find(({ id }) => id === card.listId)?.title}</b>
          {completed && ` · ${translate('Complete')}`}
        </p>
      </div>
    </form>
  );
}
