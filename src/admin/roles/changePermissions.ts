import { adminApi } from '@/admin/adminApi';
import type { AdminPermission } from '@/contract/admin';

/** What somebody has switched: true grants, false takes away. */
export type PermissionChange = Partial<Record<AdminPermission, boolean>>;

let last: Promise<unknown> = Promise.resolve();

/** The server takes whole lists, so that two changes at once would undo each other. */
function afterTheLast<Result>(change: () => Promise<Result>): Promise<Result> {
  const result = last.then(change, change);
  last = result.catch(() => undefined);
  return result;
}

/**
 * Changes these permissions of an account and no others, whatever another owner has done since the page was opened.
 * Granting one to a plain member makes them an admin.
 */
export function changePermissions(userId: number, change: PermissionChange): Promise<void> {
  return afterTheLast(async () => {
    const { admins } = await adminApi.listAdmins();
    const admin = admins.find(({ id }) => id === userId);
    const held = new Set(admin?.permissions);
    for (const [permission, isGranted] of Object.entries(change) as [AdminPermission, boolean][]) {
      if (isGranted) held.add(permission);
      else held.delete(permission);
    }
    // Taking something from a member who is no admin any more would make them one again.
    if (admin === undefined && held.size === 0) return;
    await adminApi.setAdminPermissions(userId, [...held]);
  });
}

export function revokeAdmin(userId: number): Promise<void> {
  return afterTheLast(() => adminApi.revokeAdmin(userId));
}
