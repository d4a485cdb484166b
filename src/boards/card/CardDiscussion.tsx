/*
 * Lists a card's comments and, for those who may edit, offers a box to add one. The text being
 * written belongs to the dialog and comes in through words, so it counts as unsaved there until it
 * is posted. Posting goes through run at once, apart from the card's own save, and the new comment
 * appears when the card comes back with it.
 */
import { BoardAvatar } from '@/boards/parts/BoardAvatar';
import { withoutSent } from '@/boards/parts/sentWords';
import type { BoardCard } from '@/contract/boards';
import { formatMonthDay } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { CardPart } from './CardPart';
import type { WordsProps } from './cardFields';

const LONGEST_COMMENT = 3000;

interface CardDiscussionProps extends WordsProps {
  card: BoardCard;
  editable: boolean;
  busy: boolean;
  run: RunBoardOperation;
}

export function CardDiscussion(props: CardDiscussionProps) {
  const { card, editable, busy, run, words, changeWords } = props;
  useLanguage();
  // The text as of this render. A post under way keeps hold of it, whatever is typed in the
  // meantime.
  const { comment } = words;
  const isBlank = comment.trim() === '';

  async function post() {
    // The same condition as on the button, so that no way of submitting the form posts a blank
    // text or a second one while the board is busy.
    if (isBlank || busy) return;
    const board = await run({ type: 'comment', id: card.id, text: comment });
    if (board) changeWords((typed) => ({ comment: withoutSent(typed.comment, comment) }));
  }

  return (
    <CardPart title={translate('Activity & discussion')}>
      {card.comments.length === 0 && (
        <p className="card-hint">{translate('Keep the conversation close to the work.')}</p>
      )}
      <ul className="card-comments">
        {card.comments.map(({ id, name, text, createdAt }) => (
          <li key={id}>
            <BoardAvatar name={name} />
            <div>
              <b dir="auto">{name}</b>
              <time dateTime={createdAt}>{formatMonthDay(createdAt)}</time>
              <p dir="auto">{isolateNumbers(text)}</p>
            </div>
          </li>
        ))}
      </ul>
      {editable && (
        <form
          className="card-comment"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load a page.
            event.preventDefault();
            void post();
          }}
        >
          <TextArea
            rows={2}
            maxLength={LONGEST_COMMENT}
            dir={writingDirection(comment)}
            aria-label={translate('Write a comment')}
            placeholder={translate('Share an update or ask a question…')}
            data-unsent={!isBlank || undefined}
            value={comment}
            onChange={({ target }) => changeWords(() => ({ comment: target.value }))}
          />
          <Button type="submit" variant="subtle" disabled={busy || isBlank}>
            {translate('Post update')}
          </Button>
        </form>
      )}
    </CardPart>
  );
}
