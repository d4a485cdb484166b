/*
 * Decides who belongs to the staff and what they may do, for the other routes of this area to
 * build on. The role lives in the user row and the grants in `staffTable`; `staffPermissions`
 * joins the two, and `requireStaff` turns the result into the account or a 403.
 */
import {
  type AdminPermission,
  adminPermissions,
  type StaffRecord,
} from '../../../src/contract/admin.ts';
import { type Api, answer, type Call, Refusal } from '../../http.ts';
import { requireUser, type UserRow, whenAccountDeleted } from '../../rows/users.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';

/** What owners granted each admin, by the id of the account. */
export const staffTable = defineTable<AdminPermission[]>('staff');

export function staffPermissions(world: World, user: UserRow): AdminPermission[] {
  // Owners need no row, as their role stands for the full list, copied so that callers do not
  // share the constant. An admin without a row has no permissions.
  if (user.platformRole === 'owner') return [...adminPermissions];
  return user.platformRole === 'admin' ? (world.table(staffTable).get(user.id) ?? []) : [];
}

/** The calling member of staff, who must hold the permission if one is named. */
export function requireStaff(call: Call, permission?: AdminPermission): UserRow {
  const user = requireUser(call);
  // Without a named permission `holds` is true for everybody, so the role alone has to keep plain
  // users out.
  const isStaff = user.platformRole !== 'user';
  const holds =
    permission === undefined || staffPermissions(call.get('world'), user).includes(permission);
  if (isStaff && holds) return user;
  throw new Refusal(403, 'Only staff can do this.');
}

export function addStaffRoutes(api: Api): void {
  api.get('/api/admin/me', (call) => {
    const user = requireStaff(call);
    const record: StaffRecord = {
      id: user.id,
      username: user.username,
      role: user.platformRole === 'owner' ? 'owner' : 'admin',
      permissions: staffPermissions(call.get('world'), user),
      availablePermissions: [...adminPermissions],
    };
    return answer(call, record);
  });
}

whenAccountDeleted((world, userId) => {
  world.table(staffTable).delete(userId);
});
