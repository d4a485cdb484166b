import { fetchCurrentUser } from '@/account/accountApi';
import { deleteAccount, proveForDeletion } from '@/account/password/deleteAccount';
import { withoutUnauthorizedHandler } from '@/api/client';
import { isApiError } from '@/api/errors';
import { logout } from '@/session/logout';
import type { Session } from '@/session/session';
import { leaveOnPurpose } from '@/session/sessionExchange';
import { eraseDeletedAccounts, promiseErasure } from '@/storage/erasures';
import { toast } from '@/ui/overlays/toast';

/** The answer may be lost on its way. A moment ago the session was good: now it is gone with its account. */
async function isDeletedAfterAll(failure: unknown): Promise<boolean> {
  if (!isApiError(failure) || !failure.isRetryable) return false;
  try {
    await withoutUnauthorizedHandler(fetchCurrentUser);
    return false;
  } catch (error) {
    return isApiError(error) && error.status === 401;
  }
}

/** Deletes the account at the server, then everything that this device holds of it. Nothing happens without the password. */
export async function deleteOwnAccount({ userId, user }: Session, password: string): Promise<void> {
  const { M1hex, deleteSessionId } = await proveForDeletion(user.username, password);
  await leaveOnPurpose(async () => {
    try {
      await deleteAccount(M1hex, deleteSessionId);
    } catch (error) {
      if (!(await isDeletedAfterAll(error))) throw error;
    }
  });
  promiseErasure(userId);
  toast.success('Account deleted');
  await logout();
  // What signing out leaves for the next time has none here.
  await eraseDeletedAccounts().catch(() => undefined);
}
