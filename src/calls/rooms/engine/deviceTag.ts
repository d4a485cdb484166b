import { safeStorage } from '@/lib/storage';

const KEY = 'osmire.room.device';

/** Tells the account's devices in a room apart. All tabs of a browser are one device. */
export function roomDeviceTag(): string {
  const stored = safeStorage.get(KEY);
  if (stored !== null && /^[a-z0-9]{6}$/.test(stored)) return stored;
  const tag = Math.random().toString(36).slice(2, 8).padEnd(6, '0');
  safeStorage.set(KEY, tag);
  return tag;
}
