/*
 * Draws a placeholder for a conversation that has been pressed: a back button, its name and
 * avatar, and rows that take up the height of what will come. OpeningScreen looks the dialog up by
 * id with listedDialog and hands it to RowsToCome, which reads the detail and the security level
 * from the query cache and requests neither itself. What going back means is left to the caller,
 * through leave.
 */
import '@/conversation/screen/extras.css';
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { listedDialog } from '@/api/listedDialog';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSummary } from '@/contract/dialogs';
import { RoomLiveBanner } from '@/conversation/header/RoomLiveBanner';
import { translate } from '@/i18n/translate';
import { dialogQuery } from '@/messaging/api/queries';
import { DialogAvatar } from '@/messaging/dialogs/DialogAvatar';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { BackIcon, ChevronDownIcon, FolderIcon, PeopleIcon } from '@/ui/icons';

/** What will stand under the name, as far as it is known: not to be seen yet, but as high as it will be. */
function RowsToCome({ dialog }: { dialog: DialogSummary }) {
  const { dialogId, type, participant } = dialog;
  // The row that is pressed asks for them.
  const { data: detail } = useQuery({ ...dialogQuery(dialogId), enabled: false });
  // A plain read of the cache, which does not redraw the rows when a level arrives later. While it
  // is undefined no space is kept for the protection mark, and neither is it for 'ratchet'.
  const level = useQueryClient().getQueryData(queryKeys.dialogSecurity(dialogId))?.level;
  // A group without a participant gets the second pill and the banner, but not the first pill; a
  // channel without one gets neither pill.
  const isGroup = type === 'group';
  return (
    <div aria-hidden="true" inert className="conversation-extras opening-rows">
      {participant && (
        <span className="pill">
          <FolderIcon size={16} />
          {translate('All messages')}
          <ChevronDownIcon size={14} />
        </span>
      )}
      {(participant || isGroup) && (
        <span className="pill">
          <PeopleIcon size={16} />
          {translate('Together')}
          <ChevronDownIcon size={14} />
        </span>
      )}
      {participant && level !== undefined && level !== 'ratchet' && (
        <span className="opening-protection" />
      )}
      {isGroup && <RoomLiveBanner dialogId={dialogId} title="" dialogType="group" />}
      {detail?.pinnedMessageId && <span className="pinned-bar" />}
    </div>
  );
}

interface OpeningScreenProps {
  dialogId: number;
  leave: () => void;
}

/** Looks like the conversation that was pressed, without its messages: a slow phone needs half a second to draw the rest. */
export function OpeningScreen({ dialogId, leave }: OpeningScreenProps) {
  // A dialog that is not found leaves the back button and the spinner alone. Saved messages lack
  // the name and the rows, but keep the space for the field, which channels do not get.
  const dialog = listedDialog(dialogId);
  return (
    <div className="opening-screen">
      <div className="opening-bars">
        <header className="screen-bar">
          <IconButton label={translate('Back')} onClick={leave}>
            <BackIcon />
          </IconButton>
          {dialog && !dialog.savedMessages && (
            <div className="opening-name">
              <DialogAvatar dialog={dialog} size={42} />
              <bdi>{getDialogDisplayInfo(dialog).name}</bdi>
            </div>
          )}
        </header>
        {dialog && !dialog.savedMessages && <RowsToCome dialog={dialog} />}
      </div>
      <Spinner size={18} />
      {dialog && dialog.type !== 'channel' && <div aria-hidden="true" className="opening-field" />}
    </div>
  );
}
