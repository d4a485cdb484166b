import type { SocketHandlers } from '@/api/socket';
import { useRoomStore } from '@/calls/roomStore';
import { getActiveRooms } from '@/calls/roomsApi';
import type { TypingChange } from '@/contract/events';
import type { ActiveRoom, RoomDetail } from '@/contract/rooms';
import type { Presence } from '@/contract/users';
import { getPresences } from '@/messaging/api/people';
import { usePresenceStore } from '@/messaging/store/presenceStore';

/** Who is online. What cannot be read now comes with the next connection. */
export async function loadPresence(): Promise<void> {
  const presences = await getPresences().catch(() => []);
  const { setPresence } = usePresenceStore.getState();
  for (const { userId, isOnline, lastSeenAt } of presences) {
    setPresence(userId, isOnline, lastSeenAt ?? undefined);
  }
}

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
  const before = useRoomStore.getState().presence;
  const answer = await getActiveRooms().catch(() => null);
  if (answer === null) return;
  for (const room of answer.rooms) takeRoom(room);
  // Nobody tells of rooms that ended while the connection was away. What is news since then stays.
  const { presence, setPresence } = useRoomStore.getState();
  for (const dialogId of Object.keys(presence).map(Number)) {
    const room = presence[dialogId];
    if (room?.active && room === before[dialogId]) setPresence(dialogId, endedRoom);
  }
}

function handleRoomPresence(room: RoomDetail): void {
  takeRoom(room);
  const { dialogId, patch } = useRoomStore.getState();
  if (room.recording && dialogId === room.dialogId) {
    const { active, startedAt } = room.recording;
    patch({ recording: active, recordingStartedAt: startedAt });
  }
}

function handleUserTyping({ dialogId, userId, username, isTyping }: TypingChange): void {
  usePresenceStore.getState().setTyping(dialogId, userId, username, isTyping);
}

function handlePresenceUpdate({ userId, isOnline, lastSeenAt }: Presence): void {
  usePresenceStore.getState().setPresence(userId, isOnline, lastSeenAt ?? null);
}

export const presenceEvents = {
  presence_update: handlePresenceUpdate,
  user_typing: handleUserTyping,
  room_presence: handleRoomPresence,
} satisfies SocketHandlers;
