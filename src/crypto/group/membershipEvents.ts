import type { MembershipChange } from '@/contract/events';
import { getGroupSecurity } from '@/crypto/keyServer';
import {
  deleteGroupKeys,
  loadGroupState,
  removeGroupReceiver,
  saveOwnSenderKey,
  withGroupLock,
  withKeyExchange,
} from './groupStateStore';
import { isOpenToAll } from './membershipCheck';
import { reconcileGroupState } from './membershipPublishing';

type GroupMembershipEvent = Omit<MembershipChange, 'participantCount'>;

/** The last event of each group that still waits for its turn, or has it. */
const newest = new Map<string, GroupMembershipEvent>();

const hasGone = (action: MembershipChange['action']) => action === 'removed' || action === 'left';

async function followMembership(
  userId: number,
  { dialogId, action, affectedUserId }: GroupMembershipEvent,
  isNewest: () => boolean,
): Promise<void> {
  const isGone = hasGone(action);
  if (isGone && affectedUserId === userId) {
    return withGroupLock(userId, dialogId, () => deleteGroupKeys(userId, dialogId));
  }
  await withGroupLock(userId, dialogId, async () => {
    if (isGone) await removeGroupReceiver(userId, dialogId, affectedUserId);
    const own = (await loadGroupState(userId, dialogId))?.own;
    // The next message makes a new key, for those who belong to the group by then.
    if (own) await saveOwnSenderKey(userId, dialogId, { ...own, createdAt: 0 });
  });
  // Where many people come at once, messages would wait until the server had been asked about each of them.
  if (!isNewest()) return;
  const security = await getGroupSecurity(dialogId);
  if (security.level !== 'senderkey') return;
  const openJoin = await isOpenToAll(userId, dialogId, security);
  await reconcileGroupState(userId, dialogId, security.members, { openJoin });
}

/** Never fails. */
export async function handleGroupMembershipEvent(
  userId: number,
  event: GroupMembershipEvent,
): Promise<void> {
  const { dialogId } = event;
  const group = `${userId}:${dialogId}`;
  newest.set(group, event);
  const isNewest = () => newest.get(group) === event;
  await withKeyExchange(userId, dialogId, () => followMembership(userId, event, isNewest)).catch(
    () => undefined,
  );
  if (isNewest()) newest.delete(group);
}
