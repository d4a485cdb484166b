/*
 * Pins down whose text `getAppSecret` gives out and which names are accepted. The tests write
 * through the public functions and reach into the raw store once, to forge a row that those
 * functions would not write.
 */
import { expect, test } from 'vitest';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { deleteAppSecret, getAppSecret, setAppSecret } from './appSecrets';

test('a secret opens for its account and name only, and an empty one is none', async () => {
  await setAppSecret(1, 'advisor-memory-v1', 'سلام');
  expect(await getAppSecret(1, 'advisor-memory-v1')).toBe('سلام');
  expect(await getAppSecret(2, 'advisor-memory-v1')).toBeNull();

  const row = await vaultRequest(vaultStores.appSecrets, 'readonly', (store) =>
    store.get('1:advisor-memory-v1'),
  );
  // The copied row fits its new place in `id` and `userId`, so only the sealed value itself can
  // still refuse to open for account 2.
  await vaultRequest(vaultStores.appSecrets, 'readwrite', (store) =>
    store.put({ ...row, id: '2:advisor-memory-v1', userId: 2 }),
  );
  expect(await getAppSecret(2, 'advisor-memory-v1')).toBeNull();
  await expect(getAppSecret(2, 'advisor-memory-v1', true)).rejects.toThrow('authentication failed');

  await setAppSecret(1, 'advisor-memory-v1', '');
  expect(await getAppSecret(1, 'advisor-memory-v1', true)).toBeNull();
});

// One leading character and up to 63 more: 64 pass, 65 do not.
test.each([
  ['a', true],
  ['0'.repeat(64), true],
  ['a'.repeat(65), false],
  ['Memory', false],
  ['.hidden', false],
  ['', false],
])('the name %j is valid: %s', async (name, isValid) => {
  const operations = [setAppSecret(1, name, 'x'), getAppSecret(1, name), deleteAppSecret(1, name)];
  for (const operation of operations) {
    if (isValid) await operation;
    else await expect(operation).rejects.toThrow('Invalid app-secret name');
  }
});
