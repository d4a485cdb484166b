/*
 * Shows a button in the place of a new lane and turns it into a one-line form for the name of a
 * list. Submitting runs add, which waits for the board, takes the sent name out of the field and
 * closes the form if nothing is left. Name and open state live in the component, so closing the
 * form by hand keeps the text.
 */
import { useRef, useState } from 'react';
import { withoutSent } from '@/boards/parts/sentWords';
import { translate, useLanguage } from '@/i18n/translate';
import { useBusy } from '@/page/useBusy';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { isComposing } from '@/ui/forms/isComposing';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { PlusIcon, XIcon } from '@/ui/icons';
import { useBoardBusy } from './boardActions';

const LONGEST_NAME = 100;

export function AddListForm({ run }: { run: RunBoardOperation }) {
  useLanguage();
  const busy = useBoardBusy();
  const field = useRef<HTMLInputElement>(null);
  // Undefined before the first opening, false after a closing. The button takes the focus only in
  // the second case.
  const [isOpen, setOpen] = useState<boolean>();
  const [name, setName] = useState('');
  const isBlank = name.trim() === '';
  useBusy('new list', !isBlank);

  async function add() {
    if (isBlank) return;
    const board = await run({ type: 'addList', title: name.trim() });
    // Without a board, form and name stay as they are, ready to be sent again.
    if (!board) return;
    // The name in this closure is the one from before the wait, so the live input is asked for
    // what was typed since. If the form was closed meanwhile the ref is null, and the sent name
    // stands in. The name is compared untrimmed, as it stood in the field.
    const left = withoutSent(field.current?.value ?? name, name);
    setName(left);
    if (left === '') setOpen(false);
  }

  if (!isOpen) {
    return (
      <div className="board-lane board-new-list">
        <button
          type="button"
          className="board-add"
          // biome-ignore lint/a11y/noAutofocus: the keyboard goes on from where the form was closed
          autoFocus={isOpen === false}
          onClick={() => setOpen(true)}
        >
          <PlusIcon size={18} />
          {translate('Add another list')}
        </button>
      </div>
    );
  }
  return (
    <form
      className="board-lane board-new-list board-add-form"
      onSubmit={(event) => {
        event.preventDefault();
        void add();
      }}
      onKeyDown={(event) => {
        // The browser submits a one-line form on Enter. Stopping the key's default here keeps an
        // Enter that only confirms a composed word from sending half a name.
        if (event.key === 'Enter' && isComposing(event)) event.preventDefault();
        if (event.key === 'Escape') setOpen(false);
      }}
    >
      <TextInput
        ref={field}
        autoFocus
        maxLength={LONGEST_NAME}
        dir={writingDirection(name)}
        aria-label={translate('List name')}
        placeholder={translate('Name your list…')}
        value={name}
        onChange={({ target }) => setName(target.value)}
      />
      <div>
        <Button type="submit" disabled={busy || isBlank}>
          {translate('Add list')}
        </Button>
        <IconButton label={translate('Cancel new list')} size="lg" onClick={() => setOpen(false)}>
          <XIcon />
        </IconButton>
      </div>
    </form>
  );
}
