/*
 * Joins three things that tell of the same room: the MediaRoom in memory, a stored row, and a line
 * in the conversation. A change among the participants drives them: the first person creates row
 * and line, the last one to go ends both, and the members are told after each change. The row
 * outlives the process while the MediaRoom does not, so rooms left over from the last run are
 * ended after a time of grace. Hooks at the end put people out when their dialog, membership or
 * session goes.
 */
import { DisconnectReason } from '@livekit/protocol';
import type { RoomDetail, RoomRecording } from '../../../src/contract/rooms.ts';
import type { JoinGrant } from '../../media/joinToken.ts';
import { MediaRoom } from '../../media/mediaRoom.ts';
import { memberIdsOf, whenDialogDeleted, whenMemberRemoved } from '../../rows/conversations.ts';
import { messagesTable, saveMessage, tellOfMessage } from '../../rows/messages.ts';
import { avatarOf } from '../../rows/people.ts';
import { whenSessionEnds } from '../../sessions.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';
import { announceMessage, storePlainMessage } from '../messages/sending.ts';

/** Outlives the process: people come back by themselves when the server has started again. */
interface RoomRow {
  dialogId: number;
  /** Epoch milliseconds. */
  startedAt: number;
  /** The line in the conversation that tells of it. */
  messageId: number;
}

const roomsTable = defineTable<RoomRow>('liveRooms');

/** Kits try for two minutes to come back. */
const RETURN_TIME = 120_000;

/**
 * Each world has its own rooms, and the weak key lets them go together with a world that is no
 * longer used.
 */
const mediaByWorld = new WeakMap<World, Map<number, MediaRoom>>();

function mediaRoomsOf(world: World): Map<number, MediaRoom> {
  let rooms = mediaByWorld.get(world);
  if (rooms === undefined) {
    rooms = new Map();
    mediaByWorld.set(world, rooms);
  }
  return rooms;
}

export function findMediaRoom(world: World, dialogId: number): MediaRoom | undefined {
  return mediaRoomsOf(world).get(dialogId);
}

/** The number before the first point of an identity. */
export const accountOf = (identity: string): number => Number.parseInt(identity, 10);

/**
 * The payload of the line, first live with 0 and later ended with the length in seconds.
 */
const lineOf = (status: 'live' | 'ended', duration: number) =>
  JSON.stringify({ kind: 'room', status, duration });

type RecordingOf = (world: World, dialogId: number) => RoomRecording | undefined;
/**
 * Until a finder is set, roomFor leaves the recording out. Only one is held, so a later call
 * replaces it.
 */
let recordingOf: RecordingOf = () => undefined;

/** Recordings stand above rooms. */
export function showRecordings(find: RecordingOf): void {
  recordingOf = find;
}

/** As this member sees it. */
export function roomFor(world: World, dialogId: number, viewerId: number): RoomDetail {
  // Nobody in memory means not active, even if a row from the last run is still there; the start
  // time is then null as well.
  const participants = findMediaRoom(world, dialogId)?.participants ?? [];
  const recording = recordingOf(world, dialogId);
  return {
    dialogId,
    active: participants.length > 0,
    participantCount: participants.length,
    participants: participants.map(({ identity, grant }) => {
      const userId = accountOf(identity);
      return { identity, userId, name: grant.name, avatarUrl: avatarOf(world, userId, viewerId) };
    }),
    startedAt:
      participants.length > 0 ? (world.table(roomsTable).get(dialogId)?.startedAt ?? null) : null,
    ...(recording && { recording }),
  };
}

export function tellOfRoom(world: World, dialogId: number): void {
  // Each member gets a view of their own, because the pictures depend on who looks.
  for (const userId of memberIdsOf(world, dialogId)) {
    world.hub.toUser(userId, 'room_presence', roomFor(world, dialogId, userId));
  }
}

function startRoom(world: World, dialogId: number, starterId: number): void {
  // This is called on each change while somebody is there, and the row makes it act only once.
  // After a restart the kept row also saves the start time and prevents a second line.
  if (world.table(roomsTable).has(dialogId)) return;
  // Stored before the row, which needs its id, and announced only when the row is there.
  const message = storePlainMessage(world, {
    dialogId,
    senderId: starterId,
    type: 'call',
    payload: lineOf('live', 0),
  });
  world
    .table(roomsTable)
    .set(dialogId, { dialogId, startedAt: world.now(), messageId: message.id });
  announceMessage(world, message);
}

function endRoom(world: World, dialogId: number): void {
  const room = world.table(roomsTable).get(dialogId);
  // Without a row there is nothing to end, so a second call does no harm.
  if (room === undefined) return;
  // Deleted before the message is looked at: even if the line is gone, the next person to come
  // must be able to start a new room.
  world.table(roomsTable).delete(dialogId);
  const message = world.table(messagesTable).get(room.messageId);
  if (message === undefined || message.deletedAt !== null) return;
  // 90,400 milliseconds become 90 seconds.
  message.payload = lineOf('ended', Math.round((world.now() - room.startedAt) / 1000));
  message.revision += 1;
  message.updatedAt = world.isoNow();
  saveMessage(world, message);
  tellOfMessage(world, message, 'message.edited');
}

type RoomEnd = (world: World, dialogId: number) => void;
const endings = new Set<RoomEnd>();

/** What a room leaves when the last one goes. */
export function whenRoomEnds(finish: RoomEnd): void {
  endings.add(finish);
}

/** Begins with the first who comes, ends with the last who goes. */
export function openMediaRoom(world: World, dialogId: number): MediaRoom {
  const rooms = mediaRoomsOf(world);
  let room = rooms.get(dialogId);
  if (room !== undefined) return room;
  room = new MediaRoom(String(dialogId), {
    changed: () => {
      const [first] = room?.participants ?? [];
      // The first in the list counts as the starter and becomes the sender of the line.
      if (first !== undefined) startRoom(world, dialogId, accountOf(first.identity));
      else {
        // Taken out before the endings run, so whoever comes from now on gets a new MediaRoom. The
        // stored row is still there for the endings, as endRoom follows them.
        rooms.delete(dialogId);
        for (const finish of endings) finish(world, dialogId);
        endRoom(world, dialogId);
      }
      // Comes last, so that members see the start time of a room that has just begun, or none
      // after its end.
      tellOfRoom(world, dialogId);
    },
    failed: (error) =>
      world.log(`room ${dialogId}: ${error instanceof Error ? error.stack : error}`),
  });
  rooms.set(dialogId, room);
  return room;
}

/** Ends those of the last run to which nobody has come back. */
export function endAbandonedRooms(world: World): void {
  const kept = world.table(roomsTable).all();
  if (kept.length === 0) return;
  // The check waits for those who return; a room with somebody in it stays. The timer does not
  // keep the process alive.
  setTimeout(() => {
    for (const { dialogId } of kept) {
      if (!findMediaRoom(world, dialogId)?.participants.length) endRoom(world, dialogId);
    }
  }, RETURN_TIME).unref();
}

/** Like a network that breaks; the media goes on. */
export function cutRoomLines(world: World): void {
  for (const room of mediaRoomsOf(world).values()) {
    for (const participant of room.participants) participant.cutLine();
  }
}

whenDialogDeleted((world, dialogId) => {
  world.table(roomsTable).delete(dialogId);
  // Looked up now, ended later. As the row is already deleted, an endRoom that follows finds
  // nothing and writes no closing line.
  const room = findMediaRoom(world, dialogId);
  // Once the conversation is gone, so that nothing is written there any more.
  setImmediate(() => room?.end(DisconnectReason.ROOM_DELETED));
});

function dismiss(room: MediaRoom, isMeant: (grant: JoinGrant) => boolean): void {
  for (const participant of room.participants) {
    if (isMeant(participant.grant)) participant.dismiss(DisconnectReason.PARTICIPANT_REMOVED);
  }
}

whenMemberRemoved((world, dialogId, userId) => {
  const room = findMediaRoom(world, dialogId);
  // Compares the account and not the whole identity, so all devices of this person leave the room.
  if (room !== undefined) dismiss(room, ({ identity }) => accountOf(identity) === userId);
});

whenSessionEnds((world, tag) => {
  // Goes through all rooms of this world, but only those who joined with this session leave; the
  // same person on another session stays.
  for (const room of mediaRoomsOf(world).values()) dismiss(room, ({ session }) => session === tag);
});
