/*
 * Turns a button into a field for naming a new card or a new list, with one shared form behind
 * both. The form reads its text from the kept words under a field key, and its owner writes to the
 * same key to clear what has been sent. Submitting hands the trimmed name to the owner, whose
 * answer decides whether the form closes. Cards go to a queue at once and leave the form open,
 * while a list is awaited and closes the form only when nothing more was typed.
 */
import { useState } from 'react';
import { withoutSent } from '@/boards/parts/sentWords';
import { translate, useLanguage } from '@/i18n/translate';
import { keptWords, useKeptWords } from '@/messaging/drafts/keptWords';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { TextArea } from '@/ui/forms/TextArea';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { PlusIcon, XIcon } from '@/ui/icons';
import { type BoardActions, useBoardBusy } from './boardActions';
import { useNewCards } from './useNewCards';

interface AddFormProps {
  /** Under which its words are kept. */
  field: string;
  /** In the language of the app. */
  words: Record<'open' | 'add' | 'cancel' | 'label' | 'placeholder', string>;
  maxLength: number;
  /**
   * One gives a single-line input, two a text area of that many rows. The choice also decides how
   * Enter submits.
   */
  lines: 1 | 2;
  isBusy?: boolean;
  /** Gets a name that is not blank. True when the form has done its work. */
  onSubmit: (name: string) => boolean | Promise<boolean>;
}

/** A button that becomes a field for the name of something new. */
function AddForm({ field, words, maxLength, lines, isBusy = false, onSubmit }: AddFormProps) {
  const [name, write] = useKeptWords(field);
  // Undefined means that nobody has opened or closed the form yet, and then the kept words decide:
  // with "Milk" in store it starts open, with only blanks it starts as a button. After that true
  // and false win over the text, so Escape closes a form that still holds words.
  const [isOpen, setOpen] = useState<boolean>();
  const isBlank = name.trim() === '';

  async function submit() {
    // Closing does not clear the words; that is up to the owner of the field key. On false the
    // form stays open with whatever is in it.
    if (!isBlank && (await onSubmit(name.trim()))) setOpen(false);
  }

  // What was typed before the page was loaded again is in view.
  if (!(isOpen ?? !isBlank)) {
    return (
      <button
        type="button"
        className="board-add"
        // biome-ignore lint/a11y/noAutofocus: the keyboard goes on from where the form was closed
        autoFocus={isOpen === false}
        onClick={() => setOpen(true)}
      >
        <PlusIcon size={18} />
        {words.open}
      </button>
    );
  }
  // Shared by both kinds of field. The focus is taken only after somebody opened the form, not
  // when kept words alone brought it into view.
  const input = {
    autoFocus: isOpen === true,
    maxLength,
    dir: writingDirection(name),
    'aria-label': words.label,
    placeholder: words.placeholder,
    value: name,
    // From here on it stays, however empty.
    onFocus: () => setOpen(true),
    onChange: ({ target }: { target: { value: string } }) => write(target.value),
  };
  return (
    <form
      className="board-add-form"
      onSubmit={(event) => {
        event.preventDefault();
        void submit();
      }}
      onKeyDown={(event) => {
        const { key, shiftKey, target } = event;
        // Heard on the whole form, so Escape also closes it from the buttons.
        if (key === 'Escape') {
          setOpen(false);
        } else if (key === 'Enter' && !shiftKey && target instanceof HTMLTextAreaElement) {
          // Keeps the line break out of the text. A single-line input is left out of this branch
          // because the browser submits its form on Enter by itself, and handling it here too
          // would submit twice. Shift with Enter still breaks the line.
          event.preventDefault();
          void submit();
        }
      }}
    >
      {lines === 1 ? <TextInput {...input} /> : <TextArea {...input} rows={lines} />}
      <div>
        <Button type="submit" disabled={isBusy || isBlank}>
          {words.add}
        </Button>
        <IconButton label={words.cancel} size="lg" onClick={() => setOpen(false)}>
          <XIcon />
        </IconButton>
      </div>
    </form>
  );
}

interface AddCardFormProps {
  listId: string;
  actions: BoardActions;
}

/** Who writes a list is faster than a slow line: each finished name waits for the one before, in a row of its own. */
export function AddCardForm({ listId, actions }: AddCardFormProps) {
  useLanguage();
  // The key holds the list's id, so every list keeps an unfinished title of its own. AddForm below
  // gets the same key, which is why write empties its field.
  const field = `new card ${listId}`;
  const [, write] = useKeptWords(field);
  const { newCards, add, save, drop } = useNewCards(listId, actions);
  return (
    <>
      {newCards.length > 0 && (
        <ul className="new-cards">
          {newCards.map(({ isUnderWay, ...card }) => (
            <li key={card.id}>
              <bdi className="new-card">{card.title}</bdi>
              {isUnderWay ? (
                <Spinner size={16} />
              ) : (
                <>
                  <Button
                    variant="secondary"
                    aria-label={translate('Add “{0}”', [card.title])}
                    onClick={() => save(card)}
                  >
                    {translate('Add card')}
                  </Button>
                  <IconButton
                    label={translate('Remove {0}', [card.title])}
                    onClick={() => drop(card.id)}
                  >
                    <XIcon />
                  </IconButton>
                </>
              )}
            </li>
          ))}
        </ul>
      )}
      <AddForm
        field={field}
        words={{
          open: translate('Add a card'),
          add: translate('Add card'),
          cancel: translate('Cancel new card'),
          label: translate('Card title'),
          placeholder: translate('What needs to happen?'),
        }}
        maxLength={200}
        lines={2}
        onSubmit={(title) => {
          // The field is emptied before the title is handed on, and false keeps the form open, so
          // the next name can be typed without waiting for the answer.
          write('');
          add(title);
          return false;
        }}
      />
    </>
  );
}

interface AddListFormProps {
  boardId: string;
  run: RunBoardOperation;
}

export function AddListForm({ boardId, run }: AddListFormProps) {
  useLanguage();
  const field = `new list ${boardId}`;
  const [, write] = useKeptWords(field);
  const busy = useBoardBusy();

  async function add(title: string): Promise<boolean> {
    const board = await run({ type: 'addList', title });
    // The title was sent trimmed, so leading blanks have to go before it can be matched against
    // the text typed since.
    if (board) write((typed) => withoutSent(typed.trimStart(), title));
    // Reads the store itself, since the name of this render is from before the wait. The form
    // closes only when a board came back and no words are left; a failed call keeps both form and
    // text.
    return board !== undefined && keptWords(field) === '';
  }

  return (
    <div className="board-lane board-new-list">
      <AddForm
        field={field}
        words={{
          open: translate('Add another list'),
          add: translate('Add list'),
          cancel: translate('Cancel new list'),
          label: translate('List name'),
          placeholder: translate('Name your list…'),
        }}
        maxLength={100}
        lines={1}
        isBusy={busy}
        onSubmit={add}
      />
    </div>
  );
}
