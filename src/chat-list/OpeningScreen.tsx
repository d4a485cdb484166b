import { useQueryClient } from '@tanstack/react-query';
import { queryKeys } from '@/api/queryKeys';
import { translate } from '@/i18n/translate';
import { DialogAvatar } from '@/messaging/dialogs/DialogAvatar';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { BackIcon } from '@/ui/icons';

interface OpeningScreenProps {
  dialogId: number;
  leave: () => void;
}

/** Looks like the conversation that was pressed, without its messages: a slow phone needs half a second to draw the rest. */
export function OpeningScreen({ dialogId, leave }: OpeningScreenProps) {
  const dialogs = useQueryClient().getQueryData(queryKeys.dialogs);
  const dialog = dialogs?.find((each) => each.dialogId === dialogId);
  const hasSecondRow =
    dialog?.type === 'group' || (dialog?.participant != null && !dialog.savedMessages);
  return (
    <div className="opening-screen">
      <header className="screen-bar" data-second-row={hasSecondRow || undefined}>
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
      <Spinner size={18} />
      {dialog && dialog.type !== 'channel' && <div aria-hidden="true" className="opening-field" />}
    </div>
  );
}
