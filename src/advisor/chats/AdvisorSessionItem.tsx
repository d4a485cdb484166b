/*
 * Shows one chat as a row that is in one of three states: plain, being renamed, or asking whether
 * to delete. Which one it is depends on two local states, and the question about deleting goes
 * before the other two. The row changes no chat itself: it hands the choice to its callbacks, and
 * the new title comes back through `session`.
 */
import { type KeyboardEvent, useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { TextInput } from '@/ui/forms/TextInput';
import { EditIcon, TrashIcon } from '@/ui/icons';
import { type AdvisorSession, shownTitle } from './advisorChat';

interface AdvisorSessionItemProps {
  session: AdvisorSession;
  isActive: boolean;
  onSelect: () => void;
  onRename: (title: string) => void;
  onDelete: () => void;
}

export function AdvisorSessionItem(props: AdvisorSessionItemProps) {
  const { session, isActive, onSelect, onRename, onDelete } = props;
  useLanguage();
  // Null means that nobody is renaming. An emptied field is `''` and keeps the input open.
  const [draft, setDraft] = useState<string | null>(null);
  const [isAsking, setAsking] = useState(false);
  const title = shownTitle(session);

  // Runs on Enter and when the field loses focus. A blank title is ignored and the field stays; an
  // unchanged one closes it without a call, so a translated default title is not stored as if
  // somebody had chosen it.
  function rename() {
    const next = draft?.trim();
    if (!next) return;
    setDraft(null);
    if (next !== title) onRename(next);
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    event.preventDefault();
    // It would close the list, too.
    event.stopPropagation();
    if (event.key === 'Enter') rename();
    else setDraft(null);
  }

  // "No" takes the focus, so a hasty Enter deletes nothing.
  if (isAsking) {
    return (
      <li className="chat-item chat-item-asks">
        <span>{translate('Delete?')}</span>
        <Button size="sm" variant="danger" onClick={onDelete}>
          {translate('Yes')}
        </Button>
        <Button size="sm" variant="secondary" autoFocus onClick={() => setAsking(false)}>
          {translate('No')}
        </Button>
      </li>
    );
  }
  return (
    <li className="chat-item" aria-current={isActive || undefined}>
      {draft === null ? (
        <>
          <button type="button" onClick={onSelect}>
            <span dir="auto">{title}</span>
          </button>
          <IconButton label={translate('Rename')} onClick={() => setDraft(title)}>
            <EditIcon size={18} />
          </IconButton>
          <IconButton label={translate('Delete chat')} onClick={() => setAsking(true)}>
            <TrashIcon size={18} />
          </IconButton>
        </>
      ) : (
        <TextInput
          autoFocus
          dir="auto"
          aria-label={translate('Rename')}
          value={draft}
          onChange={({ target }) => setDraft(target.value)}
          onKeyDown={onKeyDown}
          onBlur={rename}
        />
      )}
    </li>
  );
}
