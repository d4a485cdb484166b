/*
 * Draws a button for a live group room, with a few faces, the number of people and a word to join,
 * and opens the lobby when pressed. It reads two things from the room store: the presence kept
 * under this dialog's id, and whether this account's own room is the same one. It disappears when
 * the room is not active or the user is already in it.
 */
import { openLobby } from '@/calls/callScreens';
import { useRoomStore } from '@/calls/rooms/roomStore';
import type { DialogType } from '@/contract/dialogs';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import { Avatar } from '@/ui/controls/Avatar';
import { VideoIcon } from '@/ui/icons';

interface RoomLiveBannerProps {
  dialogId: number;
  title: string;
  dialogType: DialogType;
  className?: string;
}

/** Leads into the room of a group that is talking at this moment. */
export function RoomLiveBanner(props: RoomLiveBannerProps) {
  const { dialogId, title, dialogType, className } = props;
  useLanguage();
  const room = useRoomStore(({ presence }) => presence[dialogId]);
  // Any status but 'idle' counts, 'lobby' included, yet only for the same dialog: being connected
  // to the room of dialog 8 leaves the banner of dialog 7 in place.
  const isInside = useRoomStore((own) => own.status !== 'idle' && own.dialogId === dialogId);
  if (!room?.active || isInside) return null;
  // At most three avatars are drawn, while the words use the full count.
  const { participants, participantCount } = room;
  return (
    <button
      type="button"
      className={classNames('room-banner', className)}
      onClick={() => void openLobby(dialogId, title, dialogType)}
    >
      <span className="room-live-icon">
        <VideoIcon size={18} />
      </span>
      <span className="flex -space-x-1.5 rtl:space-x-reverse">
        {participants.slice(0, 3).map(({ identity, name, avatarUrl }) => (
          <Avatar key={identity} src={avatarUrl} name={name} size={22} />
        ))}
      </span>
      <span>
        {translate(plural(participantCount, 'Room live · {0} person', 'Room live · {0} people'), [
          participantCount,
        ])}
      </span>
      <span className="room-join">{translate('Join')}</span>
    </button>
  );
}
