/*
 * Shows either a tile with the assistant's icon for Saved Messages or an `Avatar` with the name
 * and picture from `getDialogDisplayInfo`; the presence props reach only the latter.
 */
import '@/ui/controls/aiTile.css';
import type { DialogSummary } from '@/contract/dialogs';
import { Avatar, type AvatarProps } from '@/ui/controls/Avatar';
import { AiIcon } from '@/ui/icons';
import { getDialogDisplayInfo } from './dialogDisplay';

interface DialogAvatarProps extends Pick<AvatarProps, 'showPresence' | 'online'> {
  dialog: DialogSummary;
  /**
   * Width and height in pixels; the icon takes 48 percent, so 40 gives 19.
   */
  size: number;
}

/** The picture of a conversation, beside its name; Saved Messages bear the sign of the assistant. */
export function DialogAvatar({ dialog, size, ...rest }: DialogAvatarProps) {
  if (dialog.savedMessages) {
    return (
      <span className="ai-tile" style={{ width: size, height: size }}>
        <AiIcon size={Math.round(size * 0.48)} />
      </span>
    );
  }
  const { name, avatarUrl } = getDialogDisplayInfo(dialog);
  return <Avatar src={avatarUrl} name={name} size={size} isNamedBeside {...rest} />;
}
