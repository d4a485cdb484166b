import { askAgain } from '@/api/askAgain';
import type { E2eeStatus, PublishedKeys } from '@/contract/encryption';
import { getE2eeStatus, getKeyBackup, getUserPublicKey } from '@/crypto/keyServer';
import { isSamePublicKey } from '@/crypto/protocol/publicIdentity';
import { isReadableBackupFormat } from '@/crypto/protocol/recovery/backupFormats';

/** What the server shows of the account; null for what it did not answer. */
export interface ServerKeys {
  status: E2eeStatus | null;
  published: PublishedKeys | null;
}

export async function readServerKeys(userId: number): Promise<ServerKeys> {
  // At once: people wait for the answer before they can read.
  const [status, published] = await Promise.all([
    askAgain(getE2eeStatus).catch(() => null),
    askAgain(() => getUserPublicKey(userId)).catch(() => null),
  ]);
  return { status, published };
}

/** Whether the account has a backup that this device can read; null where the server contradicts itself. */
export async function hasReadableBackup({ hasBackup }: E2eeStatus): Promise<boolean | null> {
  if (!hasBackup) return false;
  const backup = await askAgain(getKeyBackup);
  // It has just said that there is one.
  if (!backup.hasBackup) return null;
  return isReadableBackupFormat(backup.formatVersion);
}

/** What the server's answer says of the keys on this device. */
type Standing = 'current' | 'unpublished' | 'without-ml-kem' | 'replaced' | 'unknown';

export function identityStanding(
  publicKeyB64: string,
  pqPublicKeyB64: string,
  { status, published }: ServerKeys,
): Standing {
  if (status === null) return 'unknown';
  if (!status.hasPublicKey) return 'unpublished';
  if (!published?.publicKey) return 'unknown';
  if (!isSamePublicKey(published.publicKey, publicKeyB64)) return 'replaced';
  if (!status.hasPostQuantumKey) return 'without-ml-kem';
  return published.pqPublicKey === pqPublicKeyB64 ? 'current' : 'replaced';
}
