import type { CurrentUser } from '@/contract/users';
import { isPositiveId, isRecord } from '@/lib/ids';
import { safeStorage } from '@/lib/storage';

export const CACHED_USER_KEY = 'osmire.user';

/** Who was signed in last on this device: lets a start without network show their app. */
export function readCachedUser(): CurrentUser | null {
  try {
    const user: unknown = JSON.parse(safeStorage.get(CACHED_USER_KEY) ?? 'null');
    if (!isRecord(user) || !isPositiveId(user.id) || typeof user.username !== 'string') return null;
    return user as unknown as CurrentUser;
  } catch {
    return null;
  }
}

export function writeCachedUser(user: CurrentUser | null): void {
  if (user === null) safeStorage.remove(CACHED_USER_KEY);
  else safeStorage.set(CACHED_USER_KEY, JSON.stringify(user));
}
