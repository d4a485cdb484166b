import { eraseVaultAccount } from './localVault';
import { deleteSealedFiles } from './sealedFiles';

/**
 * Whether an entry of localStorage is about this account. Features name the account by the first
 * number of the key (`osmire.sync.cursor.v1.7`, `osmire.last-route.user-7`), or at the beginning of the value.
 */
export function isEntryOf(userId: number, key: string, value: string): boolean {
  const owner = /^osmire(?:[.:](?!(?:user-)?\d)[^.:]+)*[.:](?:user-)?(\d+)(?=[.:]|$)/.exec(
    key,
  )?.[1];
  return owner === String(userId) || (key.startsWith('osmire.') && value.startsWith(`${userId}:`));
}

function eraseEntries(userId: number): void {
  try {
    for (const [key, value] of Object.entries<string>(localStorage)) {
      if (isEntryOf(userId, key, value)) localStorage.removeItem(key);
    }
    // A tab remembers only where its person was.
    for (const key of Object.keys(sessionStorage)) {
      if (key.startsWith('osmire.')) sessionStorage.removeItem(key);
    }
  } catch {
    // Nothing is stored where storage is blocked.
  }
}

/** They show what people have written. */
async function closeNotifications(): Promise<void> {
  try {
    const registration = await navigator.serviceWorker.getRegistration();
    for (const shown of (await registration?.getNotifications()) ?? []) shown.close();
  } catch {
    // This browser shows none.
  }
}

/**
 * Leaves nothing of an account that no longer exists: neither what signing out keeps for the next time, nor the key that
 * opens it. What belongs to the device, such as its look, stays.
 */
export async function eraseAccount(userId: number): Promise<void> {
  eraseEntries(userId);
  await Promise.all([eraseVaultAccount(userId), deleteSealedFiles(userId), closeNotifications()]);
}
