/*
 * Shows the conversations to choose from as check rows for one folder. Each row's mark is read
 * from the folder prop, so after toggleInFolder the mark moves only when the parent passes in a
 * folder with new dialogIds.
 */
import type { ChatFolder } from '@/contract/dialogs';
import { translate } from '@/i18n/translate';
import { DialogAvatar } from '@/messaging/dialogs/DialogAvatar';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { useDialogsToChoose } from '@/messaging/dialogs/dialogHooks';
import { CheckRow } from './CheckRow';
import { toggleInFolder } from './changeFolders';

/** Every conversation, to be put into the folder or taken out of it. */
export function FolderChats({ folder }: { folder: ChatFolder }) {
  // A list that is not there yet is treated as an empty one, so both show the same text.
  const dialogs = useDialogsToChoose() ?? [];
  if (dialogs.length === 0) {
    return <p className="text-muted">{translate('No conversations to add.')}</p>;
  }
  // A Set keeps the lookup per row cheap in a long list. A folder without dialogIds gives an empty
  // Set, and no row is checked.
  const inFolder = new Set(folder.dialogIds);
  return (
    <div className="-mb-5 max-h-[55dvh] overflow-y-auto pb-5 *:[content-visibility:auto] *:[contain-intrinsic-block-size:56px]">
      {dialogs.map((dialog) => (
        <CheckRow
          key={dialog.dialogId}
          checked={inFolder.has(dialog.dialogId)}
          onToggle={() => toggleInFolder(folder, dialog.dialogId)}
        >
          <DialogAvatar dialog={dialog} size={36} />
          <bdi className="flex-1 truncate">{getDialogDisplayInfo(dialog).name}</bdi>
        </CheckRow>
      ))}
    </div>
  );
}
