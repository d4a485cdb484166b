import { useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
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
  /** Names that somebody has finished and that are not saved yet: the first lines of the field. */
  const finished = useRef<string[]>([]);
  const isAdding = useRef(false);
  const lineEnd = lines === 1 ? '' : '\n';
  const [isOpen, setOpen] = useState<boolean>();
  const [name, setName] = useState('');
  const isBlank = name.trim() === '';
  useBusy(`board form ${formId}`, !isBlank);

  function write(next: string) {
    typed.current = next;
    setName(next);
  }

  /** Takes what was typed since the last name. False when somebody changes what is on its way. */
  function finishName(): boolean {
    const textOf = (names: readonly string[]) => names.map((each) => each + lineEnd).join('');
    const text = typed.current + lineEnd;
    const known = textOf(finished.current);
    // Where no line ends a name, what follows one that was not saved makes it longer.
    const isKept = lines > 1 || isAdding.current ? text.startsWith(known) : text === known;
    if (!isKept) {
      if (isAdding.current) return false;
      finished.current = [];
    }
    const next = text.slice(textOf(finished.current).length).trim();
    if (next !== '') finished.current.push(next);
    write(textOf(finished.current));
    return true;
  }

  async function submit() {
    // Who writes a list is faster than a slow line: the next names wait for the one before.
    if (!finishName() || isAdding.current) return;
    isAdding.current = true;
    for (let next = finished.current[0]; next !== undefined; next = finished.current[0]) {
      if (!(await add(next))) break;
      finished.current.shift();
      // At once: the next key would otherwise bring back what stood there.
      const left = withoutSent(typed.current, next);
      flushSync(() => write(left));
    }
    isAdding.current = false;
    if (finished.current.length > 0) write(typed.current.trimEnd());
    else if (typed.current === '' && !isForMany) setOpen(false);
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
