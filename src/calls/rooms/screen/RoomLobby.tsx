/*
 * Lets somebody check their picture, microphone and devices before joining, and shows who is there
 * and whether the server records. The components read the shared room store and leave changes to
 * the engine: a press calls setLobbyCam or setLobbyMic, and the stream to show is read from
 * lobbyPreview. The presence of the conversation decides what is said about others and whether the
 * button starts a room or joins one.
 */
import { useEffect, useRef } from 'react';
import { joinRoom } from '@/calls/rooms/engine/joinRoom';
import { cancelLobby, setLobbyCam, setLobbyMic } from '@/calls/rooms/engine/lobby';
import { followDevices } from '@/calls/rooms/engine/preview';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { CallControlButton } from '@/calls/screen/CallControlButton';
import { translate } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { Avatar } from '@/ui/controls/Avatar';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { BackIcon, MicIcon, MicOffIcon, PeopleIcon, VideoIcon, VideoOffIcon } from '@/ui/icons';
import { EncryptionSummary } from './EncryptionSummary';
import { RoomDevices } from './RoomDevices';

/**
 * The video element stays mounted while it is hidden, so the ref is already set when a stream
 * arrives.
 */
function Preview() {
  const { camOn, micOn, mirror, lobbyPreview } = useRoomStore();
  const user = useAuthStore((state) => state.user);
  const video = useRef<HTMLVideoElement>(null);
  // A camera that is on but has no stream yet still counts as no picture, so the avatar stays,
  // with the words that the camera is starting.
  const showsPicture = camOn && lobbyPreview !== null;
  // React has no prop for srcObject, so it is set by hand whenever the stream changes. A null
  // stream clears the last picture.
  useEffect(() => {
    const element = video.current;
    if (element === null) return;
    element.srcObject = lobbyPreview;
    // play rejects when the browser refuses it or a newer stream interrupts it. Without the catch,
    // that would surface as an unhandled rejection.
    if (lobbyPreview) element.play().catch(() => undefined);
  }, [lobbyPreview]);
  return (
    <div className="room-preview">
      <video
        ref={video}
        muted
        playsInline
        hidden={!showsPicture}
        data-mirror={mirror || undefined}
      />
      {!showsPicture && (
        <div className="room-preview-face">
          <Avatar src={user?.avatarUrl} name={user?.displayName || user?.username} size={96} />
          <span>{camOn ? translate('Starting camera…') : translate('Camera is off')}</span>
        </div>
      )}
      <div className="room-preview-row">
        <CallControlButton
          icon={micOn ? MicIcon : MicOffIcon}
          label={micOn ? translate('Turn off microphone') : translate('Turn on microphone')}
          look={micOn ? 'plain' : 'danger'}
          pressed={micOn}
          onPress={() => void setLobbyMic(!micOn)}
        />
        <CallControlButton
          icon={camOn ? VideoIcon : VideoOffIcon}
          label={camOn ? translate('Turn off camera') : translate('Turn on camera')}
          look={camOn ? 'plain' : 'danger'}
          pressed={camOn}
          onPress={() => void setLobbyCam(!camOn)}
        />
      </div>
    </div>
  );
}

function WhoIsThere() {
  // Without a conversation, 0 serves as the key. If nothing is stored under it, room is undefined
  // and the message for an empty room appears.
  const room = useRoomStore(({ presence, dialogId }) => presence[dialogId ?? 0]);
  if (!room?.active || room.participantCount < 1) {
    return (
      <p className="room-there">
        <PeopleIcon size={20} />
        {translate('No one else is here yet')}
      </p>
    );
  }
  // The text goes by the count and the faces by the list, of which at most four are drawn: seven
  // people give four avatars and "7 people are here". With a count of 1 and no name in the list,
  // it says "Someone is here".
  const { participants, participantCount } = room;
  return (
    <p className="room-there">
      <span className="flex -space-x-1.5 rtl:space-x-reverse">
        {participants.slice(0, 4).map(({ identity, name, avatarUrl }) => (
          <Avatar key={identity} src={avatarUrl} name={name} size={28} />
        ))}
      </span>
      {participantCount === 1
        ? translate('{0} is here', [participants[0]?.name || translate('Someone')])
        : translate('{0} people are here', [participantCount])}
    </p>
  );
}

/** Before one joins: how one looks and sounds, who is there, and who can hear. */
export function RoomLobby() {
  const { title, status, e2ee, recording } = useRoomStore();
  // Undefined, for a conversation without an entry, counts as not active, and the button then
  // offers to start the room.
  const isActive = useRoomStore(({ presence, dialogId }) => presence[dialogId ?? 0]?.active);
  // Bars the join button and shows the warning below it, so nobody enters from here with a browser
  // that cannot encrypt.
  const isUnsupported = e2ee === 'unsupported';
  // followDevices is itself the effect. The empty list runs it once when the lobby appears, and a
  // function it returns would be called when the lobby goes away.
  useEffect(followDevices, []);
  return (
    <div className="room-lobby">
      <header className="room-lobby-top">
        <IconButton size="lg" label={translate('Back to chat')} onClick={cancelLobby}>
          <BackIcon />
        </IconButton>
        <h1 dir="auto">{title || translate('Room')}</h1>
      </header>
      <div className="room-lobby-body">
        <div className="room-lobby-self">
          <Preview />
          <div className="room-lobby-devices">
            <RoomDevices isLobby />
          </div>
        </div>
        <div className="room-lobby-join">
          <h2>{translate('Ready to join?')}</h2>
          <WhoIsThere />
          <Button
            size="lg"
            fullWidth
            loading={status === 'connecting'}
            disabled={isUnsupported}
            onClick={() => void joinRoom()}
          >
            {isActive ? translate('Join now') : translate('Start room')}
          </Button>
          {isUnsupported && (
            <p role="alert" className="room-warning">
              {translate(
                'This browser cannot encrypt room media end-to-end. Please use a current Chrome, Edge, Safari or Firefox.',
              )}
            </p>
          )}
          <EncryptionSummary isRecording={recording} title={translate('End-to-end encrypted room')}>
            {translate(
              'Video and audio are encrypted on your device with a key shared only between people in the room over your existing encrypted sessions. Osmire relays the media but cannot watch or listen.',
            )}
          </EncryptionSummary>
        </div>
      </div>
    </div>
  );
}
