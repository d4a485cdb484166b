/*
 * Shows a REC sign with its own clock while the store says that a recording runs, counted from
 * `recordingStartedAt` and not from the start of the room.
 */
import { useRoomStore } from '@/calls/rooms/roomStore';
import { translate } from '@/i18n/translate';
import { ElapsedTimer } from './ElapsedTimer';

/** Seen as long as the server records the room. */
export function RecordingTime() {
  const isRecording = useRoomStore(({ recording }) => recording);
  const startedAt = useRoomStore(({ recordingStartedAt }) => recordingStartedAt);
  if (!isRecording) return null;
  return (
    <span className="room-recording">
      <i />
      {translate('REC')} <ElapsedTimer startedAt={startedAt} />
    </span>
  );
}
