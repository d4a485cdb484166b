import { safeStorage } from '@/lib/storage';
import { accountScopedKey } from '@/preferences/localState';

/** Holds when muted or archived conversations changed here without the server knowing of it yet. */
export const unsentNotificationsKey = (userId: number) =>
  accountScopedKey('osmire.notifications.unsentSince', userId);

/** For screens that are there before the sync of settings: it takes the server's values over unless this was noted. */
export function noteUnsentNotifications(userId: number): void {
  safeStorage.set(unsentNotificationsKey(userId), String(Date.now()));
}
