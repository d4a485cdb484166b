import type { GroupSecurity, GroupSecurityMember } from '@/contract/encryption';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { getGroupSecurity } from '@/crypto/keyServer';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import { GroupKeyError } from '@/crypto/protocol/group/groupKeyError';
import { GroupStateError } from '@/crypto/protocol/group/membershipState';
import {
  createSenderKey,
  type OwnSenderKey,
  senderKeyEncrypt,
  senderKeyNeedsRotation,
} from '@/crypto/protocol/group/senderKey';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { strictGroupVerification } from '@/lib/buildSettings';
import { utf8Encode } from '@/lib/bytes';
import {
  loadGroupState,
  saveOwnSenderKey,
  withGroupLock,
  withKeyExchange,
} from './groupStateStore';
import { type GroupMembership, noVerifiedHistory } from './membershipChain';
import { announceUnsignedMembers, checkGroupMembership, isOpenToAll } from './membershipCheck';
import { membershipTime, reconcileGroupState } from './membershipPublishing';
import { distributeSenderKey, findMembersWithChangedIdentity } from './senderKeyDistribution';

/** Of keys that have been replaced. */
const KEPT_AUDIENCES = 8;

export interface GroupMessage {
  /** The message's `content`. */
  wire: string;
  /** Members who still lack the account's key. */
  skippedUserIds: number[];
  skippedBecauseIdentityChanged: number[];
}

interface CurrentSenderKey {
  key: OwnSenderKey;
  identityChanged: number[];
}

/** The members whom the signed history confirms, which an admin's device first brings up to date. */
async function agreeOnMembership(
  userId: number,
  dialogId: number,
  security: GroupSecurity,
): Promise<GroupMembership> {
  const role = security.members.find(({ id }) => id === userId)?.role;
  const isAdmin = role === 'owner' || role === 'admin';
  const check = () => checkGroupMembership(userId, dialogId, security);
  let membership: GroupMembership | undefined;
  try {
    membership = await check();
  } catch (error) {
    const isMissing = error instanceof GroupStateError && error.code === 'GROUP_STATE_EMPTY_CHAIN';
    if (!isAdmin || !isMissing) throw error;
  }
  const openJoin = await isOpenToAll(userId, dialogId, security);
  if (membership?.verified && membership.unauthorisedRosterIds.length === 0) {
    const hasAnybodyLeft = membership.members.length < membership.seen.members.length;
    if (isAdmin && hasAnybodyLeft) {
      await reconcileGroupState(userId, dialogId, security.members, { openJoin });
    }
    return membership;
  }
  if (isAdmin) {
    await reconcileGroupState(userId, dialogId, security.members, { openJoin });
    membership = await check();
  }
  if (membership?.verified) {
    const { unauthorisedRosterIds } = membership;
    // Whoever joins an open group is signed in by the next admin who comes by.
    if (!openJoin) announceUnsignedMembers(userId, dialogId, unauthorisedRosterIds);
  } else if (membership === undefined || strictGroupVerification) {
    throw new GroupKeyError(noVerifiedHistory().message, 'GROUP_STATE_UNVERIFIED');
  }
  return membership;
}

/** For whom a key is made. */
interface Audience {
  members: GroupSecurityMember[];
  /** The members but the account itself. */
  others: GroupSecurityMember[];
  /** When the membership last changed. */
  revision: number | null;
  /** Whether copies for devices without a session can be made. */
  portableHistory: boolean;
}

const idsOf = (members: readonly GroupSecurityMember[]) => members.map(({ id }) => id);

function audienceOf(
  userId: number,
  { members, membershipChangedAt }: GroupSecurity,
  membership: GroupMembership,
): Audience {
  const confirmed = new Set(membership.members);
  const allowed = members.filter(({ id }) => confirmed.has(id));
  return {
    members: allowed,
    others: allowed.filter(({ id }) => id !== userId),
    revision: membershipTime(membershipChangedAt),
    portableHistory: useE2eeStore.getState().pqPublicKeyB64 !== null,
  };
}

function isMadeFor(key: OwnSenderKey, { members, revision }: Audience): boolean {
  const made = new Set(key.memberIds);
  return (
    made.size === members.length &&
    members.every(({ id }) => made.has(id)) &&
    key.membershipRevision === revision &&
    !senderKeyNeedsRotation(key)
  );
}

/** Hands a key that stays in use to those who still lack it. */
async function completeKey(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  own: OwnSenderKey,
  { members, others, portableHistory }: Audience,
): Promise<CurrentSenderKey> {
  const lacking = new Set([
    ...(own.undelivered ?? []),
    ...(await findMembersWithChangedIdentity(userId, others)),
    ...(portableHistory && !own.portableHistory ? idsOf(others) : []),
  ]);
  // Nothing can be sealed for whoever has published no keys.
  const reachable = members.filter(({ id, ratchetReady }) => lacking.has(id) && ratchetReady);
  const unready = members.filter(({ id, ratchetReady }) => lacking.has(id) && !ratchetReady);
  if (reachable.length === 0) {
    return { key: { ...own, undelivered: idsOf(unready) }, identityChanged: [] };
  }
  const { blocked, identityChanged } = await distributeSenderKey(
    keys,
    userId,
    dialogId,
    own,
    reachable,
  );
  const key = { ...own, portableHistory, undelivered: [...blocked, ...idsOf(unready)] };
  return { key, identityChanged };
}

async function replaceKey(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  replaced: OwnSenderKey | null | undefined,
  { members, others, revision, portableHistory }: Audience,
): Promise<CurrentSenderKey> {
  const created = await createSenderKey(String(dialogId), userId);
  const notReady = idsOf(others.filter(({ ratchetReady }) => !ratchetReady));
  const ready = others.filter(({ ratchetReady }) => ratchetReady);
  const { delivered, blocked, identityChanged, unanswered } = await distributeSenderKey(
    keys,
    userId,
    dialogId,
    created,
    ready,
  );
  if (others.length > 0 && !delivered.some((id) => id !== userId)) {
    if (unanswered !== null && identityChanged.length === 0) throw unanswered;
    throw nobodyReached(notReady, identityChanged);
  }
  const key: OwnSenderKey = {
    ...created,
    portableHistory,
    memberIds: idsOf(members),
    membershipRevision: revision,
    undelivered: [...blocked, ...notReady],
    earlier: withReplaced(replaced),
  };
  return { key, identityChanged };
}

function withReplaced(replaced: OwnSenderKey | null | undefined): OwnSenderKey['earlier'] {
  if (!replaced?.memberIds) return undefined;
  const { distributionId, memberIds, earlier = [] } = replaced;
  return [{ distributionId, memberIds }, ...earlier].slice(0, KEPT_AUDIENCES);
}

/**
 * The account's key of a group, known to everybody who may have it. Part of a key exchange. Whoever uses the
 * key saves it: that writes all keys of the group, and once is enough.
 */
async function ensureOwnSenderKey(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
): Promise<CurrentSenderKey> {
  const security = await getGroupSecurity(dialogId);
  if (security.level !== 'senderkey') {
    throw new GroupKeyError('This conversation is not sender-key encrypted', 'GROUP_NOT_ENCRYPTED');
  }
  const membership = await agreeOnMembership(userId, dialogId, security);
  const audience = audienceOf(userId, security, membership);
  const own = (await loadGroupState(userId, dialogId))?.own;
  return own && isMadeFor(own, audience)
    ? completeKey(keys, userId, dialogId, own, audience)
    : replaceKey(keys, userId, dialogId, own, audience);
}

function nobodyReached(notReady: number[], identityChanged: number[]): GroupKeyError {
  if (notReady.length > 0 && identityChanged.length === 0) {
    return new GroupKeyError(
      translate('{0} member(s) have not finished setting up encryption', [notReady.length]),
      'GROUP_MEMBERS_NOT_READY',
    );
  }
  if (identityChanged.length > 0) {
    return new GroupKeyError(
      translate(
        '{0} member(s) changed their security code. Confirm the new code above — then this group can keep going.',
        [identityChanged.length],
      ),
      'GROUP_MEMBER_IDENTITY_CHANGED',
      identityChanged,
    );
  }
  return new GroupKeyError(
    text(
      'Nobody else in this group could receive the new encryption key yet. Try again in a moment.',
    ),
    'GROUP_DISTRIBUTION_FAILED',
  );
}

/** `isQueued`: the message leaves through the outbox. */
export function encryptGroupMessage(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  plaintext: string,
  { isQueued = false }: { isQueued?: boolean } = {},
): Promise<GroupMessage> {
  return withKeyExchange(userId, dialogId, async () => {
    const current = await ensureOwnSenderKey(keys, userId, dialogId);
    const { key, envelope } = await withGroupLock(userId, dialogId, async () => {
      const stored = (await loadGroupState(userId, dialogId))?.own;
      const sealed = await senderKeyEncrypt(inStep(current.key, stored), utf8Encode(plaintext));
      // Saved before anybody sees the envelope: a key must never encrypt a second message, not even after a power
      // cut. What is queued goes to the disk later, together with this.
      const durability = isQueued ? 'default' : 'strict';
      await saveOwnSenderKey(userId, dialogId, sealed.key, { durability });
      return sealed;
    });
    return {
      wire: JSON.stringify(envelope),
      skippedUserIds: (key.undelivered ?? []).filter((id) => id !== userId),
      skippedBecauseIdentityChanged: current.identityChanged,
    };
  });
}

/** Tabs with an earlier version of the app know the group's lock alone, and may have used the key meanwhile. */
function inStep(key: OwnSenderKey, stored: OwnSenderKey | null | undefined): OwnSenderKey {
  if (stored?.distributionId !== key.distributionId) return key;
  return { ...key, chainKey: stored.chainKey, iteration: stored.iteration };
}
