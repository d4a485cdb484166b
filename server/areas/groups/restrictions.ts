/*
 * Remembers what a member was forbidden while they are out of a group, so that leaving is no way
 * round a mute. leaveGroup saves the row and enterGroup lays it over the new member row. The row
 * is not removed on return; the next leaving overwrites it, and it goes with the dialog or the
 * account.
 */
import {
  findMember,
  type MemberRow,
  saveMember,
  whenDialogDeleted,
} from '../../rows/conversations.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';

type RestrictionRow = Pick<
  MemberRow,
  'dialogId' | 'userId' | 'mutedUntil' | 'lastSentAt' | 'permissions'
>;

const restrictionsTable = defineTable<RestrictionRow>('restrictions');
const rowKey = (dialogId: number, userId: number) => `${dialogId}:${userId}`;

/** To be called before they go: leaving and joining again would make a muted member free to speak. */
export function keepRestrictions(world: World, dialogId: number, userId: number): void {
  const member = findMember(world, dialogId, userId);
  if (member === undefined) return;
  const { mutedUntil, lastSentAt } = member;
  // What they were allowed beyond others ends with their membership.
  const withheld = Object.entries(member.permissions).filter(([, allowed]) => !allowed);
  // Permissions of { sendMedia: false, sendMessages: true } are kept as { sendMedia: false }.
  const permissions = Object.fromEntries(withheld);
  const row = { dialogId, userId, mutedUntil, lastSentAt, permissions };
  world.table(restrictionsTable).set(rowKey(dialogId, userId), row);
}

export function restoreRestrictions(world: World, dialogId: number, userId: number): void {
  const kept = world.table(restrictionsTable).get(rowKey(dialogId, userId));
  const member = findMember(world, dialogId, userId);
  // The kept values come last and win over those of the new row; permissions are replaced as a
  // whole, not merged key by key.
  if (kept !== undefined && member !== undefined) saveMember(world, { ...member, ...kept });
}

whenDialogDeleted((world, dialogId) => {
  world.table(restrictionsTable).deleteWhere((row) => row.dialogId === dialogId);
});

whenAccountDeleted((world, userId) => {
  world.table(restrictionsTable).deleteWhere((row) => row.userId === userId);
});
