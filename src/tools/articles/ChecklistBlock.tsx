/*
 * Edits the tasks of one checklist block. The tasks belong to the parent: a tick, a typed
 * character, a new or a deleted task each goes up through onChange as a new array, and the fields
 * change when that array comes back as a prop. The one thing kept here is the id of a task just
 * added, which carries the focus over to its field.
 */
import { useRef } from 'react';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { writingDirection } from '@/ui/forms/writingDirection';
import { XIcon } from '@/ui/icons';
import { type ArticleChecklistItem, newTask } from './articleBlocks';

export function ChecklistBlock({
  checklist,
  onChange,
}: {
  checklist: ArticleChecklistItem[];
  onChange: (checklist: ArticleChecklistItem[]) => void;
}) {
  // A ref and not state, because remembering which field is to get the focus must not cause a
  // render of its own.
  const added = useRef<string>(undefined);

  function update(id: string, fields: Partial<ArticleChecklistItem>) {
    onChange(checklist.map((task) => (task.id === id ? { ...task, ...fields } : task)));
  }
  function add() {
    const task = newTask();
    added.current = task.id;
    onChange([...checklist, task]);
  }

  return (
    <>
      <div className="article-block-head">
        <span>{translate('Checklist')}</span>
        <Button size="sm" variant="ghost" onClick={add}>
          {translate('+ Task')}
        </Button>
      </div>
      <ul className="article-tasks">
        {checklist.map(({ id, text, checked }) => (
          <li key={id}>
            <label>
              <input
                type="checkbox"
                checked={checked}
                aria-label={text || translate('Task status')}
                onChange={() => update(id, { checked: !checked })}
              />
            </label>
            <input
              ref={(field) => {
                // This callback is a new function at each render, so React calls it again for
                // fields that already stand. The id lets the new task's field through, and
                // clearing it keeps later renders from pulling the focus back.
                if (!field || added.current !== id) return;
                added.current = undefined;
                field.focus();
              }}
              value={text}
              dir={writingDirection(text)}
              data-done={checked || undefined}
              placeholder={translate('Task description (press enter for next)...')}
              aria-label={translate('Task description (press enter for next)...')}
              onChange={({ target }) => update(id, { text: target.value })}
              onKeyDown={(event) => {
                if (event.key !== 'Enter') return;
                event.preventDefault();
                // The task goes to the end of the list, also when Enter is pressed further up: in
                // the first of three tasks it adds a fourth and moves there.
                add();
              }}
            />
            {checklist.length > 1 && (
              <IconButton
                size="sm"
                label={translate('Delete task')}
                onClick={() => onChange(checklist.filter((task) => task.id !== id))}
              >
                <XIcon />
              </IconButton>
            )}
          </li>
        ))}
      </ul>
    </>
  );
}
