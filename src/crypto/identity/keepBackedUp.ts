import { getUserPublicKey } from '@/crypto/keyServer';
import { withSigningKey } from '@/crypto/prekeys/upkeep';
import { isSamePublicKey } from '@/crypto/publicIdentity';
import { withPublishedIdentity } from './activation';
import { publishUntilThere } from './publication';

/** Sees to it that the account can come back with its recovery key. */
export function keepBackedUp(userId: number): Promise<void> {
  return publishUntilThere(userId, 'backup', async (stored) => {
    const { publicKeyB64 } = await withPublishedIdentity(stored);
    // Another device may have made new keys since: the backup must be theirs.
    const { publicKey } = await getUserPublicKey(userId);
    if (!isSamePublicKey(publicKey, publicKeyB64)) return;
    const { ensureRecoveryBackup } = await import('./recovery');
    await ensureRecoveryBackup(await withSigningKey(stored));
  });
}
