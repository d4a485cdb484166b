/*
 * Decides from roles and personal permissions what a member may do in a group. An undefined viewer
 * gets no rights from any of these functions.
 */
import type { GroupMember, GroupRole } from '@/contract/groups';

export type MemberAction = 'changeRole' | 'restrict' | 'remove';

const nothing: readonly MemberAction[] = [];
const everything: readonly MemberAction[] = ['changeRole', 'restrict', 'remove'];

/** Who may do what to whom: the own role, then that of the other one. */
const actions: Readonly<Record<GroupRole, Record<GroupRole, readonly MemberAction[]>>> = {
  owner: { owner: nothing, admin: everything, member: everything },
  admin: { owner: nothing, admin: nothing, member: ['restrict', 'remove'] },
  member: { owner: nothing, admin: nothing, member: nothing },
};

type Me = Pick<GroupMember, 'id' | 'role' | 'permissions'> | undefined;

export function actionsOn(
  me: Me,
  other: Pick<GroupMember, 'id' | 'role'>,
): readonly MemberAction[] {
  // The own row is ruled out before the table is read, since the table knows only roles.
  return me === undefined || me.id === other.id ? nothing : actions[me.role][other.role];
}

export const isManager = (me: Me) => me?.role === 'owner' || me?.role === 'admin';

/**
 * A personal false must win, hence ?? and not ||: an admin with addMembers false may not add
 * anybody.
 */
export const mayAddMembers = (me: Me) => me?.permissions?.addMembers ?? isManager(me);
