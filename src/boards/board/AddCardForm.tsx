/*
 * Offers a button that turns into a form for naming a new card in one list. The title is state of
 * the component, which stays mounted while the form is closed, so a half-written title is there
 * again on the next opening. The submit button and Enter both end in add, which sends the title
 * through run and takes the sent words out of the field once a board comes back. The form then
 * stays open for the next card.
 */
import { useId, useState } from 'react';
import { withoutSent } from '@/boards/parts/sentWords';
import { translate, useLanguage } from '@/i18n/translate';
import { useBusy } from '@/page/useBusy';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { isComposing } from '@/ui/forms/isComposing';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { PlusIcon, XIcon } from '@/ui/icons';
import { useBoardBusy } from './boardActions';

const LONGEST_TITLE = 200;

interface AddCardFormProps {
  listId: string;
  run: RunBoardOperation;
}

export function AddCardForm({ listId, run }: AddCardFormProps) {
  useLanguage();
  const formId = useId();
  const busy = useBoardBusy();
  // Undefined until the form is first opened, false once it was closed. Only false gives the
  // button the focus, so a board that has just loaded does not pull it here.
  const [isOpen, setOpen] = useState<boolean>();
  const [title, setTitle] = useState('');
  const isBlank = title.trim() === '';
  useBusy(`new card ${formId}`, !isBlank);

  async function add() {
    // Enter in the field calls this directly, past the disabled button, so blank titles are
    // stopped here as well.
    if (isBlank) return;
    const board = await run({ type: 'addCard', listId, title });
    // Works on the text as it is now, not as it was when sent, because typing may go on during the
    // wait. Without a board the title stays for another try.
    if (board) setTitle((typed) => withoutSent(typed, title));
  }

  if (!isOpen) {
    return (
      <button
        type="button"
        className="board-add"
        // biome-ignore lint/a11y/noAutofocus: the keyboard goes on from where the form was closed
        autoFocus={isOpen === false}
        onClick={() => setOpen(true)}
      >
        <PlusIcon size={18} />
        {translate('Add a card')}
      </button>
    );
  }
  return (
    <form
      className="board-add-form"
      onSubmit={(event) => {
        event.preventDefault();
        void add();
      }}
    >
      <TextArea
        autoFocus
        rows={2}
        maxLength={LONGEST_TITLE}
        dir={writingDirection(title)}
        aria-label={translate('Card title')}
        placeholder={translate('What needs to happen?')}
        value={title}
        onChange={({ target }) => setTitle(target.value)}
        onKeyDown={(event) => {
          // An Enter or Escape that belongs to an input method must neither send nor close.
          if (isComposing(event)) return;
          if (event.key === 'Escape') setOpen(false);
          if (event.key !== 'Enter' || event.shiftKey) return;
          event.preventDefault();
          void add();
        }}
      />
      <div>
        <Button type="submit" disabled={busy || isBlank}>
          {translate('Add card')}
        </Button>
        <IconButton label={translate('Cancel new card')} size="lg" onClick={() => setOpen(false)}>
          <XIcon />
        </IconButton>
      </div>
    </form>
  );
}
