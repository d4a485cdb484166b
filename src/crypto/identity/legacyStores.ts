import { protectLegacySessions } from '@/crypto/direct/sessionStore';
import { protectLegacyGroupStates } from '@/crypto/group/groupStateStore';
import { protectLegacyPrivatePrekeys } from '@/crypto/prekeys/privatePrekeys';
import { protectLegacyPlaintextRows } from '@/crypto/vault/plaintextStore';
import { safeStorage } from '@/lib/storage';

const PROTECTED_AT = 'osmire.vault.protectedAt';
const WEEK = 7 * 24 * 60 * 60 * 1000;

let running = false;

/**
 * Seals the texts, sessions and keys that earlier versions left readable. That reads the stores from end to end,
 * which takes seconds on a device in long use: so nobody waits for it, since a row is sealed where it is read as
 * well, and not every start does it. Once would be too little, as a tab of an earlier version may have been open.
 */
export async function protectLegacyStores(): Promise<void> {
  const age = Date.now() - Number(safeStorage.get(PROTECTED_AT));
  if (running || Math.abs(age) < WEEK) return;
  running = true;
  try {
    await Promise.all([
      protectLegacyPlaintextRows(),
      protectLegacySessions(),
      protectLegacyGroupStates(),
      protectLegacyPrivatePrekeys(),
    ]);
    safeStorage.set(PROTECTED_AT, String(Date.now()));
  } finally {
    running = false;
  }
}
