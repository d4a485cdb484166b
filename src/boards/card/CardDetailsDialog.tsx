/*
 * Shows one board card in a modal and holds what is typed there until it is saved, sent or given
 * up. Two kinds of change run side by side: the card's fields are drafted in useRecordEdits and
 * reach the board together through save, while comments, links, moves and archiving go through run
 * at once. Half-typed words for the comment, link and checklist inputs live in a state of their
 * own, apart from that draft. A save or archive that succeeds ends in finish, which closes the
 * dialog unless something unsent is left.
 */
import './card.css';
import '@/tools/boards/boardColors.css';
import { useId, useRef, useState } from 'react';
import { useRecordEdits } from '@/boards/parts/useRecordEdits';
import type { Board, BoardCard } from '@/contract/boards';
import { translate, useLanguage } from '@/i18n/translate';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { useKeptFocus } from '@/ui/controls/useKeptFocus';
import { ArchiveIcon } from '@/ui/icons';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { Modal } from '@/ui/overlays/Modal';
import { useClosing } from '@/ui/overlays/useClosing';
import { CardChecklist } from './CardChecklist';
import { CardDependencies } from './CardDependencies';
import { CardDescription } from './CardDescription';
import { CardDiscussion } from './CardDiscussion';
import { CardHead } from './CardHead';
import { CardLinks } from './CardLinks';
import { CardSide } from './CardSide';
import { cardFields, fieldNames, noWords, type WordsProps } from './cardFields';

interface CardDetailsDialogProps {
  /** As the board holds it now; archived ones can be shown too. */
  card: BoardCard;
  board: Board;
  editable: boolean;
  /** Who wrote in it may not read the board any more: nothing can be saved, and their words stay until they close it. */
  isLost?: boolean;
  /** A change of the board is on its way. */
  busy: boolean;
  run: RunBoardOperation;
  onClose: () => void;
}

/** One card of the open board. Every card gets a dialog of its own. */
export function CardDetailsDialog(props: CardDetailsDialogProps) {
  const { card, board, editable, isLost = false, busy, run, onClose } = props;
  useLanguage();
  // The save button sits in the modal's footer, outside the form that CardHead draws; this shared
  // id is what lets it submit that form.
  const formId = useId();
  const content = useRef<HTMLDivElement>(null);
  const { isOpen, close } = useClosing(onClose);
  const edits = useRecordEdits(cardFields(card));
  const { fields, change, isDirty, conflicts } = edits;
  // Held here and not in the inputs, because a folded part can leave the page and the leave
  // question has to know about words typed in any of them.
  const [words, setWords] = useState(noWords);
  // The callback gets the newest words, not those of the render that made it: callers use it after
  // an await, when more may have been typed. Keys it does not return stay as they are.
  const changeWords: WordsProps['changeWords'] = (changed) =>
    setWords((now) => ({ ...now, ...changed(now) }));
  const isUnsaved = isDirty || Object.values(words).some((typed) => typed.trim() !== '');
  useKeptFocus(busy);

  /** After a change that ends the work on the card. What is not on the board yet keeps the dialog open. */
  function finish() {
    // Inputs mark themselves with data-unsent, and the first one in page order is taken. It has to
    // be on the page to be found, so CardLinks keeps its fold drawn while it holds words.
    const unsent = content.current?.querySelector<HTMLElement>('[data-unsent]');
    if (unsent) {
      // Opened before the focus moves, as nothing inside a closed details element can take it. The
      // comment box has no fold around it, and the step is skipped.
      unsent.closest('details')?.setAttribute('open', '');
      unsent.focus();
    } else if (!edits.holdsMore()) close();
  }

  // A title of spaces counts as empty. Unchanged fields do not block saving.
  const canSave =
    editable && !isLost && !busy && conflicts.length === 0 && fields.title.trim() !== '';
  async function save() {
    // Enter in the title calls this directly, past the disabled button, so the check is needed
    // here too.
    if (!canSave) return;
    const isSaved = await edits.save(async (sent) => {
      const saved = await run({ type: 'updateCard', id: card.id, ...sent }, board.version);
      // Comes out undefined when run gives no board or the card is not in it, and edits.save then
      // gets no saved fields.
      const savedCard = saved?.cards.find(({ id }) => id === card.id);
      return savedCard && cardFields(savedCard);
    });
    if (isSaved) finish();
  }

  async function archive() {
    if (await run({ type: 'updateCard', id: card.id, archived: true })) finish();
  }

  // Parts given this write into the draft and wait for the save button; those given live act on
  // the board themselves. The checklist takes the draft and the words: its items are saved with
  // the card, its input is not.
  const part = { fields, change, editable };
  const live = { card, editable, busy, run, words, changeWords };
  return (
    <Modal
      open={isOpen}
      onClose={close}
      size="lg"
      initialFocus="panel"
      className="card-dialog"
      title={translate('Card details')}
      footer={
        editable &&
        !isLost && (
          <>
            <Button
              variant="ghost"
              leftIcon={<ArchiveIcon />}
              disabled={busy || isDirty}
              title={isDirty ? translate('Save changes before archiving') : undefined}
              onClick={archive}
            >
              {translate('Archive card')}
            </Button>
            <Button type="submit" form={formId} loading={busy} disabled={!canSave}>
              {translate('Save changes')}
            </Button>
          </>
        )
      }
    >
      <LeaveQuestion
        hasUnsaved={isUnsaved}
        title={translate('Discard your unsaved card changes?')}
      />
      <div ref={content} className="card-content">
        {fields.cover && <span className="card-strip" data-board-color={fields.cover} />}
        <CardHead {...part} formId={formId} card={card} board={board} onSave={save} />
        {conflicts.length > 0 && (
          <div role="alert" className="card-changed">
            <p>
              {translate('This board has changed since you opened the card.')}{' '}
              <button type="button" onClick={edits.takeOver}>
                {translate('Load latest card')}
              </button>{' '}
              {translate('before saving.')}
            </p>
            <p>{conflicts.map((name) => translate(fieldNames[name])).join(' · ')}</p>
          </div>
        )}
        <div className="card-columns">
          <div className="card-main">
            <CardDependencies {...part} cardId={card.id} board={board} />
            <CardDescription {...part} />
            <CardChecklist {...part} words={words} changeWords={changeWords} />
            <CardLinks {...live} />
          </div>
          <CardSide {...part} card={card} board={board} busy={busy} isDirty={isDirty} run={run} />
          <CardDiscussion {...live} />
        </div>
      </div>
    </Modal>
  );
}
