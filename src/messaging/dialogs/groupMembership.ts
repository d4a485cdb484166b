import { askAgain } from '@/api/askAgain';
import type { DialogInfoChange } from '@/contract/dialogs';
import type { GroupRole, JoinPolicy, NewGroup } from '@/contract/groups';
import { saveIsClosed, saveSeenMembership, withGroupLock } from '@/crypto/group/groupStateStore';
import { chosenMembership } from '@/crypto/protocol/group/membershipState';
import { dialogChanged, dialogListChanged } from '@/messaging/api/dialogChanged';
import { getDialog, updateDialogInfo } from '@/messaging/api/dialogs';
import {
  addGroupMember,
  changeMemberRole,
  getGroupRoster,
  membersOf,
  removeGroupMember,
  reviewJoinRequest,
  updateGroupSettings,
} from '@/messaging/api/groups';
import { searchUsers } from '@/messaging/api/people';
import { noteReaders } from '@/messaging/guards/audience';
import { requireSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { createGroupOnce } from './createRoom';
import { signMembership, signNewGroup, signOrWarn, warnOfMissingSignature } from './signMembership';

type Person = { id: number; username: string };

/** Creates a group and signs who is in it. Gives the id of the conversation. */
export async function startGroup(
  userId: number,
  group: Omit<NewGroup, 'participantUsernames'>,
  others: readonly Person[],
): Promise<number> {
  const participantUsernames = others.map(({ username }) => username);
  const dialogId = await createGroupOnce(userId, { ...group, participantUsernames });
  await noteReaders(userId, { dialogId, dialogType: 'group' });
  const members = [userId, ...others.map(({ id }) => id)];
  if (!group.isPublic) {
    // Before anything is signed or written there: a server that calls the group open, or lists others, lets nobody in.
    const note = withGroupLock(userId, dialogId, async () => {
      await saveIsClosed(userId, dialogId, true);
      await saveSeenMembership(userId, dialogId, chosenMembership(members));
    });
    // The group is there, whether or not this device can remember that.
    await note.catch(() => undefined);
  }
  try {
    await signNewGroup(userId, dialogId, members);
  } catch {
    requireSession(userId);
    toast.error('Group created, but its signed membership record could not be published yet');
  }
  await dialogListChanged();
  return dialogId;
}

/**
 * People join by themselves only where a group is public and open to all. Noted after one of the two alone, the server
 * could claim the other. To other devices a closed group stays closed: it is the server that tells them of the change.
 */
function noteAccess(userId: number, dialogId: number, isOpen: boolean): Promise<void> {
  return withGroupLock(userId, dialogId, () => saveIsClosed(userId, dialogId, !isOpen));
}

export async function changeJoinPolicy(userId: number, dialogId: number, joinPolicy: JoinPolicy) {
  await updateGroupSettings(dialogId, { joinPolicy });
  const read = () => askAgain(() => getDialog(dialogId)).catch(() => null);
  await noteAccess(userId, dialogId, joinPolicy === 'open' && (await read())?.isPublic === true);
}

/** Changes what a group or channel tells of itself; whatever is absent stays as it is. */
export async function changeGroupInfo(userId: number, dialogId: number, change: DialogInfoChange) {
  await updateDialogInfo(dialogId, change);
  if (change.isPublic === undefined) return;
  const isForAll = async () => {
    const roster = await askAgain(() => getGroupRoster(dialogId)).catch(() => []);
    return !Array.isArray(roster) && roster.settings.joinPolicy === 'open';
  };
  await noteAccess(userId, dialogId, change.isPublic && (await isForAll()));
}

/**
 * Signed first: a member whom no admin has signed would get no keys. What the server refuses is taken back only if
 * this device has just signed it and the person is not in: another admin may have been faster.
 */
async function letIn<Answer>(
  userId: number,
  dialogId: number,
  memberId: number,
  ask: () => Promise<Answer>,
): Promise<Answer> {
  const isNew = await signMembership(userId, dialogId, { kind: 'add', memberId });
  requireSession(userId);
  let answer: Answer;
  try {
    answer = await ask();
  } catch (error) {
    const takeBack = async () => {
      const members = membersOf(await getGroupRoster(dialogId));
      if (members.some(({ id }) => id === memberId)) return;
      requireSession(userId);
      await signMembership(userId, dialogId, { kind: 'remove', memberId });
    };
    if (isNew) void takeBack().catch(() => undefined);
    throw error;
  }
  // Whoever had just left was still signed, and another device may have noticed that meanwhile.
  if (!isNew) await signOrWarn(userId, dialogId, { kind: 'add', memberId });
  return answer;
}

const isCalled = (name: string) => {
  const wanted = name.toLowerCase();
  return ({ username }: { username: string }) => username.toLowerCase() === wanted;
};

/**
 * Nobody else would sign for somebody whose id became known only when the server had added them. When that fails, the
 * same press does it again: whoever is in already is added by the server once more.
 */
async function signAdded(userId: number, dialogId: number, username: string): Promise<void> {
  // Not through the query, which may still be waiting for the list from before.
  const roster = await askAgain(() => getGroupRoster(dialogId));
  const added = membersOf(roster).find(isCalled(username));
  requireSession(userId);
  if (added === undefined) warnOfMissingSignature();
  else await signMembership(userId, dialogId, { kind: 'add', memberId: added.id });
}

/** Somebody who is known by name alone is looked for first. */
export async function addMember(
  userId: number,
  dialogId: number,
  { id, username }: Pick<Person, 'username'> & Partial<Person>,
) {
  const find = async () => (await searchUsers(username)).find(isCalled(username))?.id;
  const memberId = id ?? (await find().catch(() => undefined));
  requireSession(userId);
  const ask = () => addGroupMember(dialogId, { username });
  const { participantCount } = await (memberId === undefined
    ? ask()
    : letIn(userId, dialogId, memberId, ask));
  try {
    if (memberId === undefined) await signAdded(userId, dialogId, username);
  } finally {
    await dialogChanged(dialogId, { participantCount });
  }
}

export async function approveRequest(userId: number, dialogId: number, memberId: number) {
  await letIn(userId, dialogId, memberId, () => reviewJoinRequest(dialogId, memberId, 'approve'));
  await dialogChanged(dialogId);
}

export async function declineRequest(dialogId: number, memberId: number) {
  await reviewJoinRequest(dialogId, memberId, 'reject');
  await dialogChanged(dialogId);
}

export async function removeMember(userId: number, dialogId: number, memberId: number) {
  await removeGroupMember(dialogId, memberId);
  requireSession(userId);
  await signOrWarn(userId, dialogId, { kind: 'remove', memberId });
  await dialogChanged(dialogId);
}

export async function changeRole(
  userId: number,
  dialogId: number,
  memberId: number,
  role: Exclude<GroupRole, 'owner'>,
) {
  await changeMemberRole(dialogId, memberId, role);
  try {
    await signMembership(userId, dialogId, { kind: 'role', memberId, role });
  } catch (error) {
    requireSession(userId);
    // Admins whom nobody has signed can let nobody in, and no device would sign them later.
    const before = role === 'admin' ? 'member' : 'admin';
    await changeMemberRole(dialogId, memberId, before).catch(warnOfMissingSignature);
    throw error;
  } finally {
    await dialogChanged(dialogId);
  }
}
