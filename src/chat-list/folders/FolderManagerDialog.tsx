/*
 * Manages folders in one dialog with two views: the list of smart and custom folders, and the
 * chats of one chosen folder. The chosen state decides which view is drawn. Changes made in the
 * list pass through run, which sets the busy flag around changeFolders; the folders query is then
 * invalidated, and the switches and rows redraw from its answer. The chat view does not use run,
 * since its rows call toggleInFolder directly.
 */
import { useState } from 'react';
import type { ChatFolder } from '@/contract/dialogs';
import { text } from '@/i18n/text';
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';
import { deleteFolder, renameFolder } from '@/messaging/api/folders';
import { Awaited } from '@/ui/controls/Awaited';
import { IconButton } from '@/ui/controls/IconButton';
import { Switch } from '@/ui/forms/Switch';
import { TextInput } from '@/ui/forms/TextInput';
import { BackIcon, CheckIcon, EditIcon, TrashIcon, XIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { useBackInDialog } from '@/ui/overlays/useBackInDialog';
import { changeFolders } from './changeFolders';
import { createFolder, switchOnFolder } from './createFolder';
import { FolderChats } from './FolderChats';
import { smartFolderDefinitions, useChatFolders } from './folders';
import { MIN_FOLDER_NAME, NewFolderLine } from './NewFolderLine';

interface FolderManagerDialogProps {
  open: boolean;
  onClose: () => void;
}

interface FolderRowProps {
  folder: ChatFolder;
  onOpen: () => void;
  onDelete: () => void;
  /** Gives whether the folder has the new name. */
  onRename: (name: string) => Promise<boolean>;
}

function FolderRow({ folder, onOpen, onDelete, onRename }: FolderRowProps) {
  // Null means the row is not being edited. An empty string is a name being typed, so the checks
  // compare with null and do not test for truthiness; otherwise clearing the input would close the
  // editor.
  const [newName, setNewName] = useState<string | null>(null);
  // This hook has to stay above the early return below, because React needs the same hooks in the
  // same order on each render. Its callback leaves the editor just as Cancel does, dropping the
  // typed name.
  useBackInDialog(newName !== null, () => setNewName(null));
  if (newName !== null) {
    return (
      <form
        className="flex items-center gap-1 py-1"
        onSubmit={async (event) => {
          event.preventDefault();
          const name = newName.trim();
          // The length is tested on the trimmed name, so " a " counts as 1 and nothing is sent.
          // The editor closes only when onRename gives true; after a failure it stays open with
          // the typed name, ready for another try.
          if (name.length >= MIN_FOLDER_NAME && (await onRename(name))) setNewName(null);
        }}
      >
        <TextInput
          className="min-w-0 flex-1"
          dir="auto"
          aria-label={translate('Folder name')}
          autoFocus
          value={newName}
          onChange={({ target }) => setNewName(target.value)}
        />
        <button type="submit" className="sr-only" tabIndex={-1} aria-hidden="true" />
        <IconButton
          label={translate('Save')}
          onClick={({ currentTarget }) => currentTarget.form?.requestSubmit()}
        >
          <CheckIcon />
        </IconButton>
        <IconButton label={translate('Cancel')} onClick={() => setNewName(null)}>
          <XIcon />
        </IconButton>
      </form>
    );
  }
  return (
    <div className="-ms-2.5 flex items-center">
      <button type="button" className="list-row min-w-0 flex-1" onClick={onOpen}>
        <bdi className="flex-1 truncate font-medium">{folder.name}</bdi>
        <span className="shrink-0 text-muted text-sm">
          {formatNumber(folder.dialogIds?.length ?? 0)}{' '}
          {translate(plural(folder.dialogIds?.length, 'chat', 'chats'))}
        </span>
      </button>
      <IconButton label={translate('Rename')} onClick={() => setNewName(folder.name)}>
        <EditIcon />
      </IconButton>
      <IconButton label={translate('Delete')} variant="danger" onClick={onDelete}>
        <TrashIcon />
      </IconButton>
    </div>
  );
}

/** Smart folders to switch on and off, and one's own. */
export function FolderManagerDialog({ open, onClose }: FolderManagerDialogProps) {
  useLanguage();
  const reading = useChatFolders();
  const { data: folders = [] } = reading;
  const [isBusy, setBusy] = useState(false);
  const [chosen, setChosen] = useState<ChatFolder | null>(null);

  // Gives the result of changeFolders, so callers can act on success alone. The busy flag is
  // cleared only after changeFolders has finished, which on success includes waiting for the
  // folders to be refreshed; the switches therefore stay disabled until the new state has been
  // asked for.
  async function run(
    change: (userId: number) => Promise<unknown>,
    failure: string,
  ): Promise<boolean> {
    setBusy(true);
    const isDone = await changeFolders(failure, change);
    setBusy(false);
    return isDone;
  }
  // Wraps a call that needs a numeric folder id into the function without arguments that run
  // expects. An id such as 'all' is not a number, so the call is skipped and the promise resolves
  // without a request. The inner run parameter hides the outer run function: here it is the API
  // call, such as deleteFolder.
  const change = (id: ChatFolder['id'], run: (id: number) => Promise<unknown>) => async () => {
    if (typeof id === 'number') await run(id);
  };

  if (chosen !== null) {
    // The chosen folder is a snapshot from the moment of the click, so the current one is looked
    // up by id to let the check marks follow each refresh. The snapshot serves when the id is no
    // longer in the list, or while the list has no data.
    const folder = folders.find(({ id }) => id === chosen.id) ?? chosen;
    return (
      <Modal
        key="chats"
        open={open}
        onClose={onClose}
        size="sm"
        title={
          <span className="flex items-center gap-1">
            <IconButton label={translate('Back')} size="sm" onClick={() => setChosen(null)}>
              <BackIcon />
            </IconButton>
            <bdi className="truncate">{folder.name}</bdi>
          </span>
        }
        description={translate('Choose which chats appear in this folder.')}
        initialFocus="panel"
      >
        <FolderChats folder={folder} />
      </Modal>
    );
  }
  return (
    <Modal
      key="folders"
      open={open}
      onClose={onClose}
      size="sm"
      title={translate('Chat folders')}
      description={translate('Keep conversations organized with smart and custom folders.')}
      initialFocus="panel"
    >
      {reading.data === undefined && <Awaited {...reading} />}
      <h3 className="section-title px-0 pt-0">{translate('Smart folders')}</h3>
      <div className="grid gap-2.5">
        {smartFolderDefinitions.map(({ key, name, description }) => {
          // A smart folder counts as switched on when it exists in the list. Switching it on
          // creates it and switching it off deletes it by its id; the 'all' given when there is
          // none only satisfies the type, since change does nothing with it.
          const folder = folders.find(({ type, smartKey }) => type === 'smart' && smartKey === key);
          return (
            <Switch
              key={key}
              label={translate(name)}
              description={translate(description)}
              checked={folder !== undefined}
              disabled={isBusy}
              onChange={(on) =>
                run(
                  on
                    ? (userId) => switchOnFolder(userId, key)
                    : change(folder?.id ?? 'all', deleteFolder),
                  text('Could not update folder'),
                )
              }
            />
          );
        })}
      </div>
      <h3 className="section-title px-0">{translate('Your folders')}</h3>
      <ul>
        {folders
          .filter(({ type }) => type === 'custom')
          .map((folder) => (
            <li key={folder.id}>
              <FolderRow
                folder={folder}
                onOpen={() => setChosen(folder)}
                onDelete={() =>
                  run(change(folder.id, deleteFolder), text('Could not delete folder'))
                }
                onRename={(name) =>
                  run(
                    change(folder.id, (id) => renameFolder(id, name)),
                    text('Could not rename'),
                  )
                }
              />
            </li>
          ))}
      </ul>
      <NewFolderLine
        placeholder={translate('New folder name')}
        isBusy={isBusy}
        onCreate={async (name) => {
          // The result is needed twice: for the message, and by NewFolderLine, which empties its
          // input only when it gets true.
          const isMade = await run(
            (userId) => createFolder(userId, name),
            text('Could not create folder'),
          );
          if (isMade) toast.success('Folder created');
          return isMade;
        }}
      />
    </Modal>
  );
}
