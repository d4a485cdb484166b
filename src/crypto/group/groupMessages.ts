import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { utf8Encode } from '@/lib/bytes';
import { strictGroupVerification } from '../buildSettings';
import type { OwnIdentity } from '../direct/handshake';
import { useE2eeStore } from '../identity/e2eeStore';
import { type GroupSecurity, getGroupSecurity } from '../keyServer';
import { GroupKeyError } from './groupKeyError';
import { announceUnsignedMembers, checkGroupMembership } from './groupMembership';
import { loadGroupState, saveOwnSenderKey, withGroupLock } from './groupStateStore';
import { type GroupMembership, noVerifiedHistory } from './membershipChain';
import { membershipTime, reconcileGroupStateOnce } from './membershipPublishing';
import { GroupStateError } from './membershipState';
import {
  createSenderKey,
  type OwnSenderKey,
  senderKeyEncrypt,
  senderKeyNeedsRotation,
} from './senderKey';
import { distributeSenderKey, findMembersWithChangedIdentity } from './senderKeyDistribution';

export interface GroupMessage {
  /** The message's `content`. */
  wire: string;
  /** Members who still lack the account's key. */
  skippedUserIds: number[];
  skippedBecauseIdentityChanged: number[];
}

export interface CurrentSenderKey {
  key: OwnSenderKey;
  identityChanged: number[];
  notReady: number[];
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
  let membership: GroupMembership | null;
  try {
    membership = await check();
  } catch (error) {
    const isFirst = error instanceof GroupStateError && error.code === 'GROUP_STATE_EMPTY_CHAIN';
    if (!isAdmin || !isFirst) throw error;
    membership = null;
  }
  if (membership?.verified && membership.unauthorisedRosterIds.length === 0) {
    reconcileGroupStateOnce(userId, dialogId, security);
  } else if (isAdmin) {
    await reconcileGroupStateOnce(userId, dialogId, security);
    membership = await check();
  }
  if (membership?.verified) {
    announceUnsignedMembers(userId, dialogId, security, membership.unauthorisedRosterIds);
  }
  if (!membership?.verified && (membership === null || strictGroupVerification)) {
    throw new GroupKeyError(noVerifiedHistory().message, 'GROUP_STATE_UNVERIFIED');
  }
  return membership;
}

function wasMadeFor(key: OwnSenderKey, memberIds: readonly number[], revision: number | null) {
  return (
    key.memberIds?.length === memberIds.length &&
    key.memberIds.every((id) => memberIds.includes(id)) &&
    key.membershipRevision === revision &&
    !senderKeyNeedsRotation(key)
  );
}

/** The account's key of a group, known to everybody who may have it. Needs the group's lock. */
export async function ensureOwnSenderKey(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
): Promise<CurrentSenderKey> {
  const security = await getGroupSecurity(dialogId);
  if (security.level !== 'senderkey') {
    throw new GroupKeyError('This conversation is not sender-key encrypted', 'GROUP_NOT_ENCRYPTED');
  }
  const membership = await agreeOnMembership(userId, dialogId, security);
  const confirmed = new Set(membership.members);
  const allowed = security.members.filter(({ id }) => confirmed.has(id));
  const memberIds = allowed.map(({ id }) => id);
  const others = memberIds.filter((id) => id !== userId);
  const identityKeys = new Map(allowed.map(({ id, identityKey }) => [id, identityKey]));
  const pqPublicKeys = new Map(allowed.map(({ id, pqPublicKey }) => [id, pqPublicKey]));
  const unready = new Set(allowed.filter((each) => !each.ratchetReady).map(({ id }) => id));
  const portableHistory = useE2eeStore.getState().pqPublicKeyB64 !== null;
  const revision = membershipTime(security.membershipChangedAt);
  const distribute = (key: OwnSenderKey, recipientIds: number[]) =>
    distributeSenderKey(keys, userId, dialogId, key, recipientIds, identityKeys, pqPublicKeys);

  const own = (await loadGroupState(userId, dialogId))?.own;
  if (own && wasMadeFor(own, memberIds, revision)) {
    const undelivered = own.undelivered ?? [];
    const lacking = new Set([
      ...undelivered.filter((id) => confirmed.has(id)),
      ...(await findMembersWithChangedIdentity(userId, memberIds, identityKeys)),
      ...(portableHistory && !own.portableHistory ? others : []),
    ]);
    const reachable = [...lacking].filter((id) => !unready.has(id));
    const unreachable = [...lacking].filter((id) => unready.has(id));
    if (reachable.length === 0) {
      const key = { ...own, undelivered: unreachable };
      if (undelivered.length !== unreachable.length) await saveOwnSenderKey(userId, dialogId, key);
      return { key, identityChanged: [], notReady: [] };
    }
    const { blocked, identityChanged } = await distribute(own, reachable);
    const key = { ...own, portableHistory, undelivered: [...blocked, ...unreachable] };
    await saveOwnSenderKey(userId, dialogId, key);
    return { key, identityChanged, notReady: [] };
  }

  const created = await createSenderKey(String(dialogId), userId);
  const notReady = others.filter((id) => unready.has(id));
  const ready = memberIds.filter((id) => id === userId || !unready.has(id));
  const { delivered, blocked, identityChanged } = await distribute(created, ready);
  if (others.length > 0 && !delivered.some((id) => id !== userId)) {
    throw nobodyReached(notReady, identityChanged);
  }
  const key: OwnSenderKey = {
    ...created,
    portableHistory,
    memberIds,
    membershipRevision: revision,
    undelivered: [...new Set([...blocked, ...notReady])],
  };
  await saveOwnSenderKey(userId, dialogId, key);
  return { key, identityChanged, notReady };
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

export function encryptGroupMessage(
  keys: OwnIdentity,
  userId: number,
  dialogId: number,
  plaintext: string,
): Promise<GroupMessage> {
  return withGroupLock(userId, dialogId, async () => {
    const current = await ensureOwnSenderKey(keys, userId, dialogId);
    const { key, envelope } = await senderKeyEncrypt(current.key, utf8Encode(plaintext));
    // Saved before anybody sees the envelope: a key must never encrypt a second message.
    await saveOwnSenderKey(userId, dialogId, key);
    return {
      wire: JSON.stringify(envelope),
      skippedUserIds: (key.undelivered ?? []).filter((id) => id !== userId),
      skippedBecauseIdentityChanged: current.identityChanged,
    };
  });
}
