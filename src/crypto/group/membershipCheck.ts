import type { GroupSecurity } from '@/contract/encryption';
import { getGroupSecurity } from '@/crypto/keyServer';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { toast } from '@/ui/overlays/toast';
import { loadGroupState, saveIsClosed, saveSeenMembership, withGroupLock } from './groupStateStore';
import {
  type GroupMembership,
  type MembershipOptions,
  verifyGroupMembership,
} from './membershipChain';

/** Who may have the account's keys, held against what this device has seen before. */
export async function checkGroupMembership(
  userId: number,
  dialogId: number,
  { members }: GroupSecurity,
  options: Pick<MembershipOptions, 'includeHistory'> = {},
): Promise<GroupMembership> {
  const seen = (await loadGroupState(userId, dialogId))?.seenMembership;
  const membership = await verifyGroupMembership(userId, dialogId, members, { ...options, seen });
  if (membership.verified && membership.seen.hash !== seen?.hash) {
    const latest = membership.seen;
    await withGroupLock(userId, dialogId, () => saveSeenMembership(userId, dialogId, latest));
  }
  return membership;
}

const isCalledOpen = ({ isPublic, joinPolicy }: GroupSecurity) => isPublic && joinPolicy === 'open';

/**
 * Whether people who join need no admin. Only the server says so, and it could open any group for itself: one that
 * was closed before is open only on the device of the admin who has opened it.
 */
export async function isOpenToAll(
  userId: number,
  dialogId: number,
  security: GroupSecurity,
): Promise<boolean> {
  const wasClosed = (await loadGroupState(userId, dialogId))?.isClosed;
  if (isCalledOpen(security)) return !wasClosed;
  if (!wasClosed) await withGroupLock(userId, dialogId, () => saveIsClosed(userId, dialogId, true));
  return false;
}

/** Whom the server lists though no admin has let them in. They get no keys. */
export async function findUnsignedMembers(userId: number, dialogId: number): Promise<number[]> {
  const security = await getGroupSecurity(dialogId);
  if (security.level !== 'senderkey' || (await isOpenToAll(userId, dialogId, security))) return [];
  const membership = await checkGroupMembership(userId, dialogId, security);
  return membership.verified ? membership.unauthorisedRosterIds : [];
}

const announced = new Map<string, string>();

/** Once for the same people: each further message would say it again. */
export function announceUnsignedMembers(
  userId: number,
  dialogId: number,
  ids: readonly number[],
): void {
  const group = `${userId}:${dialogId}`;
  const people = ids.join();
  if (ids.length === 0 || announced.get(group) === people) return;
  announced.set(group, people);
  toast.warning(
    text('Not everybody in this group is approved'),
    translate(
      'The server lists {0} member(s) whom no admin has approved. They cannot read your messages. An admin can add them again or remove them.',
      [ids.length],
    ),
  );
}
