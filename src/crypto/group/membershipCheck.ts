import type { GroupSecurity } from '@/crypto/keyServer';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { toast } from '@/ui/toast';
import { loadGroupState, saveSeenMembership } from './groupStateStore';
import {
  type GroupMembership,
  type MembershipOptions,
  verifyGroupMembership,
} from './membershipChain';

/** Who may have the account's keys, held against what this device has seen before. Needs the group's lock. */
export async function checkGroupMembership(
  userId: number,
  dialogId: number,
  { members }: GroupSecurity,
  options: Pick<MembershipOptions, 'includeHistory'> = {},
): Promise<GroupMembership> {
  const seen = (await loadGroupState(userId, dialogId))?.seenMembership;
  const membership = await verifyGroupMembership(userId, dialogId, members, { ...options, seen });
  if (membership.verified && membership.seen.hash !== seen?.hash) {
    await saveSeenMembership(userId, dialogId, membership.seen);
  }
  return membership;
}

const announced = new Map<string, string>();

/** Once for the same people: each further message would say it again. */
export function announceUnsignedMembers(
  userId: number,
  dialogId: number,
  { isPublic, joinPolicy }: GroupSecurity,
  ids: readonly number[],
): void {
  const group = `${userId}:${dialogId}`;
  const people = ids.join();
  // Whoever joins an open group is signed in by the next admin who comes by.
  const isOpen = isPublic && joinPolicy === 'open';
  if (ids.length === 0 || isOpen || announced.get(group) === people) return;
  announced.set(group, people);
  toast.warning(
    text('Not everybody in this group is approved'),
    translate(
      'The server lists {0} member(s) whom no admin has approved. They cannot read your messages. An admin can add them again or remove them.',
      [ids.length],
    ),
  );
}
