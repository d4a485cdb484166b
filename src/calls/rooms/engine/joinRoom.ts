/*
 * Takes the user from an open lobby into a connected room. It makes sure that media can be
 * encrypted and that the account's keys are open, fetches the token together with the room's
 * state, sets up the live room with its listeners, connects, and then opens the chosen microphone
 * and camera. Leaving can come during any wait on the way to the connection, so the stay's signal
 * is checked after those waits and an ended stay writes nothing more to the store.
 */
import { describeApiError, isApiError } from '@/api/errors';
import { startNativeCallSession } from '@/calls/media/nativeCallSession';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { getRoom, getRoomToken } from '@/calls/rooms/roomsApi';
import type { RoomToken } from '@/contract/rooms';
import { ownKeys, whenKeysAreOpen } from '@/crypto/identity/ownKeys';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { isInAndroidShell } from '@/page/android/shellBridge';
import { currentSession, type Session } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { roomDeviceTag } from './deviceTag';
import { followMedia, followSignals } from './followRoom';
import { beginStay, endStay, LiveRoom, liveRoom, setLiveRoom } from './liveRoom';
import { canEncryptMedia, MediaRoom } from './media/mediaRoom';
import { switchSource } from './mediaControls';
import { refreshParticipants } from './participants';
import { stopLobbyPreview } from './preview';
import { announceRecording } from './recording';
import { keepRoomAudioAlive } from './roomAudio';
import { refreshRoomStatus } from './roomStatus';

const REFRESH_EVERY = 2000;

const fail = (error: string) => useRoomStore.getState().patch({ status: 'error', error });

const refusals: Readonly<Record<string, string>> = {
  ROOM_FULL: text('This room is full.'),
  ROOM_DISABLED: text('Rooms are not available on this server yet.'),
};

/**
 * A refusal with a known server code gets its own sentence, then being offline is explained as
 * such. Whatever else went wrong, API error or not, gets the general one.
 */
function explainRefusal(error: unknown): string {
  const known = isApiError(error) && refusals[error.serverCode ?? ''];
  if (known) return known;
  if (isApiError(error) && error.code === 'OFFLINE') return describeApiError(error);
  return text('Could not get permission to join this room.');
}

/**
 * Runs without a wait: the room is the live one and its listeners are in place before `connect`
 * can cause the first event.
 */
function enter(
  session: Session,
  dialogId: number,
  token: RoomToken,
  isRecorded: boolean,
  ended: AbortSignal,
): LiveRoom {
  const { title, patch, ...choices } = useRoomStore.getState();
  const { identity, isModerator, maxParticipants, dialogType } = token;
  const media = new MediaRoom(choices);
  const stay = { session, dialogId, identity, media, ended, isRecorded };
  const room = new LiveRoom(stay, refreshParticipants);
  setLiveRoom(room);
  patch({
    identity,
    isModerator,
    maxParticipants,
    title: token.title || title,
    dialogType,
    e2ee: 'pending',
  });
  followSignals(room);
  followMedia(room);
  keepRoomAudioAlive(room);
  return room;
}

async function connect(room: LiveRoom, { url, token }: RoomToken): Promise<void> {
  if (isInAndroidShell()) {
    room.nativeSession = `room-${crypto.randomUUID()}`;
    await startNativeCallSession(room.nativeSession, useRoomStore.getState().micOn);
    // The user may have left while the native session started.
    if (room.isOver) return;
  }
  // Before anything can leave: the key comes later, and until then nobody is heard.
  await room.media.setEncryption(!useRoomStore.getState().recording);
  if (!room.isOver) await room.media.connect(url, token);
}

/**
 * A source that is not wanted yields `false`, which counts as fulfilled: with the microphone off
 * and the camera refused the toast shows, with both off it does not. A failure never rejects, so
 * the stay goes on without the device.
 */
async function openSources(room: LiveRoom): Promise<void> {
  const { micOn, camOn } = useRoomStore.getState();
  // Both at once: one that nobody is switching yet would be taken for off as soon as the other is on.
  const opened = await Promise.allSettled([
    micOn && switchSource(room, 'microphone', true),
    camOn && switchSource(room, 'camera', true),
  ]);
  if (room.isOver || opened.every(({ status }) => status === 'fulfilled')) return;
  toast.error(
    text('Camera or microphone unavailable'),
    text('You joined without them. Try again from the controls.'),
  );
}

/** Joins the room whose lobby is open. Failures are shown by `status` and `error` of the room store. */
export async function joinRoom(): Promise<void> {
  const { dialogId, status, recording: wasRecorded, patch } = useRoomStore.getState();
  // Nothing waits between this check and the patch to `connecting`, so a second press finds either
  // that status or a live room and does nothing.
  if (dialogId === null || status === 'connecting' || liveRoom() !== null) return;
  if (!canEncryptMedia()) {
    fail(
      text(
        'This browser cannot end-to-end encrypt room media. Use a current Chrome, Edge, Safari or Firefox.',
      ),
    );
    return;
  }
  const session = currentSession();
  if (session === null) return;

  const ended = beginStay();
  const whoWasHere = { participants: [], activeSpeaker: null, pinned: null };
  // The stay before may have ended while it waited for its recording.
  patch({
    status: 'connecting',
    error: null,
    panel: 'none',
    recordingSending: false,
    ...whoWasHere,
  });
  await whenKeysAreOpen(session.userId);
  if (ended.aborted) return;
  if (ownKeys(session) === null) {
    fail(text('Unlock your encryption keys before joining a room.'));
    return;
  }
  // Settled one by one because the token alone is indispensable. If just the room's state fails to
  // load, joining goes on.
  const [admission, state] = await Promise.allSettled([
    getRoomToken(dialogId, roomDeviceTag()),
    getRoom(dialogId),
  ]);
  if (ended.aborted) return;
  if (admission.status === 'rejected') {
    fail(explainRefusal(admission.reason));
    return;
  }
  const recording = state.status === 'fulfilled' ? state.value.recording : undefined;
  // An answer from the server wins, and one that names no recording means false. Without an
  // answer, what the lobby knew stands: a room known as recorded is still joined as recorded,
  // though with no start time.
  const isRecorded = state.status === 'fulfilled' ? recording?.active === true : wasRecorded;
  // The lobby has not said so.
  if (isRecorded && !wasRecorded) announceRecording();
  patch({ recording: isRecorded, recordingStartedAt: recording?.startedAt ?? null });

  const room = enter(session, dialogId, admission.value, isRecorded, ended);
  try {
    await connect(room, admission.value);
  } catch (error) {
    // If the stay ended meanwhile, the failure comes from that, and whoever ended it has already
    // set the status.
    if (room.isOver) return;
    await endStay();
    const reason = error instanceof Error ? translate(describeApiError(error)) : '';
    fail(`${translate('Could not connect to the room.')} ${reason}`.trim());
    return;
  }
  if (room.isOver) return;

  patch({ status: 'connected', startedAt: Date.now(), page: 0 });
  // Stopped this late so that a failed join returns to a lobby whose preview still runs.
  stopLobbyPreview();
  // Until the key arrives, nobody hears this device and it understands nobody who encrypts.
  room.keys.ask();
  const refreshing = setInterval(() => refreshParticipants(room), REFRESH_EVERY);
  // Without this the interval would go on refreshing from a room that is over, also during the
  // next stay.
  room.ended.addEventListener('abort', () => clearInterval(refreshing));
  await openSources(room);
  refreshParticipants(room);
  await refreshRoomStatus(room);
}
