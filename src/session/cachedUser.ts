import * as v from 'valibot';
import { type CurrentUser, currentUser } from '@/contract/users';
import { safeStorage } from '@/lib/storage';

export const CACHED_USER_KEY = 'osmire.user';

/** Who was signed in last on this device: lets a start without network show their app. */
export function readCachedUser(): CurrentUser | null {
  try {
    return v.parse(currentUser, JSON.parse(safeStorage.get(CACHED_USER_KEY) ?? 'null'));
  } catch {
    return null;
  }
}

export function writeCachedUser(user: CurrentUser | null): void {
  if (user === null) safeStorage.remove(CACHED_USER_KEY);
  else safeStorage.set(CACHED_USER_KEY, JSON.stringify(user));
}
