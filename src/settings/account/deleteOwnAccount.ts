import { deleteAccount, proveForDeletion } from '@/account/password/deleteAccount';
import { logout } from '@/session/logout';
import type { Session } from '@/session/session';
import { leaveOnPurpose } from '@/session/sessionExchange';
import { eraseDeletedAccounts, promiseErasure } from '@/storage/erasures';
import { toast } from '@/ui/overlays/toast';
import { isSessionOver } from './isSessionOver';

/** Deletes the account at the server, then everything that this device holds of it. Nothing happens without the password. */
export async function deleteOwnAccount({ userId, user }: Session, password: string): Promise<void> {
  const { M1hex, deleteSessionId } = await proveForDeletion(user.username, password);
  await leaveOnPurpose(async () => {
    try {
      await deleteAccount(M1hex, deleteSessionId);
    } catch (error) {
      if (!(await isSessionOver(error))) throw error;
    }
  });
  promiseErasure(userId);
  toast.success('Account deleted');
  await logout();
  // What signing out leaves for the next time has none here.
  await eraseDeletedAccounts().catch(() => undefined);
}
