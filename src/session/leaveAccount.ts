import { disconnectSocket } from '@/api/sharedSocket';
import { settledWithin } from '@/lib/settledWithin';
import { emptyDevice, type Leaving, stopWork } from './accounts';
import { currentUserId } from './authStore';
import { readCachedUser } from './cachedUser';
import { endSession } from './session';

/** A store that another page blocks must not keep anybody signed in, nor the next account out. */
const STORAGE_PATIENCE = 5_000;

/**
 * Ends the session, so that nothing fills again what is emptied then, and empties the device of the account.
 * `tellServer` comes between the two.
 */
export async function leaveAccount(
  why: Leaving,
  tellServer?: () => Promise<unknown>,
): Promise<void> {
  const userId = currentUserId() ?? readCachedUser()?.id ?? null;
  endSession();
  disconnectSocket();
  const stopped = stopWork(userId, why);
  if (tellServer !== undefined) await tellServer();
  await settledWithin(STORAGE_PATIENCE, stopped, emptyDevice(userId, why));
}
