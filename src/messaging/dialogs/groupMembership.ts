import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { GroupRole, JoinPolicy, NewGroup } from '@/contract/groups';
import { saveIsClosed, withGroupLock } from '@/crypto/group/groupStateStore';
import {
  type PublishResult,
  publishGroupState,
  publishGroupStateAfterChange,
  type RosterChange,
} from '@/crypto/group/membershipPublishing';
import {
  addGroupMember,
  changeMemberRole,
  createGroup,
  removeGroupMember,
  updateGroupSettings,
} from '@/messaging/api/groups';
import { rosterQuery } from '@/messaging/api/queries';
import { toast } from '@/ui/overlays/toast';

type Person = { id: number; username: string };

/** Creates a group and signs who is in it. Gives the id of the conversation. */
export async function startGroup(
  userId: number,
  group: Omit<NewGroup, 'participantUsernames'>,
  others: readonly Person[],
): Promise<number> {
  const participantUsernames = others.map(({ username }) => username);
  const { id: dialogId } = await createGroup({ ...group, participantUsernames });
  if (!group.isPublic) {
    // Before anything is written there: a server that calls the group open later lets nobody in.
    const note = withGroupLock(userId, dialogId, () => saveIsClosed(userId, dialogId, true));
    // The group is there, whether or not this device can remember that.
    await note.catch(() => undefined);
  }
  const members = [userId, ...others.map(({ id }) => id)];
  const signed = await publishGroupState(userId, dialogId, { members, admins: [userId] });
  if (!signed.published && signed.reason === 'error') {
    toast.error('Group created, but its signed membership record could not be published yet');
  }
  await queryClient.invalidateQueries({ queryKey: queryKeys.dialogs });
  return dialogId;
}

/** To other devices a closed group stays closed: it is the server that tells them of the change. */
export async function changeJoinPolicy(userId: number, dialogId: number, joinPolicy: JoinPolicy) {
  await updateGroupSettings(dialogId, { joinPolicy });
  const isClosed = joinPolicy !== 'open';
  await withGroupLock(userId, dialogId, () => saveIsClosed(userId, dialogId, isClosed));
}

function warnIfUnsigned(signed: PublishResult): void {
  if (signed.published || (signed.reason !== 'error' && signed.reason !== 'conflict')) return;
  toast.error(
    'Signed membership record not updated',
    'Other members may refuse to send until an admin retries.',
  );
}

async function sign(
  userId: number,
  dialogId: number,
  change: RosterChange,
): Promise<PublishResult> {
  // Without the list, the signed history says who is in the group.
  const answer = await queryClient.fetchQuery(rosterQuery(dialogId)).catch(() => []);
  const roster = Array.isArray(answer) ? answer : answer.members;
  return publishGroupStateAfterChange(userId, dialogId, roster, change);
}

function refreshGroup(dialogId: number): Promise<unknown> {
  const keys = [queryKeys.groupMembers(dialogId), queryKeys.dialog(dialogId), queryKeys.dialogs];
  return Promise.all(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
}

/** Signed first: a member whom no admin has signed would get no keys. */
export async function addMember(userId: number, dialogId: number, { id, username }: Person) {
  warnIfUnsigned(await sign(userId, dialogId, { kind: 'add', memberId: id }));
  try {
    await addGroupMember(dialogId, { username });
  } catch (error) {
    void sign(userId, dialogId, { kind: 'remove', memberId: id }).catch(() => undefined);
    throw error;
  }
  await refreshGroup(dialogId);
}

/** Without anybody but oneself to remove, this is leaving, which an admin's device signs later. */
export async function removeMember(userId: number, dialogId: number, memberId: number) {
  await removeGroupMember(dialogId, memberId);
  if (memberId !== userId) {
    warnIfUnsigned(await sign(userId, dialogId, { kind: 'remove', memberId }));
  }
  await refreshGroup(dialogId);
}

export async function changeRole(
  userId: number,
  dialogId: number,
  memberId: number,
  role: Exclude<GroupRole, 'owner'>,
) {
  await changeMemberRole(dialogId, memberId, role);
  warnIfUnsigned(await sign(userId, dialogId, { kind: 'role', memberId, role }));
  await refreshGroup(dialogId);
}
