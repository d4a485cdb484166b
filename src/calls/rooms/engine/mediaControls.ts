import { describeMediaError } from '@/calls/media/describeMediaError';
import { startNativeCallSession } from '@/calls/media/nativeCallSession';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';
import { type LiveRoom, liveRoom } from './liveRoom';
import { setLobbyCam, setLobbyMic } from './lobby';
import { refreshParticipants } from './participants';

type Switched = 'microphone' | 'camera';

/** The store shows the choice at once: a microphone takes a moment to open. */
export async function switchSource(room: LiveRoom, source: Switched, on: boolean): Promise<void> {
  const own = Symbol();
  room.switching.set(source, own);
  room.chosen.set(source, on);
  useRoomStore.getState().patch(source === 'microphone' ? { micOn: on } : { camOn: on });
  try {
    if (source === 'microphone' && on && room.nativeSession !== null) {
      await startNativeCallSession(room.nativeSession, true);
      if (room.isOver) return;
    }
    await room.media.setSource(source, on);
  } catch (error) {
    // They are told, and must not be heard later without another press.
    room.chosen.set(source, false);
    throw error;
  } finally {
    if (room.switching.get(source) === own) room.switching.delete(source);
    refreshParticipants(room);
  }
}

function tellFailure(source: Switched, error: unknown): void {
  toast.error(
    source === 'microphone' ? text('Microphone unavailable') : text('Camera unavailable'),
    describeMediaError(error),
  );
}

/**
 * A change of encryption and a new line send everything anew. What is lost on the way would stay off, and its person
 * would talk on unheard.
 */
export async function mendSources(room: LiveRoom): Promise<void> {
  for (const [source, on] of room.chosen) {
    const { micOn, camOn } = room.media.me;
    const isSent = source === 'microphone' ? micOn : camOn;
    if (room.isOver || room.switching.has(source) || isSent === on) continue;
    // The next line comes with another look.
    if (!room.media.isConnected) return;
    try {
      await switchSource(room, source, on);
    } catch (error) {
      if (room.isOver) return;
      if (room.media.isConnected) tellFailure(source, error);
      else room.chosen.set(source, on);
    }
  }
}

async function toggle(room: LiveRoom, source: Switched, on: boolean): Promise<void> {
  try {
    await switchSource(room, source, on);
  } catch (error) {
    if (!room.isOver) tellFailure(source, error);
  }
}

/* Before one has joined, `toggleMic` and `toggleCam` choose what is on afterwards. */

export async function toggleMic(): Promise<void> {
  const { micOn } = useRoomStore.getState();
  const room = liveRoom();
  if (room !== null) await toggle(room, 'microphone', !micOn);
  else await setLobbyMic(!micOn);
}

export async function toggleCam(): Promise<void> {
  const { camOn } = useRoomStore.getState();
  const room = liveRoom();
  if (room !== null) await toggle(room, 'camera', !camOn);
  else await setLobbyCam(!camOn);
}

export async function toggleScreenShare(): Promise<void> {
  const room = liveRoom();
  if (room === null) return;
  try {
    await room.media.setSource('screen', !useRoomStore.getState().sharing);
  } catch (error) {
    // Whoever closes the browser's choice of screens has changed their mind.
    const isRefusal = error instanceof Error && error.name === 'NotAllowedError';
    if (!isRefusal && !room.isOver) toast.error(text('Screen share unavailable'));
  }
  refreshParticipants(room);
}
