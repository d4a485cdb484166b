import type { LiveRoom } from './liveRoom';
import { refreshParticipants } from './participants';
import { refreshRoomStatus } from './roomStatus';

interface AudioSession {
  type: string;
}

/** Without it, phones of one maker play a room through the speaker for music, and stop it in the background. */
function claimAudioSession(ended: AbortSignal): void {
  const { audioSession } = navigator as Navigator & { audioSession?: AudioSession };
  if (audioSession === undefined) return;
  const before = audioSession.type;
  const setType = (type: string) => {
    try {
      audioSession.type = type;
    } catch {
      // Not every version knows every type.
    }
  };
  setType('play-and-record');
  ended.addEventListener('abort', () => setType(before));
}

/** Browsers silence pages that were away. */
export function keepRoomAudioAlive(room: LiveRoom): void {
  const { ended: signal } = room;
  claimAudioSession(signal);
  const wake = () => {
    if (document.hidden) return;
    void room.media.startAudio();
    void refreshRoomStatus(room);
    refreshParticipants(room);
  };
  document.addEventListener('visibilitychange', wake, { signal });
  addEventListener('pageshow', wake, { signal });
  addEventListener('online', wake, { signal });
}
