import { setSocketToken } from '@/api/sharedSocket';
import type { CurrentUser } from '@/contract/users';
import { prepareKeys } from '@/crypto/identity/prepareKeys';
import { sendPageEvent } from '@/lib/pageEvents';
import { useAuthStore } from '@/session/authStore';
import { readCachedUser, writeCachedUser } from '@/session/cachedUser';
import { leaveAccount } from '@/session/leaveAccount';

/**
 * Empties the device of the account that was signed in before, unless it is the same one. What it has
 * in memory and in the caches would otherwise show up under the next account.
 */
export async function leaveReplacedAccount(nextUserId: number): Promise<void> {
  const previous = useAuthStore.getState().user ?? readCachedUser();
  if (previous === null || previous.id === nextUserId) return;
  const left = leaveAccount('replaced');
  // Other tabs follow this, and would otherwise go on for the old account under the session of the new one.
  writeCachedUser(null);
  useAuthStore.getState().setStatus('loading');
  await left;
}

/** Every way of signing in ends here. */
export async function completeSignIn(user: CurrentUser, socketToken: string | null): Promise<void> {
  await leaveReplacedAccount(user.id);
  setSocketToken(socketToken);
  useAuthStore.getState().setAuthenticated(user, socketToken);
  sendPageEvent('osmire:register-push');
  try {
    await prepareKeys(user.id);
  } catch (error) {
    console.warn('[E2EE] Authentication succeeded but local key preparation is pending.', error);
  }
}
