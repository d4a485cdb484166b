import type { SocketHandlers } from '@/api/socket';
import type { ActiveRoom, RoomDetail } from '@/contract/rooms';
import { currentSession } from '@/session/session';
import { useRoomStore } from './roomStore';
import { getActiveRooms } from './roomsApi';

const endedRoom = { active: false, participantCount: 0, participants: [], startedAt: null };

function takeRoom({ dialogId, active, participantCount, participants, startedAt }: ActiveRoom) {
  useRoomStore.getState().setPresence(dialogId, {
    active,
    participantCount,
    participants: participants.map(({ identity, userId, name, avatarUrl }) => ({
      identity,
      userId,
      name,
      avatarUrl,
    })),
    startedAt,
  });
}

/** Which conversations have a live room. */
export async function loadRoomPresence(): Promise<void> {
  const ended = currentSession()?.ended;
  const before = useRoomStore.getState().presence;
  const answer = await getActiveRooms().catch(() => null);
  if (answer === null || ended?.aborted) return;
  // What was told since the question is newer than the answer.
  const { presence: told } = useRoomStore.getState();
  const current = answer.rooms.filter(({ dialogId }) => told[dialogId] === before[dialogId]);
  for (const room of current) takeRoom(room);
  // Nobody tells of rooms that ended while the connection was away.
  const { presence, setPresence } = useRoomStore.getState();
  for (const dialogId of Object.keys(presence).map(Number)) {
    const room = presence[dialogId];
    if (room?.active && room === before[dialogId]) setPresence(dialogId, endedRoom);
  }
}

export function takeRoomDetail(room: RoomDetail): void {
  takeRoom(room);
  const { dialogId, status, patch } = useRoomStore.getState();
  // In the room, the engine has more to do about it.
  if (status !== 'lobby' || dialogId !== room.dialogId) return;
  const { active = false, startedAt = null } = room.recording ?? {};
  patch({ recording: active, recordingStartedAt: startedAt });
}

export const roomEvents = {
  room_presence: takeRoomDetail,
  // From now on nobody tells this account who comes and goes there.
  removed_from_group: (dialog) => {
    if (dialog) useRoomStore.getState().setPresence(dialog.dialogId, endedRoom);
  },
  connect: () => void loadRoomPresence(),
} satisfies SocketHandlers;
