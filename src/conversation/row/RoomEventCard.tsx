/*
 * Draws a room event in a group as one of two cards: a quiet one for a room that is over, and a
 * live one with a button. Which one appears depends on the event in the message together with the
 * presence that the room store holds for the dialog, so a card can turn to "ended" before its own
 * event does. The button either brings back the room that the user is already in or leads to the
 * lobby.
 */
import { listedDialog } from '@/api/listedDialog';
import { openLobby } from '@/calls/callScreens';
import { useRoomStore } from '@/calls/rooms/roomStore';
import type { ChatMessage } from '@/contract/messages';
import { formatClockTime } from '@/i18n/dates';
import { translate } from '@/i18n/translate';
import type { CallEvent } from '@/messaging/dialogs/callEvent';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { Button } from '@/ui/controls/Button';
import { shownName } from '@/ui/format';
import { RoomIcon } from '@/ui/icons';
import { describeLength } from './describeLength';
import './roomEventCard.css';

/**
 * Opens the lobby even when the dialog is not in the list: the title is then "Room" and the type
 * 'group'.
 */
function join(dialogId: number): void {
  const dialog = listedDialog(dialogId);
  const title = dialog ? getDialogDisplayInfo(dialog).name : translate('Room');
  void openLobby(dialogId, title, dialog?.type ?? 'group');
}

interface RoomEventCardProps {
  message: ChatMessage;
  event: CallEvent;
  isOwn: boolean;
}

/** A room of this group: the way in while it is live, how long it lasted afterwards. */
export function RoomEventCard({ message, event, isOwn }: RoomEventCardProps) {
  const { dialogId, sender, createdAt } = message;
  const room = useRoomStore(({ presence }) => presence[dialogId]);
  // Reconnecting counts as being inside, so a short loss of connection does not turn "Open" into
  // "Join".
  const isInside = useRoomStore(
    ({ dialogId: own, status }) =>
      own === dialogId && (status === 'connected' || status === 'reconnecting'),
  );
  // Either source can end the room. A live event with active false counts as over, while a live
  // event without any presence entry still counts as live, because undefined is not false.
  const isLive = event.status === 'live' && room?.active !== false;
  if (!isLive) {
    return (
      // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms, and a region stands once on a page
      <div role="group" aria-label={translate('Room ended')} className="room-card">
        <span className="room-card-tile">
          <RoomIcon />
        </span>
        <p>
          <b>{translate('Room ended')}</b>
          {/* That it is over may be known before how long it lasted. */}
          {event.status === 'live'
            ? formatClockTime(createdAt)
            : translate('Lasted {0} · {1}', [
                describeLength(event.duration),
                formatClockTime(createdAt),
              ])}
        </p>
      </div>
    );
  }
  // The display name may come out empty, hence || and not ??, which would keep an empty string.
  const starter = shownName(sender.displayName) || sender.username || translate('Someone');
  return (
    <section aria-label={translate('Room is live')} className="room-card" data-live="">
      <span className="room-card-tile">
        <RoomIcon />
      </span>
      <p>
        <b>
          {isOwn ? translate('You started a room') : translate('{0} started a room', [starter])}
        </b>
        {translate('{0} in the room · everyone can join', [room?.participantCount ?? 1])}
      </p>
      {isInside ? (
        <Button onClick={() => useRoomStore.getState().patch({ minimized: false })}>
          {translate('Open')}
        </Button>
      ) : (
        <Button onClick={() => join(dialogId)}>{translate('Join')}</Button>
      )}
    </section>
  );
}
