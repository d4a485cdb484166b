import { currentUserId } from './authStore';
import { AccountChangedError } from './session';

/**
 * The key server writes to whoever is signed in. Work that has outlived its account stops here, or one
 * person's keys would replace another's.
 */
export function requireSignedIn(userId: number): void {
  if (currentUserId() !== userId) throw new AccountChangedError();
}
