import { isSocketConnected } from '@/api/socket';
import { publishForOthers } from '@/crypto/identity/activation';
import { loadIdentity } from '@/crypto/identity/keystore';
import { ensureSigningIdentity } from '@/crypto/prekeys/upkeep';
import { repeatable } from '@/lib/repeatable';
import { useAuthStore } from '@/session/authStore';

const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

/**
 * Every start of a page renews the keys with which others begin to write to this account. A page that stays
 * open for weeks does so once a day. Answers what looks whether it is time.
 */
export function keepPrekeys(signal: AbortSignal): () => void {
  let renewedAt = Date.now();
  const renew = repeatable(async () => {
    const { user } = useAuthStore.getState();
    if (signal.aborted || user === null || user.encryptionMode === 'standard') return;
    if (!isSocketConnected() || Math.abs(Date.now() - renewedAt) < DAY) return;
    const identity = await loadIdentity(user.id);
    if (identity !== undefined) await publishForOthers(await ensureSigningIdentity(identity));
    // Only now: what has failed is tried again with the next connection.
    renewedAt = Date.now();
  });
  const timer = setInterval(renew, HOUR);
  signal.addEventListener('abort', () => clearInterval(timer));
  return renew;
}
