/*
 * Draws one task of a list: a disabled checkbox that mirrors the text in documents, or a toggle
 * button in messages, whose tick lives in the component's own state.
 */
import { type ReactNode, useState } from 'react';
import { translate } from '@/i18n/translate';
import { CheckIcon } from '@/ui/icons';
import { useReaderSettings } from './readerSettings';

/** In messages a reader can tick tasks off for themselves; nobody else sees it, and nothing is kept. */
export function TaskListItem({ isChecked, children }: { isChecked: boolean; children: ReactNode }) {
  const { isDocument } = useReaderSettings();
  // `isChecked` only seeds this state; if the text changes its mark while the item stays mounted,
  // the reader's own tick stays.
  const [isDone, setDone] = useState(isChecked);
  const label = translate('Task status');
  if (isDocument) {
    return (
      <li className="markdown-task">
        <input type="checkbox" disabled checked={isChecked} aria-label={label} />
        <div>{children}</div>
      </li>
    );
  }
  return (
    <li className="markdown-task" data-done={isDone || undefined}>
      <button
        type="button"
        className="markdown-task-toggle"
        aria-pressed={isDone}
        aria-label={label}
        onClick={(event) => {
          // Keeps the press from also reaching click handlers around the list.
          event.stopPropagation();
          setDone(!isDone);
        }}
      >
        {isDone && <CheckIcon size={13} strokeWidth={3} />}
      </button>
      <div>{children}</div>
    </li>
  );
}
