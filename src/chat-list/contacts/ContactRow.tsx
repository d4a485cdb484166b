/*
 * Shows one saved contact as a list item, either as a row to press with buttons for message,
 * rename and remove, or with an editor in their place. The row keeps no state about this: the
 * parent says through isRenamed which form is drawn and through isBusy when it is locked, and
 * hears of each press by a callback. Only the text being typed lives here, in NameEditor, until it
 * is handed over by onSave.
 */
import { type FormEvent, useState } from 'react';
import type { Contact } from '@/contract/users';
import { translate, useLanguage } from '@/i18n/translate';
import { Avatar } from '@/ui/controls/Avatar';
import { IconButton } from '@/ui/controls/IconButton';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { ChatIcon, CheckIcon, EditIcon, TrashIcon, XIcon } from '@/ui/icons';
import { useBackInDialog } from '@/ui/overlays/useBackInDialog';
import { Handle, ResultRow } from '@/ui/search/ResultRow';
import './contacts.css';

interface NameEditorProps {
  contact: Contact;
  isBusy: boolean;
  onSave: (alias: string) => void;
  onCancel: () => void;
}

function NameEditor({ contact, isBusy, onSave, onCancel }: NameEditorProps) {
  // Read only when the editor is mounted. As ContactRow mounts it anew for each renaming, a
  // cancelled text is gone and the saved name is back.
  const [name, setName] = useState(contact.alias);
  // While the editor is there, going back cancels the renaming and not the dialog around it.
  useBackInDialog(true, onCancel);
  function save(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // A blank name is ignored and the editor stays open: '  ' saves nothing, ' Aunt Petra ' is
    // handed over as 'Aunt Petra'.
    if (name.trim() !== '') onSave(name.trim());
  }
  return (
    <form className="flex min-w-0 flex-1 basis-56 items-center gap-1" onSubmit={save}>
      <TextInput
        autoFocus
        className="min-w-0"
        dir={writingDirection(name)}
        value={name}
        maxLength={50}
        aria-label={translate('Name for @{0}', [contact.username])}
        onChange={(event) => setName(event.target.value)}
      />
      <button
        type="submit"
        aria-label={translate('Save')}
        title={translate('Save')}
        disabled={isBusy}
        className="icon-button icon-button-accent icon-button-md"
      >
        <CheckIcon />
      </button>
      <IconButton label={translate('Cancel')} onClick={onCancel}>
        <XIcon />
      </IconButton>
    </form>
  );
}

interface ContactRowProps {
  contact: Contact;
  isBusy: boolean;
  /** Whether its name is being edited. */
  isRenamed: boolean;
  /**
   * Called with true to open the editor and false to leave it; the new name itself goes through
   * onSave.
   */
  onRename: (isRenamed: boolean) => void;
  onMessage: () => void;
  onSave: (alias: string) => void;
  onRemove: () => void;
}

/**
 * The callbacks are gathered in `on`. Saving does not close the editor from here: it stays until
 * the parent takes isRenamed away, so a name that could not be saved is still in the field.
 */
export function ContactRow({ contact, isBusy, isRenamed, ...on }: ContactRowProps) {
  useLanguage();
  const { username, alias, avatarUrl, platformRole } = contact;
  // An empty alias falls back to the username. Both forms use this same picture.
  const picture = <Avatar src={avatarUrl} name={alias || username} size={40} isNamedBeside />;
  return (
    <li className="contact-row">
      {isRenamed ? (
        <>
          {picture}
          <NameEditor
            contact={contact}
            isBusy={isBusy}
            onSave={on.onSave}
            onCancel={() => on.onRename(false)}
          />
        </>
      ) : (
        <>
          <ResultRow
            picture={picture}
            name={alias || username}
            role={platformRole}
            disabled={isBusy}
            onPress={on.onMessage}
          >
            <span className="result-detail">
              <Handle name={username} />
            </span>
          </ResultRow>
          <span className="ms-auto flex">
            <IconButton
              label={translate('Message')}
              aria-description={alias || username}
              disabled={isBusy}
              onClick={on.onMessage}
            >
              <ChatIcon />
            </IconButton>
            <IconButton
              label={translate('Rename')}
              aria-description={alias || username}
              disabled={isBusy}
              onClick={() => on.onRename(true)}
            >
              <EditIcon />
            </IconButton>
            <IconButton
              label={translate('Remove')}
              aria-description={alias || username}
              variant="danger"
              disabled={isBusy}
              onClick={on.onRemove}
            >
              <TrashIcon />
            </IconButton>
          </span>
        </>
      )}
    </li>
  );
}
