import { randomBytes } from 'node:crypto';
import type { RoomToken } from '../../../src/contract/rooms.ts';
import { type Api, answer, type Call, Refusal, readBody, requireSession } from '../../http.ts';
import { type JoinGrant, readJoinToken, signJoinToken } from '../../media/joinToken.ts';
import type { Admission } from '../../media/mediaServer.ts';
import { findMember, isManager } from '../../rows/conversations.ts';
import { avatarOf, displayNameOf, personOf } from '../../rows/people.ts';
import { isTagOfSession, sessionTag } from '../../sessions.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';
import { requireDialogCall } from '../dialogs/dialogCalls.ts';
import { accountOf, findMediaRoom, openMediaRoom } from './liveRooms.ts';

/** One process passes everything on: with more open microphones, sound begins to stutter. */
const MOST_PARTICIPANTS = 25;
/** The kit shows the token again whenever it comes back. */
const TOKEN_TIME = 12 * 60 * 60_000;
const DEVICE_TAG = /^[a-z0-9]{6}$/;

const secretsTable = defineTable<string>('roomSecrets');

/** Kept, so that people come back with their tokens after a restart. */
function secretOf(world: World): string {
  const secrets = world.table(secretsTable);
  return secrets.get('tokens') ?? secrets.set('tokens', randomBytes(32).toString('base64url'));
}

function addressOfServer(call: Call): string {
  const { protocol, host } = new URL(call.req.url);
  return `${protocol === 'https:' ? 'wss' : 'ws'}://${host}`;
}

export function addJoiningRoutes(api: Api): void {
  api.post('/api/rooms/:id/token', async (call) => {
    const { world, userId, dialog, member } = requireDialogCall(call);
    if (dialog.type !== 'group') {
      throw new Refusal(403, 'Only groups have rooms.', 'ROOM_DISABLED');
    }
    const { deviceTag } = await readBody<{ deviceTag: string }>(call);
    if (typeof deviceTag !== 'string' || !DEVICE_TAG.test(deviceTag)) {
      throw new Refusal(400, 'The device has no valid tag.');
    }
    const identity = `${userId}.${deviceTag}`;
    const room = findMediaRoom(world, dialog.id);
    const others = room?.participants.filter((each) => each.identity !== identity) ?? [];
    if (others.length >= MOST_PARTICIPANTS) {
      throw new Refusal(409, 'This room is full.', 'ROOM_FULL');
    }
    // One text for everybody in the room: a picture that only some may see stays out.
    const metadata = {
      userId,
      avatarUrl: avatarOf(world, userId, 0),
      role: member.role,
      username: personOf(world, userId).username,
    };
    const grant = {
      room: String(dialog.id),
      identity,
      name: displayNameOf(world, userId),
      metadata: JSON.stringify(metadata),
      session: sessionTag(requireSession(call)),
    };
    return answer<RoomToken>(call, {
      url: addressOfServer(call),
      token: signJoinToken(secretOf(world), grant, world.now() + TOKEN_TIME),
      identity,
      isModerator: isManager(member),
      maxParticipants: MOST_PARTICIPANTS,
      title: dialog.title ?? '',
      dialogType: dialog.type,
    });
  });

  // The kit asks here why it was not let in.
  api.get('/rtc/validate', (call) => {
    const grant = readGrant(call.get('world'), call.req.query('access_token') ?? '');
    return grant ? call.text('success') : call.text('invalid token', 401);
  });
  // A newer protocol than this server speaks: the kit then uses the older one.
  api.all('/rtc/*', (call) => call.text('Not found', 404));
}

/** Null also for whoever has left the group or was signed out meanwhile. */
function readGrant(world: World, token: string): JoinGrant | null {
  const grant = readJoinToken(secretOf(world), token, world.now());
  if (grant === null) return null;
  const member = findMember(world, Number(grant.room), accountOf(grant.identity));
  return member !== undefined && isTagOfSession(world, grant.session) ? grant : null;
}

export function admitToRoom(world: World, token: string): Admission | null {
  const grant = readGrant(world, token);
  return grant && { room: openMediaRoom(world, Number(grant.room)), grant };
}
