/*
 * Shows the name of the room, how many are in it and how many may be, a link to copy, and the
 * state of its encryption. The values come from the store and nothing is written back; copying the
 * link is the only action.
 */
import { useRoomStore } from '@/calls/rooms/roomStore';
import { EncryptionSummary } from '@/calls/rooms/screen/EncryptionSummary';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { CopyIcon } from '@/ui/icons';
import { copyText } from '@/ui/overlays/copyText';

/**
 * Looked up by `e2ee`, so each encryption state needs its heading here.
 */
const headings = {
  ready: text('End-to-end encrypted'),
  rotating: text('Renewing encryption key…'),
  pending: text('Waiting for the room key…'),
  unsupported: text('Encryption unsupported'),
};

/** How others come here, and how safe it is. */
export function RoomInfoPanel() {
  useLanguage();
  const title = useRoomStore((room) => room.title);
  const dialogId = useRoomStore((room) => room.dialogId);
  const count = useRoomStore(({ participants }) => participants.length);
  const maxParticipants = useRoomStore((room) => room.maxParticipants);
  // Counts from 0, while the text counts from 1: index 0 is shown as key generation 1.
  const keyIndex = useRoomStore((room) => room.keyIndex);
  const e2ee = useRoomStore((room) => room.e2ee);
  const isRecording = useRoomStore(({ recording }) => recording);
  // For dialog 7 this ends in `/chat/7?room=1`. It starts with the origin of the current page, so
  // the link leads to the same host that the app was opened from.
  const link = `${location.origin}/chat/${dialogId}?room=1`;
  return (
    <>
      <div>
        <b className="text-lg">
          <bdi>{title || translate('Room')}</bdi>
        </b>
        <p className="text-muted">
          {translate('{0} in the room · up to {1}', [count, maxParticipants])}
        </p>
      </div>
      <button
        type="button"
        className="room-link"
        onClick={() => void copyText(link, text('Link copied'), text('Could not copy'))}
      >
        <span dir="ltr">{link}</span>
        <CopyIcon size={18} aria-label={translate('Copy link')} />
      </button>
      <p className="text-muted text-sm">
        {translate('Only members of this conversation can join, even with the link.')}
      </p>
      <EncryptionSummary isRecording={isRecording} title={translate(headings[e2ee])}>
        {translate(
          'Every frame of audio and video is encrypted on your device before it leaves. The room key was delivered over your encrypted sessions with the other members and is renewed whenever someone leaves. Key generation {0}.',
          [keyIndex + 1],
        )}
      </EncryptionSummary>
    </>
  );
}
