/*
 * Lists the user's own folders as check rows for a single conversation and ends with a line that
 * makes a new folder already holding it. The check marks come straight from the folders query,
 * with no local copy: a toggle goes through toggleInFolder, the query is invalidated, and the new
 * answer redraws the rows. Only the busy flag of the creation line is state of this dialog.
 */
import { useState } from 'react';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { Awaited } from '@/ui/controls/Awaited';
import { EmptyState } from '@/ui/controls/EmptyState';
import { FolderPlusIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { CheckRow } from './CheckRow';
import { changeFolders, toggleInFolder } from './changeFolders';
import { createFolder } from './createFolder';
import { useChatFolders } from './folders';
import { NewFolderLine } from './NewFolderLine';

interface AddToFolderDialogProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
}

/** Files one conversation. */
export function AddToFolderDialog({ open, onClose, dialogId }: AddToFolderDialogProps) {
  useLanguage();
  const reading = useChatFolders();
  const folders = reading.data;
  const [isBusy, setBusy] = useState(false);
  // This is empty both while the folders are still unknown and when there are no custom ones, so
  // the markup also tests folders against undefined. Without that test the empty state would show
  // during loading.
  const own = folders?.filter(({ type }) => type === 'custom') ?? [];

  async function create(name: string): Promise<boolean> {
    setBusy(true);
    const isFiled = await changeFolders(text('Could not create folder'), (userId) =>
      createFolder(userId, name, dialogId),
    );
    setBusy(false);
    // The same boolean goes back to NewFolderLine, which clears its input on true and keeps the
    // typed name on false.
    if (isFiled) toast.success(translate('Added to “{0}”', [name]));
    return isFiled;
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      size="sm"
      title={translate('Add to folder')}
      initialFocus="panel"
    >
      {folders === undefined && <Awaited {...reading} />}
      {folders !== undefined && own.length === 0 && (
        <EmptyState
          icon={<FolderPlusIcon />}
          title={translate('No custom folders yet')}
          description={translate('Create one below to start organizing.')}
        />
      )}
      {own.map((folder) => (
        <CheckRow
          key={folder.id}
          checked={folder.dialogIds?.includes(dialogId) ?? false}
          onToggle={() => toggleInFolder(folder, dialogId)}
        >
          <bdi className="flex-1 truncate">{folder.name}</bdi>
        </CheckRow>
      ))}
      <NewFolderLine placeholder={translate('New folder')} isBusy={isBusy} onCreate={create} />
    </Modal>
  );
}
