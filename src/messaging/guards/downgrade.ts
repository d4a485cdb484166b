import type { DialogType } from '@/contract/dialogs';
import { safeStorage } from '@/lib/storage';
import { timeOf } from '@/lib/timeOf';

const KEY = 'osmire.encrypted-since';

function readStart(): number {
  const known = Number(safeStorage.get(KEY));
  if (known > 0) return known;
  const now = Date.now();
  safeStorage.set(KEY, String(now));
  return now;
}

/** From here on this device believes no new message without encryption, except in channels. */
const encryptedSince = readStart();

/**
 * Whether a message without encryption can be genuine. Private conversations have such ones from long ago; today
 * nobody can send them, so that a new one is from the server itself, in somebody's name.
 */
export function mayBePlain(type: DialogType | undefined, createdAt: string): boolean {
  return type === 'channel' || timeOf(createdAt) < encryptedSince;
}
