import type { GroupSecurity } from '@/contract/encryption';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { toast } from '@/ui/overlays/toast';
import { loadGroupState, saveIsClosed, saveSeenMembership, withGroupLock } from './groupStateStore';
import {
  type GroupMembership,
  type MembershipOptions,
  verifyGroupMembership,
} from './membershipChain';
import { GroupStateError } from './membershipState';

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
 * Whether people who join need no admin. Only the server says so, and it could open any group for itself:
 * where it said otherwise before, an admin decides.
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

/** What somebody sends sooner was on its way already, and answers nothing. */
const TIME_TO_READ = 3000;
const askedAt = new Map<string, number>();

/**
 * Before anybody is let in who joined a group that was closed, an admin reads what that means. Sending again
 * lets them in.
 */
export async function confirmOpening(
  userId: number,
  dialogId: number,
  security: GroupSecurity,
): Promise<boolean> {
  if (!isCalledOpen(security)) return false;
  const group = `${userId}:${dialogId}`;
  const asked = askedAt.get(group) ?? Date.now();
  if (Date.now() - asked >= TIME_TO_READ) {
    askedAt.delete(group);
    await withGroupLock(userId, dialogId, () => saveIsClosed(userId, dialogId, false));
    return true;
  }
  askedAt.set(group, asked);
  throw new GroupStateError(
    text(
      'Anybody can join this group now, and reads what is written from then on. Send again if that is meant to be.',
    ),
    'GROUP_STATE_OPENED',
  );
}

const announced = new Map<string, string>();

/** Once for the same people: each further message would say it again. */
export function announceUnsignedMembers(
  userId: number,
  dialogId: number,
  security: GroupSecurity,
  ids: readonly number[],
): void {
  const group = `${userId}:${dialogId}`;
  const people = ids.join();
  // Whoever joins an open group is signed in by the next admin who comes by.
  if (ids.length === 0 || isCalledOpen(security) || announced.get(group) === people) return;
  announced.set(group, people);
  toast.warning(
    text('Not everybody in this group is approved'),
    translate(
      'The server lists {0} member(s) whom no admin has approved. They cannot read your messages. An admin can add them again or remove them.',
      [ids.length],
    ),
  );
}
