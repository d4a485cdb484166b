/*
 * Tells why a room is over, or that one has left it when error is null, and leads back to the
 * lobby or the chat. It takes the title and the conversation from the store, so these have to be
 * kept until this screen closes.
 */
import { closeRoomScreen } from '@/calls/rooms/engine/leaveRoom';
import { openLobby } from '@/calls/rooms/engine/lobby';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';

/** After a room, or after an attempt to join one: why it is over, and the way back. */
export function RoomEndedScreen() {
  const { error, title, dialogId, dialogType } = useRoomStore();
  return (
    <div className="room-ended">
      <h1>
        <span role="status">{translate(error ?? 'You left the room')}</span>
      </h1>
      <p>
        <bdi>{title}</bdi>
      </p>
      <div>
        <Button
          size="lg"
          variant="secondary"
          onClick={() => {
            // Rejoining goes through the lobby, not straight into the room. Without a conversation
            // the press does nothing.
            if (dialogId !== null) void openLobby(dialogId, title, dialogType);
          }}
        >
          {translate('Rejoin')}
        </Button>
        <Button size="lg" onClick={closeRoomScreen}>
          {translate('Back to chat')}
        </Button>
      </div>
    </div>
  );
}
