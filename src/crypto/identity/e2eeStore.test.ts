/*
 * Exercises the key store's state changes and its lookup of private keys, including what survives
 * each change. The store is shared by the whole module, so it is cleared before each test. The
 * last test drives it through the auth store, whose change of user empties both the keys and the
 * pending identity changes.
 */
import { beforeEach, expect, test } from 'vitest';
import { toCurrentUser } from '@/contract/users';
import { generateIdentity } from '@/crypto/protocol/envelopes/identityKeys';
import { base64Decode, base64Encode } from '@/lib/bytes';
import { useAuthStore } from '@/session/authStore';
import { registerTestAccount } from '@/testing/people';
import { privateKeyFor, useE2eeStore } from './e2eeStore';
import { pendingIdentityChanges } from './identityChangeStore';

const keys = () => useE2eeStore.getState();

beforeEach(() => keys().clear());

test('a key is found however its public half is written', async () => {
  const { privateKey, publicKeyB64 } = await generateIdentity();
  keys().setUnlocked(privateKey, publicKeyB64, 2, null, null);
  // Drops the leading byte that marks an uncompressed point; the lookup must also bear the stray
  // space and line break.
  const withoutPrefix = base64Encode(base64Decode(publicKeyB64).slice(1));
  expect([privateKeyFor(` ${withoutPrefix}\n`), privateKeyFor()]).toEqual([privateKey, privateKey]);
  // An unknown or unreadable name gives null, not the current key.
  expect([privateKeyFor('AAAA'), privateKeyFor('no key')]).toEqual([null, null]);
});

test('each state keeps what the next one needs', async () => {
  const { privateKey, publicKeyB64 } = await generateIdentity();
  keys().setUnlocked(privateKey, publicKeyB64, 2, 'pq', 'pq secret', 'signing');
  keys().setPendingRecovery('AAAA-BBBB');
  // An error replaces only status and message, so the open key stays usable.
  keys().setError('No storage');
  expect(keys()).toMatchObject({ status: 'error', error: 'No storage', privateKey });
  // Without a sixth argument the signing key set earlier is kept.
  keys().setUnlocked(privateKey, publicKeyB64, 3, 'pq', 'pq secret');
  expect(keys()).toMatchObject({ error: null, signingPublicKeyB64: 'signing' });
  // Locking drops the key material but keeps version 3 and the recovery key still to be shown;
  // only clearing resets those.
  keys().setLocked(null, true);
  expect(keys()).toMatchObject({
    status: 'locked',
    privateKey: null,
    pqSecretKeyB64: null,
    signingPublicKeyB64: null,
    keyVersion: 3,
    canRestore: true,
    pendingRecovery: 'AAAA-BBBB',
  });
  expect(privateKeyFor(publicKeyB64)).toBeNull();
  keys().clear();
  expect(keys()).toMatchObject({ status: 'loading', keyVersion: 0, pendingRecovery: null });
});

test('no key outlives its account, though work that ends late brings it back', async () => {
  const { privateKey, publicKeyB64 } = await generateIdentity();
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  keys().setUnlocked(privateKey, publicKeyB64, 1, null, null);
  pendingIdentityChanges.record(99);
  // The same user id again is no change of account, so nothing may be lost.
  useAuthStore.getState().setAuthenticated(user);
  expect([keys().status, pendingIdentityChanges.isPending(99)]).toEqual(['unlocked', true]);
  useAuthStore.getState().setUnauthenticated();
  expect([privateKeyFor(), pendingIdentityChanges.isPending(99)]).toEqual([null, false]);
});
