/*
 * Sends the requests about groups and channels: creating them, their members, roles, restrictions,
 * settings, log and requests to join. Changes to what already exists go through one of the two
 * repeat helpers, while creating is asked for once, as a repeat could leave two groups. The roster
 * comes in two shapes, which membersOf evens out for those who only read it.
 */
import { answerField } from '@/api/answerField';
import { repeatIfLost, repeatRemoval } from '@/api/askAgain';
import { apiDelete, apiGet, apiPatch, apiPost } from '@/api/client';
import type { JoinAnswer } from '@/contract/dialogs';
import type {
  GroupMember,
  GroupRole,
  GroupRoster,
  GroupSettings,
  JoinRequest,
  MemberLogEntry,
  MemberRestrictions,
  NewChannel,
  NewGroup,
} from '@/contract/groups';

const CHAT = '/api/chat';
/**
 * The member log and the requests to join are found under this path, the members and settings
 * under groups, all with the same dialogId.
 */
const DIALOGS = `${CHAT}/dialogs`;

export function createGroup(body: NewGroup): Promise<{ id: number }> {
  return apiPost(`${CHAT}/groups`, body);
}

export function createChannel(body: NewChannel): Promise<{ id: number }> {
  return apiPost(`${CHAT}/channels`, body);
}

export function joinChannel(dialogId: number): Promise<JoinAnswer> {
  return repeatIfLost(() => apiPost(`${CHAT}/channels/${dialogId}/join`));
}

export function getGroupRoster(dialogId: number): Promise<GroupRoster> {
  return apiGet(`${CHAT}/groups/${dialogId}/members`);
}

/**
 * The roster is either a bare array or an object with a members field. Whoever writes a changed
 * roster back to the cache must keep the shape it had, as this gives only the members.
 */
export const membersOf = (roster: GroupRoster): GroupMember[] =>
  Array.isArray(roster) ? roster : roster.members;

export function addGroupMember(
  dialogId: number,
  body: { username: string },
): Promise<{ participantCount: number }> {
  // The count in the answer fits the known change that dialogChanged takes, so it can be shown
  // before anything is read again.
  return repeatIfLost(() => apiPost(`${CHAT}/groups/${dialogId}/members`, body));
}

/** Removing oneself leaves the group. */
export function removeGroupMember(dialogId: number, userId: number): Promise<unknown> {
  return repeatRemoval(() => apiDelete(`${CHAT}/groups/${dialogId}/members/${userId}`));
}

export function changeMemberRole(
  dialogId: number,
  userId: number,
  role: Exclude<GroupRole, 'owner'>,
): Promise<unknown> {
  return repeatIfLost(() => apiPatch(`${CHAT}/groups/${dialogId}/members/${userId}`, { role }));
}

export function updateMemberRestrictions(
  dialogId: number,
  userId: number,
  body: MemberRestrictions,
): Promise<unknown> {
  return repeatIfLost(() =>
    apiPatch(`${CHAT}/groups/${dialogId}/members/${userId}/restrictions`, body),
  );
}

/**
 * The available permissions come with the settings but cannot be sent back, which the type
 * enforces.
 */
export function updateGroupSettings(
  dialogId: number,
  body: Partial<Omit<GroupSettings, 'availablePermissions'>>,
): Promise<unknown> {
  return repeatIfLost(() => apiPatch(`${CHAT}/groups/${dialogId}/settings`, body));
}

/**
 * The limit of 100 holds only where none is given; memberLogQuery asks for 150.
 */
export function getMemberLog(dialogId: number, limit = 100): Promise<MemberLogEntry[]> {
  return answerField(apiGet(`${DIALOGS}/${dialogId}/member-log?limit=${limit}`), 'entries');
}

export function getJoinRequests(dialogId: number): Promise<JoinRequest[]> {
  return answerField(apiGet(`${DIALOGS}/${dialogId}/join-requests`), 'requests');
}

export function reviewJoinRequest(
  dialogId: number,
  requestId: number,
  action: 'approve' | 'reject',
): Promise<unknown> {
  // Goes through repeatRemoval although it is a PATCH, for approving as well as rejecting, unlike
  // the other PATCH requests here.
  return repeatRemoval(() =>
    apiPatch(`${DIALOGS}/${dialogId}/join-requests/${requestId}`, { action }),
  );
}
