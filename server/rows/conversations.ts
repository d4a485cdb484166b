import type { DialogType, SecurityLevel } from '../../src/contract/dialogs.ts';
import type {
  GroupPermission,
  GroupRole,
  GroupSettings,
  JoinPolicy,
} from '../../src/contract/groups.ts';
import { Refusal } from '../http.ts';
import { defineTable, type Index } from '../tables.ts';
import type { World } from '../world.ts';

export const permissionNames = [
  'sendMessages',
  'sendMedia',
  'addMembers',
  'pinMessages',
  'changeInfo',
] as const satisfies GroupPermission[];
export type Permissions = Partial<Record<GroupPermission, boolean>>;

export interface DialogRow {
  id: number;
  type: DialogType;
  savedMessages: boolean;
  title: string | null;
  description: string | null;
  /** Without "@", in the letters that its owner chose. */
  publicUsername: string | null;
  /** Can be found, and joined as `joinPolicy` says. */
  isPublic: boolean;
  avatarUrl: string | null;
  themeAccent: string | null;
  pinnedMessageId: number | null;
  createdAt: string;
  securityLevel: SecurityLevel;
  /** Who asks the other person of a direct conversation to set up encryption. */
  encryptionRequestBy: number | null;
  membershipChangedAt: string | null;
  defaultPermissions: Permissions;
  slowModeSeconds: GroupSettings['slowModeSeconds'];
  joinPolicy: JoinPolicy;
}

export interface MemberRow {
  dialogId: number;
  userId: number;
  role: GroupRole;
  joinedAt: string;
  pinnedAt: string | null;
  clearedAt: string | null;
  /** Messages up to this id are gone for the member, who cleared the history. */
  clearedUpTo: number;
  readUpTo: number;
  /** Milliseconds; 0: may speak. */
  mutedUntil: number;
  lastSentAt: number;
  permissions: Permissions;
}

export const dialogsTable = defineTable<DialogRow>('dialogs');
const membersTable = defineTable<MemberRow>('members');
const byDialog: Index<MemberRow> = (member) => member.dialogId;
const byUser: Index<MemberRow> = (member) => member.userId;

const memberKey = (dialogId: number, userId: number) => `${dialogId}:${userId}`;

export function findDialog(world: World, dialogId: number): DialogRow | undefined {
  return world.table(dialogsTable).get(dialogId);
}

export function saveDialog(world: World, dialog: DialogRow): void {
  world.table(dialogsTable).set(dialog.id, dialog);
}

export function findMember(world: World, dialogId: number, userId: number): MemberRow | undefined {
  return world.table(membersTable).get(memberKey(dialogId, userId));
}

export function saveMember(world: World, member: MemberRow): void {
  world.table(membersTable).set(memberKey(member.dialogId, member.userId), member);
}

type MemberCleanup = (world: World, dialogId: number, userId: number) => void;
const departures = new Set<MemberCleanup>();

/** What must end at once when somebody is no member any more. */
export function whenMemberRemoved(cleanup: MemberCleanup): void {
  departures.add(cleanup);
}

export function removeMember(world: World, dialogId: number, userId: number): void {
  world.table(membersTable).delete(memberKey(dialogId, userId));
  for (const cleanup of departures) cleanup(world, dialogId, userId);
}

type DialogCleanup = (world: World, dialogId: number) => void;
const cleanups = new Set<DialogCleanup>();

/** An area that keeps rows of conversations says here how they go when theirs is deleted. */
export function whenDialogDeleted(cleanup: DialogCleanup): void {
  cleanups.add(cleanup);
}

export function removeDialog(world: World, dialogId: number): void {
  for (const cleanup of cleanups) cleanup(world, dialogId);
  world.table(dialogsTable).delete(dialogId);
  world.table(membersTable).deleteWhere((member) => member.dialogId === dialogId);
}

/** In the order in which they joined. */
export function membersOf(world: World, dialogId: number): readonly MemberRow[] {
  return world.table(membersTable).where(byDialog, dialogId);
}

export function memberIdsOf(world: World, dialogId: number): number[] {
  return membersOf(world, dialogId).map((member) => member.userId);
}

export function membershipsOf(world: World, userId: number): readonly MemberRow[] {
  return world.table(membersTable).where(byUser, userId);
}

/** The other person of a direct conversation; undefined in Saved Messages. */
export function peerIdOf(world: World, dialogId: number, userId: number): number | undefined {
  return memberIdsOf(world, dialogId).find((id) => id !== userId);
}

/** Everybody who shares a conversation with this account. */
export function peopleAround(world: World, userId: number): Set<number> {
  const people = new Set<number>();
  for (const { dialogId } of membershipsOf(world, userId)) {
    for (const member of membersOf(world, dialogId)) people.add(member.userId);
  }
  people.delete(userId);
  return people;
}

export interface Membership {
  dialog: DialogRow;
  member: MemberRow;
}

/** Outsiders learn nothing, not even that the conversation exists. */
export function requireMembership(world: World, dialogId: number, userId: number): Membership {
  const dialog = findDialog(world, dialogId);
  const member = findMember(world, dialogId, userId);
  if (dialog === undefined || member === undefined) {
    throw new Refusal(404, 'This conversation was not found.');
  }
  return { dialog, member };
}

export function isManager({ role }: Pick<MemberRow, 'role'>): boolean {
  return role !== 'member';
}

export function requireManager(world: World, dialogId: number, userId: number): Membership {
  const membership = requireMembership(world, dialogId, userId);
  if (membership.dialog.type === 'direct' || !isManager(membership.member)) {
    throw new Refusal(403, 'Only the owner and admins can do this.');
  }
  return membership;
}

export function permissionsOf({ dialog, member }: Membership): Record<GroupPermission, boolean> {
  const all = dialog.type === 'direct' || isManager(member);
  const allowed = (name: GroupPermission) =>
    all || (member.permissions[name] ?? dialog.defaultPermissions[name] ?? false);
  return Object.fromEntries(permissionNames.map((name) => [name, allowed(name)])) as Record<
    GroupPermission,
    boolean
  >;
}

export function requirePermission(membership: Membership, permission: GroupPermission): void {
  if (!permissionsOf(membership)[permission]) {
    throw new Refusal(403, 'You are not allowed to do this here.');
  }
}
