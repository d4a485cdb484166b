/*
 * Moves people into and out of groups and records it in the member log. Entering and leaving both
 * end in announceMembership, which stamps the dialog, writes the log entry and sends the news, so
 * it has to run after the member rows have changed. Restrictions are set aside on leaving and put
 * back on entering.
 */
import type { MembershipChange } from '../../../src/contract/events.ts';
import {
  type DialogRow,
  memberIdsOf,
  membersOf,
  removeMember,
  saveDialog,
  whenDialogDeleted,
} from '../../rows/conversations.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';
import { tellOfDialog } from '../dialogs/dialogNews.ts';
import { addMember } from '../dialogs/newDialogs.ts';
import { settleRequest } from './joinRequests.ts';
import { keepRestrictions, restoreRestrictions } from './restrictions.ts';

interface MemberLogRow {
  id: number;
  dialogId: number;
  event: string;
  userId: number;
  actorId: number;
  createdAt: string;
}

export const memberLogTable = defineTable<MemberLogRow>('memberLog');
export const byDialog: Index<MemberLogRow> = (entry) => entry.dialogId;

export function logMemberEvent(
  world: World,
  dialogId: number,
  event: string,
  userId: number,
  actorId: number,
): void {
  const table = world.table(memberLogTable);
  const id = table.nextId();
  table.set(id, { id, dialogId, event, userId, actorId, createdAt: world.isoNow() });
}

function announceMembership(
  world: World,
  dialog: DialogRow,
  action: MembershipChange['action'],
  userId: number,
  actorId: number,
): void {
  dialog.membershipChangedAt = world.isoNow();
  saveDialog(world, dialog);
  logMemberEvent(world, dialog.id, action, userId, actorId);
  // Somebody who has just left is no longer among the members, so they are added by hand to hear
  // of it. For somebody who has just entered, the set keeps the one entry.
  const audience = new Set(memberIdsOf(world, dialog.id)).add(userId);
  world.hub.toUsers(audience, 'group_membership_changed', {
    dialogId: dialog.id,
    participantCount: membersOf(world, dialog.id).length,
    action,
    affectedUserId: userId,
  });
  tellOfDialog(world, dialog.id, `member.${action}`, audience);
}

/** Does nothing for somebody who is a member already. */
export function enterGroup(world: World, dialog: DialogRow, userId: number, actorId: number): void {
  if (memberIdsOf(world, dialog.id).includes(userId)) return;
  // The member row has to exist first, because restoreRestrictions writes onto it and does nothing
  // without it.
  addMember(world, dialog, userId);
  restoreRestrictions(world, dialog.id, userId);
  settleRequest(world, dialog.id, userId);
  world.hub.toUser(userId, 'added_to_group', { dialogId: dialog.id });
  // The log and the news tell the two cases apart by the actor: user 5 entering by their own act
  // is 'joined', user 5 let in by user 9 is 'added'.
  announceMembership(world, dialog, userId === actorId ? 'joined' : 'added', userId, actorId);
}

export function leaveGroup(world: World, dialog: DialogRow, userId: number, actorId: number): void {
  // After removeMember there would be no member row left to copy from, and keepRestrictions would
  // return without saving.
  keepRestrictions(world, dialog.id, userId);
  removeMember(world, dialog.id, userId);
  world.hub.toUser(userId, 'removed_from_group', { dialogId: dialog.id });
  announceMembership(world, dialog, userId === actorId ? 'left' : 'removed', userId, actorId);
}

whenDialogDeleted((world, dialogId) => {
  world.table(memberLogTable).deleteWhere((entry) => entry.dialogId === dialogId);
});
