import { isApiError } from '@/api/errors';
import { getUserPublicKey } from '@/crypto/keyServer';
import { withSigningKey } from '@/crypto/prekeys/upkeep';
import { isSamePublicKey } from '@/crypto/protocol/publicIdentity';
import { toast } from '@/ui/overlays/toast';
import { withPublishedIdentity } from './activation';
import type { AccountIdentity } from './keystore';
import { publishUntilThere } from './publication';

async function uploadWhereMissing(stored: AccountIdentity): Promise<void> {
  const { publicKeyB64 } = await withPublishedIdentity(stored);
  // Another device may have made new keys since: the backup must be theirs.
  const { publicKey } = await getUserPublicKey(stored.userId);
  if (!isSamePublicKey(publicKey, publicKeyB64)) return;
  const { ensureRecoveryBackup } = await import('./recovery');
  try {
    await ensureRecoveryBackup(await withSigningKey(stored));
  } catch (error) {
    // A conflict means that another device was faster.
    if (isApiError(error) && ['VALIDATION', 'FORBIDDEN', 'UNKNOWN'].includes(error.code)) {
      toast.error(
        'Backup not uploaded',
        'The server refused it, so the recovery key that you have opens nothing. Get a new one in Settings → Security.',
      );
    }
    throw error;
  }
}

/** Sees to it that the account can come back with its recovery key. */
export function keepBackedUp(userId: number): Promise<void> {
  return publishUntilThere(userId, 'backup', uploadWhereMissing);
}
