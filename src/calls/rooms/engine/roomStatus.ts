import { useRoomStore } from '@/calls/rooms/roomStore';
import { getRoom } from '@/calls/rooms/roomsApi';
import type { LiveRoom } from './liveRoom';
import { takeRecording } from './recording';

/** After a wait nobody has told what was missed: a recording that ended, or somebody with the key. */
export async function refreshRoomStatus(room: LiveRoom): Promise<void> {
  const before = useRoomStore.getState().recording;
  const status = await getRoom(room.dialogId).catch(() => null);
  if (status === null || room.isOver) return;
  const { recording: known, recordingSending } = useRoomStore.getState();
  const recording = status.recording ?? { active: false, startedAt: 0 };
  // What was reported meanwhile is newer than this answer.
  if (known === before && known !== recording.active && !recordingSending) {
    await takeRecording(room, recording);
  }
  // Before it is connected, every room looks empty, and the first one in a room makes a key of their own.
  if (!room.isOver && useRoomStore.getState().status === 'connected') room.keys.ask();
}
