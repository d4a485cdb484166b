/*
 * Keeps the open requests to join a dialog, with one row per pair of dialog and user, and tells
 * the managers when a row is added or taken away. The routes in joining.ts add and answer
 * requests. enterGroup settles one too, so somebody who gets in by another way leaves no open
 * request behind. Rows also go when their dialog or account is deleted, without news to the
 * managers.
 */
import { findMember, isManager, membersOf, whenDialogDeleted } from '../../rows/conversations.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';
import { tellOfDialog } from '../dialogs/dialogNews.ts';

interface JoinRequestRow {
  dialogId: number;
  userId: number;
}

const requestsTable = defineTable<JoinRequestRow>('joinRequests');
const byDialog: Index<JoinRequestRow> = (request) => request.dialogId;
const requestKey = (dialogId: number, userId: number) => `${dialogId}:${userId}`;

export function joinIsPending(world: World, dialogId: number, userId: number): boolean {
  return world.table(requestsTable).has(requestKey(dialogId, userId));
}

/** Older servers left the requests of people who had come in by another way. */
export function whoAsks(world: World, dialogId: number): number[] {
  const requests = world.table(requestsTable).where(byDialog, dialogId);
  return requests
    .map(({ userId }) => userId)
    .filter((userId) => findMember(world, dialogId, userId) === undefined);
}

function tellManagers(world: World, dialogId: number): void {
  const managers = membersOf(world, dialogId).filter(isManager);
  const userIds = managers.map((member) => member.userId);
  tellOfDialog(world, dialogId, 'dialog.join_requests', userIds);
}

export function addRequest(world: World, dialogId: number, userId: number): void {
  // Asking twice writes to the same key, so one row stays, though the managers are told again.
  world.table(requestsTable).set(requestKey(dialogId, userId), { dialogId, userId });
  tellManagers(world, dialogId);
}

/** Answered, or overtaken. False when there is none. */
export function settleRequest(world: World, dialogId: number, userId: number): boolean {
  const wasOpen = world.table(requestsTable).delete(requestKey(dialogId, userId));
  // enterGroup calls this for whoever it lets in, with or without a request, so the managers hear
  // of it only when a row was really removed.
  if (wasOpen) tellManagers(world, dialogId);
  return wasOpen;
}

whenDialogDeleted((world, dialogId) => {
  world.table(requestsTable).deleteWhere((request) => request.dialogId === dialogId);
});

whenAccountDeleted((world, userId) => {
  world.table(requestsTable).deleteWhere((request) => request.userId === userId);
});
