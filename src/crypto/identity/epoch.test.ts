/*
 * Saves an epoch note as lists of byte values, applies the same keys in base64 and expects no
 * change event.
 */
import { expect, test, vi } from 'vitest';
import { toCurrentUser } from '@/contract/users';
import { base64Encode } from '@/lib/bytes';
import { useAuthStore } from '@/session/authStore';
import { saveCacheEntry } from '@/storage/cacheEntries';
import { registerTestAccount } from '@/testing/people';
import { applyEncryptionEpoch } from './epoch';

test('the keys that a device noted long ago still count as the same', async () => {
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  const changed = vi.fn();
  window.addEventListener('osmire:e2ee-epoch-changed', changed);
  const point = [4, ...new Array(64).fill(1)];
  // The text 'AAAA' decodes to three zero bytes, hence 0,0,0; the point is 65 bytes, a 4 and 64
  // ones.
  await saveCacheEntry('e2ee-epoch', () => `p:${point.join()}|q:0,0,0`);
  await applyEncryptionEpoch(user.id, base64Encode(Uint8Array.from(point)), 'AAAA');
  expect(changed).not.toHaveBeenCalled();
});
