import { safeStorage } from '@/lib/storage';
import { readCachedUser, writeCachedUser } from '@/session/cachedUser';

const ERASED = 'osmire.erased-accounts';

function readErased(): number[] {
  const ids = (safeStorage.get(ERASED) ?? '').split(' ').map(Number);
  return ids.filter((id) => id > 0);
}

/** From now on this device owes it to a deleted account to erase it, also when the page is closed at once. */
export function promiseErasure(userId: number): void {
  safeStorage.set(ERASED, [...new Set([...readErased(), userId])].join(' '));
}

/** Runs once more at the next start, since another tab may still have been writing. */
export async function eraseDeletedAccounts(): Promise<void> {
  const { eraseAccount } = await import('./eraseAccount');
  for (const userId of readErased()) await eraseAccount(userId);
}

export async function finishErasures(): Promise<void> {
  const erased = readErased();
  if (erased.length === 0) return;
  // A start for the account that the device remembers would make it new keys.
  if (erased.includes(readCachedUser()?.id ?? 0)) writeCachedUser(null);
  try {
    await eraseDeletedAccounts();
    safeStorage.remove(ERASED);
  } catch {
    // A storage that does not open now is emptied at another start.
  }
}
