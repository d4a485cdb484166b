import { adminApi } from '@/admin/adminApi';
import type { AdminPermission } from '@/contract/admin';
import { TaskChains } from '@/lib/taskChains';
import { currentSession } from '@/session/session';

/** What somebody has switched: true grants, false takes away. */
export type PermissionChange = Partial<Record<AdminPermission, boolean>>;

/** The server takes whole lists, so that two changes at once would undo each other. */
const changes = new TaskChains<'roster'>();

/**
 * Changes these permissions of an account and no others, whatever another owner has done since the page was opened.
 * Granting one to a plain member makes them an admin.
 */
export function changePermissions(userId: number, change: PermissionChange): Promise<void> {
  const ended = currentSession()?.ended;
  return changes.run('roster', async () => {
    const { admins } = await adminApi.listAdmins();
    const admin = admins.find(({ id }) => id === userId);
    const held = new Set(admin?.permissions);
    for (const [permission, isGranted] of Object.entries(change) as [AdminPermission, boolean][]) {
      if (isGranted) held.add(permission);
      else held.delete(permission);
    }
    // Taking something from a member who is no admin any more would make them one again.
    if (admin === undefined && held.size === 0) return;
    ended?.throwIfAborted();
    await adminApi.setAdminPermissions(userId, [...held]);
  });
}

export function revokeAdmin(userId: number): Promise<void> {
  const ended = currentSession()?.ended;
  return changes.run('roster', async () => {
    ended?.throwIfAborted();
    await adminApi.revokeAdmin(userId);
  });
}
