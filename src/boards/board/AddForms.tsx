import { useId, useRef, useState } from 'react';
import { withoutSent } from '@/boards/parts/sentWords';
import { translate, useLanguage } from '@/i18n/translate';
import { useBusy } from '@/page/useBusy';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { TextArea } from '@/ui/forms/TextArea';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { PlusIcon, XIcon } from '@/ui/icons';
import { useBoardBusy } from './boardActions';

interface AddFormProps {
  /** In the language of the app. */
  words: Record<'open' | 'add' | 'cancel' | 'label' | 'placeholder', string>;
  maxLength: number;
  lines: 1 | 2;
  /** Stays open for the next one. */
  isForMany?: boolean;
  /** Gives nothing when it was not saved. */
  add: (name: string) => Promise<unknown>;
}

/** A button that becomes a field for the name of something new. */
function AddForm({ words, maxLength, lines, isForMany = false, add }: AddFormProps) {
  const formId = useId();
  const busy = useBoardBusy();
  const typed = useRef('');
  const [isOpen, setOpen] = useState<boolean>();
  const [name, setName] = useState('');
  const isBlank = name.trim() === '';
  useBusy(`board form ${formId}`, !isBlank);

  function write(next: string) {
    typed.current = next;
    setName(next);
  }

  async function submit() {
    if (isBlank || !(await add(name))) return;
    const left = withoutSent(typed.current, name);
    write(left);
    if (left === '' && !isForMany) setOpen(false);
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
        {words.open}
      </button>
    );
  }
  const field = {
    autoFocus: true,
    maxLength,
    dir: writingDirection(name),
    'aria-label': words.label,
    placeholder: words.placeholder,
    value: name,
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
        if (key === 'Escape') {
          setOpen(false);
        } else if (key === 'Enter' && !shiftKey && target instanceof HTMLTextAreaElement) {
          event.preventDefault();
          void submit();
        }
      }}
    >
      {lines === 1 ? <TextInput {...field} /> : <TextArea {...field} rows={lines} />}
      <div>
        <Button type="submit" disabled={busy || isBlank}>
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
  run: RunBoardOperation;
}

export function AddCardForm({ listId, run }: AddCardFormProps) {
  useLanguage();
  return (
    <AddForm
      words={{
        open: translate('Add a card'),
        add: translate('Add card'),
        cancel: translate('Cancel new card'),
        label: translate('Card title'),
        placeholder: translate('What needs to happen?'),
      }}
      maxLength={200}
      lines={2}
      isForMany
      add={(title) => run({ type: 'addCard', listId, title })}
    />
  );
}

export function AddListForm({ run }: { run: RunBoardOperation }) {
  useLanguage();
  return (
    <div className="board-lane board-new-list">
      <AddForm
        words={{
          open: translate('Add another list'),
          add: translate('Add list'),
          cancel: translate('Cancel new list'),
          label: translate('List name'),
          placeholder: translate('Name your list…'),
        }}
        maxLength={100}
        lines={1}
        add={(name) => run({ type: 'addList', title: name.trim() })}
      />
    </div>
  );
}
