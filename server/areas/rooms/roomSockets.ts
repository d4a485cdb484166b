import type { RoomSignal } from '../../../src/contract/rooms.ts';
import { isEmoji } from '../../../src/lib/emoji.ts';
import { isPositiveId } from '../../../src/lib/ids.ts';
import { findMember, memberIdsOf } from '../../rows/conversations.ts';
import type { SocketArea, SocketCall } from '../../sockets.ts';

const MOST_ASKED = 64;
/** Base64 of a sealed key, with room for the envelopes around it. */
const LONGEST_KEY = 131_072;
const LONGEST_SIGNAL = 64;

/** Speaks for a device of this account that may be in the room of this conversation. */
function maySpeak({ world, userId }: SocketCall, dialogId: unknown, identity: unknown): boolean {
  const isOwn = typeof identity === 'string' && identity.startsWith(`${userId}.`);
  return isOwn && findMember(world, Number(dialogId), userId) !== undefined;
}

const kinds: readonly unknown[] = ['hand', 'reaction'] satisfies RoomSignal['kind'][];

/** What people in a room say to each other besides sound and picture; keys are sealed for who gets them. */
export const roomSockets: SocketArea = {
  events: {
    room_key_request: (call, { dialogId, identity, toUserIds }) => {
      if (!maySpeak(call, dialogId, identity) || !Array.isArray(toUserIds)) return;
      const { world, userId } = call;
      const members = new Set(memberIdsOf(world, dialogId));
      const asked = toUserIds.slice(0, MOST_ASKED).filter((id) => members.has(id));
      const request = { dialogId, fromIdentity: identity, fromUserId: userId };
      world.hub.toUsers(asked, 'room_key_request', request);
    },

    room_key_share: (call, share) => {
      const { dialogId, toUserId, toIdentity, fromIdentity, sealed, keyIndex, epoch } = share;
      if (!maySpeak(call, dialogId, fromIdentity) || !isPositiveId(toUserId)) return;
      const { world, userId: fromUserId } = call;
      if (typeof sealed !== 'string' || sealed.length > LONGEST_KEY) return;
      if (findMember(world, dialogId, toUserId) === undefined) return;
      const key = { toUserId, toIdentity, fromIdentity, fromUserId, sealed, keyIndex, epoch };
      world.hub.toUser(toUserId, 'room_key_share', { dialogId, ...key });
    },

    room_signal: (call, { dialogId, identity, kind, value }) => {
      const { world, userId, socket } = call;
      if (!maySpeak(call, dialogId, identity) || !kinds.includes(kind)) return;
      if (typeof value !== 'string' || value.length > LONGEST_SIGNAL) return;
      if (kind === 'reaction' && !isEmoji(value)) return;
      const signal = { dialogId, fromIdentity: identity, kind, value };
      const others = memberIdsOf(world, dialogId).filter((id) => id !== userId);
      world.hub.toUsers(others, 'room_signal', signal);
      // Another device of the same account may be in the room too.
      world.hub.toOthersOf(socket, 'room_signal', signal);
    },
  },
};
