import { describeApiError } from '@/api/errors';
import type { ChatFolder } from '@/contract/dialogs';
import { translate } from '@/i18n/translate';
import { addDialogToFolder, removeDialogFromFolder } from '@/messaging/api/folders';
import { DialogAvatar } from '@/messaging/dialogs/DialogAvatar';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { useDialogs } from '@/messaging/dialogs/dialogHooks';
import { toast } from '@/ui/overlays/toast';
import { CheckRow } from './CheckRow';

interface FolderChatsProps {
  folder: ChatFolder;
  onChanged: () => Promise<void>;
}

/** Every conversation, to be put into the folder or taken out of it. */
export function FolderChats({ folder: { id, dialogIds = [] }, onChanged }: FolderChatsProps) {
  const { data: dialogs = [] } = useDialogs();
  if (dialogs.length === 0) {
    return <p className="text-muted">{translate('No conversations to add.')}</p>;
  }
  const inFolder = new Set(dialogIds);

  async function toggle(dialogId: number) {
    if (typeof id !== 'number') return;
    try {
      await (inFolder.has(dialogId) ? removeDialogFromFolder : addDialogToFolder)(id, dialogId);
      await onChanged();
    } catch (error) {
      toast.error('Could not update folder', describeApiError(error));
    }
  }
  return (
    <div className="max-h-[55dvh] overflow-y-auto *:[content-visibility:auto] *:[contain-intrinsic-block-size:56px]">
      {dialogs.map((dialog) => (
        <CheckRow
          key={dialog.dialogId}
          checked={inFolder.has(dialog.dialogId)}
          onToggle={() => toggle(dialog.dialogId)}
        >
          <DialogAvatar dialog={dialog} size={36} />
          <bdi className="flex-1 truncate">{getDialogDisplayInfo(dialog).name}</bdi>
        </CheckRow>
      ))}
    </div>
  );
}
