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

const hasGone = (action: MembershipChange['action']) => action === 'removed' || action === 'left';

async function followMembership(
  userId: number,
  { dialogId, action, affectedUserId }: GroupMembershipEvent,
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
  await withKeyExchange(userId, event.dialogId, () => followMembership(userId, event)).catch(
    () => undefined,
  );
}
