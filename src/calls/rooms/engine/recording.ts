/*
 * Switches the server's recording of a room on and off and keeps media encryption opposite to it.
 * toggleRoomRecording picks start or stop from the store. start turns encryption off before it
 * asks the server; takeRecording writes a reported state and then sets encryption to match it.
 * recordingSending marks a request under way and blocks a second toggle. After a wait for the
 * server, room.isOver decides whether the store may still be written.
 */
import { describeApiError, isApiError } from '@/api/errors';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { startRoomRecording, stopRoomRecording } from '@/calls/rooms/roomsApi';
import type { RoomRecording } from '@/contract/rooms';
import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';
import { type LiveRoom, liveRoom } from './liveRoom';
import { mendSources } from './mediaControls';

/** Where encryption does not come back, the room does not call itself encrypted. */
export async function setEncryption(room: LiveRoom, on: boolean): Promise<void> {
  // A failure is tried once more at once with the same value. A second failure is only logged, so
  // callers carry on without a rejection from the switch.
  await room.media
    .setEncryption(on)
    .catch(() => room.media.setEncryption(on))
    .catch((error) => console.warn('[room] cannot switch encryption', error));
  // The switch can outlast the room, and a room that is over needs neither its state shown nor its
  // sources mended.
  if (room.isOver) return;
  room.keys.showState();
  await mendSources(room);
}

/** Nobody is recorded without having been told. */
export function announceRecording(): void {
  toast.info(
    text('Server is recording this room'),
    text('The voice note is sent to the chat when you stop or the room ends.'),
  );
}

/** What the server reports overrides what this device believes. */
export async function takeRecording(
  room: LiveRoom,
  { active, startedAt }: RoomRecording,
): Promise<void> {
  // The earlier value has to be read before the patch replaces it: the notice belongs to the
  // change from false to true, and a repeated report of an active recording stays silent.
  const { recording: wasActive, patch } = useRoomStore.getState();
  patch({
    recording: active,
    recordingStartedAt: active ? startedAt : null,
    recordingSending: false,
  });
  if (active && !wasActive) announceRecording();
  room.keys.setRecorded(active);
  await setEncryption(room, !active);
}

const couldNotStart = text('Could not start recording');
/**
 * Values that are no Error, and errors with an empty description, fall back to the general advice.
 */
const reasonOf = (error: unknown) =>
  (error instanceof Error && describeApiError(error)) || text('Try again.');

async function start(room: LiveRoom): Promise<void> {
  const { patch } = useRoomStore.getState();
  if (!room.keys.hasKey) {
    // A device without the key makes the first one only when nobody else is there. With others
    // present it stops here, before anything is switched or marked as sending.
    if (room.media.otherIdentities.length > 0) {
      toast.error(
        text('Wait until the room is secured'),
        text('The recorder needs the room key first.'),
      );
      return;
    }
    await room.keys.makeFirst();
  }
  patch({ recordingSending: true });
  await setEncryption(room, false);
  // Whoever has left meanwhile must not begin to record the others.
  if (room.isOver) return;
  try {
    const recording = await startRoomRecording(room.dialogId, room.keys.makeForRecorder());
    if (room.isOver) return;
    if (recording.active) {
      await takeRecording(room, recording);
      return;
    }
    toast.error(couldNotStart, text('Try again from the room.'));
  } catch (error) {
    if (room.isOver) return;
    // The server is recording already, so this refusal is taken as a success. If the store holds
    // no start time, the present moment serves instead.
    if (isApiError(error) && error.serverCode === 'ROOM_RECORDING_ACTIVE') {
      const { recordingStartedAt } = useRoomStore.getState();
      await takeRecording(room, { active: true, startedAt: recordingStartedAt ?? Date.now() });
      return;
    }
    toast.error(couldNotStart, reasonOf(error));
  }
  // Reached when the recording did not start. Encryption is off by now, so it is set again from
  // the current store: recording false turns it back on, while a recording reported meanwhile
  // keeps it off.
  patch({ recordingSending: false });
  await setEncryption(room, !useRoomStore.getState().recording);
}

async function stop(room: LiveRoom): Promise<void> {
  const { patch } = useRoomStore.getState();
  patch({ recordingSending: true });
  try {
    const { posted } = await stopRoomRecording(room.dialogId);
    if (posted === false) {
      toast.error(
        text('Nothing was captured'),
        text('Stay in the room, unmute, and record again.'),
      );
    } else {
      toast.info(
        text('Sending the recording'),
        text('The server is posting the voice note into the chat.'),
      );
    }
  } catch (error) {
    toast.error(text('Could not stop recording'), reasonOf(error));
  }
  // Only the sending mark is cleared. recording keeps its value, and encryption stays off, until a
  // report of the server's state is taken.
  if (!room.isOver) patch({ recordingSending: false });
}

/** Starts or stops the recording by the server, and reports how that went. */
export async function toggleRoomRecording(): Promise<void> {
  const { status, recording, recordingSending } = useRoomStore.getState();
  const room = liveRoom();
  if (room === null || (status !== 'connected' && status !== 'reconnecting')) {
    toast.error(text('Join the room first'), text('Recording starts after you are in the call.'));
  } else if (!recordingSending) {
    await (recording ? stop(room) : start(room));
  }
}
