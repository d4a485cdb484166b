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

/** Who follows a channel is for its owner and admins to know. */
export function canViewMembers({ dialog, member }: Membership): boolean {
  return dialog.type !== 'channel' || isManager(member);
}

/** Everybody who can know this account from a conversation, and whom it can know. */
export function peopleAround(world: World, userId: number): Set<number> {
  const people = new Set<number>();
  for (const member of membershipsOf(world, userId)) {
    const dialog = findDialog(world, member.dialogId);
    if (dialog === undefined) continue;
    const seesAll = canViewMembers({ dialog, member });
    for (const other of membersOf(world, dialog.id)) {
      if (seesAll || isManager(other)) people.add(other.userId);
    }
  }
  people.delete(userId);
  return people;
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

/** Also for changed words, which reach everybody like new ones. */
export function mayWrite(world: World, membership: Membership): boolean {
  return permissionsOf(membership).sendMessages && membership.member.mutedUntil <= world.now();
}

export function requireMayWrite(world: World, membership: Membership): void {
  if (!mayWrite(world, membership)) {
    throw new Refusal(403, 'You cannot write in this conversation.');
  }
}

export function requirePermission(membership: Membership, permission: GroupPermission): void {
  if (!permissionsOf(membership)[permission]) {
    throw new Refusal(403, 'You are not allowed to do this here.');
  }
}
