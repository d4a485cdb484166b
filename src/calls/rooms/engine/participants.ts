/*
 * Turns what the media room reports, with raised hands and the state of the key, into the
 * participants and own switches in the room store. A refresh is queued as a microtask, which takes
 * one snapshot, converts each visible member and then swaps unchanged rows for their old objects.
 * The list already in the store is therefore an input too: it supplies those objects and earlier
 * arrival times.
 */
import { shallow } from 'zustand/shallow';
import { type RoomParticipant, useRoomStore } from '@/calls/rooms/roomStore';
import { translate } from '@/i18n/translate';
import { isRecord } from '@/lib/isRecord';
import { shownName } from '@/ui/format';
import { accountOf, isHidden } from './identities';
import type { LiveRoom } from './liveRoom';
import type { MediaMember } from './media/mediaRoom';

type Account = Pick<RoomParticipant, 'userId' | 'avatarUrl' | 'role'> & { username: string | null };

const textOf = (value: unknown) => (typeof value === 'string' ? value : null);

export function parseParticipantMetadata(metadata: string, identity: string): Account {
  let said: unknown;
  try {
    said = JSON.parse(metadata || '{}');
  } catch {
    // The identity names the account as well.
  }
  const { userId, avatarUrl, role, username } = isRecord(said) ? said : {};
  return {
    userId: Number(userId) || accountOf(identity),
    avatarUrl: textOf(avatarUrl),
    role: textOf(role) ?? 'member',
    username: textOf(username),
  };
}

interface Circumstances {
  isLocal: boolean;
  handRaisedAt: number | null;
  hasKey: boolean;
  /** For whoever the media server names no time of arrival for. */
  seenAt: number;
}

export function toRoomParticipant(
  member: MediaMember,
  { isLocal, handRaisedAt, hasKey, seenAt }: Circumstances,
): RoomParticipant {
  // `metadata` and `isEncrypted` are taken out because the row carries them in another form;
  // `state` passes the rest on as it is.
  const { identity, name, metadata, joinedAt, isEncrypted, ...state } = member;
  const { username, ...account } = parseParticipantMetadata(metadata, identity);
  return {
    identity,
    ...account,
    name: shownName(name) || username || `${translate('Member')} ${account.userId ?? ''}`.trim(),
    ...state,
    isLocal,
    handRaised: handRaisedAt !== null,
    handRaisedAt,
    joinedAt: joinedAt ?? seenAt,
    encrypted: isLocal ? hasKey : (isEncrypted ?? hasKey),
  };
}

/** Keeps the objects of those who have not changed, or every tile would be drawn again each time. */
export function keepUnchanged(
  before: RoomParticipant[],
  now: readonly RoomParticipant[],
): RoomParticipant[] {
  // If A and B were known and only B has begun to speak, the result holds the old A and a new B.
  const known = new Map(before.map((each) => [each.identity, each]));
  const kept = now.map((each) => {
    const old = known.get(each.identity);
    return old !== undefined && shallow(old, each) ? old : each;
  });
  // The same rows in the same order give back the old array itself, so comparing by reference also
  // finds no change.
  return shallow(before, kept) ? before : kept;
}

function showParticipants(room: LiveRoom): void {
  const { participants, activeSpeaker, patch, ...store } = useRoomStore.getState();
  const { media, identity: me, raisedHands, switching } = room;
  const own = media.me;
  const hasKey = store.e2ee !== 'pending';
  const describe = (member: MediaMember, isLocal: boolean) => {
    const identity = isLocal ? me : member.identity;
    return toRoomParticipant(
      { ...member, identity },
      {
        isLocal,
        hasKey,
        handRaisedAt: raisedHands.get(identity) ?? null,
        seenAt: participants.find((each) => each.identity === identity)?.joinedAt ?? Date.now(),
      },
    );
  };
  // Where the server gives no time, `seenAt` reuses the one in the row already shown. A new
  // `Date.now()` at each refresh would move that member in this order and make the row differ
  // every time.
  const others = media.others
    .filter(({ identity }) => !isHidden(identity))
    .map((member) => describe(member, false))
    .sort((a, b) => a.joinedAt - b.joinedAt);
  const speakers = media.speakers.filter((identity) => !isHidden(identity));
  // The first speaker other than this device is preferred, then this device; in silence the last
  // one stays. During a switch the store's choice stands, since the track may still show the old
  // state.
  patch({
    participants: keepUnchanged(participants, [describe(own, true), ...others]),
    activeSpeaker: speakers.find((identity) => identity !== me) ?? speakers[0] ?? activeSpeaker,
    micOn: switching.has('microphone') ? store.micOn : own.micOn,
    camOn: switching.has('camera') ? store.camOn : own.camOn,
    sharing: own.screenOn,
    handRaised: raisedHands.has(me),
  });
}

const queued = new WeakSet<LiveRoom>();

/** Once for everything that happens in one go. */
export function refreshParticipants(room: LiveRoom): void {
  if (queued.has(room)) return;
  queued.add(room);
  queueMicrotask(() => {
    // Cleared before the work, so that a change made during it can queue another pass.
    queued.delete(room);
    const { status } = useRoomStore.getState();
    // While it connects, microphone and camera are still a choice.
    if (!room.isOver && status !== 'connecting') showParticipants(room);
  });
}
