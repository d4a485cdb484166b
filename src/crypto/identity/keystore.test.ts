/*
 * Runs the keystore against the real vault stores: saving and loading, updates from two tabs at
 * once, and the sealing of rows left in the clear. Rows are also written straight into the stores,
 * past the keystore, to set up tampered and legacy states that its own functions would not
 * produce.
 */
import { beforeEach, expect, test } from 'vitest';
import { generateIdentity, importPrivateKey } from '@/crypto/protocol/envelopes/identityKeys';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { type OtherTab, openOtherTab } from '@/testing/otherTab';
import {
  type AccountIdentity,
  deleteIdentityHistory,
  loadIdentity,
  protectLegacyIdentities,
  saveIdentity,
  updateIdentity,
} from './keystore';

const ME = 7;

const readRow = (userId = ME) =>
  vaultRequest(vaultStores.identities, 'readonly', (store) => store.get(userId));
const putRow = (row: object) =>
  vaultRequest(vaultStores.identities, 'readwrite', (store) => store.put(row));
const putHistory = (id: string) =>
  vaultRequest(vaultStores.identityHistory, 'readwrite', (store) => store.put({ id, userId: ME }));
const countHistory = () =>
  vaultRequest(vaultStores.identityHistory, 'readonly', (store) => store.count());

async function makeIdentity(): Promise<AccountIdentity> {
  const { publicKeyB64, privateJwk, pqSeedB64 } = await generateIdentity();
  return {
    userId: ME,
    privateKey: await importPrivateKey(privateJwk),
    privateJwk,
    pqSeedB64,
    publicKeyB64,
    keyVersion: 3,
    createdAt: '2026-01-02T03:04:05.000Z',
    unconfirmedRecoveryB64: 'recovery',
  };
}

/**
 * Without protectedSecrets the keystore takes a row for a legacy one. keyVersion and createdAt are
 * left out too, so that loading has to fill in their defaults.
 */
async function makeLegacyRow(userId = ME) {
  const { privateJwk, pqSeedB64, publicKeyB64 } = await makeIdentity();
  return { userId, privateJwk, pqSeedB64, publicKeyB64 };
}

/**
 * The CryptoKey is set aside because its key material cannot be compared by value; the test looks
 * at its properties instead.
 */
const withoutKeyObject = ({ privateKey: _, ...identity }: AccountIdentity) => identity;

// Only the identities are cleared here. A test that counts history rows puts its own in first.
beforeEach(async () => {
  await vaultRequest(vaultStores.identities, 'readwrite', (store) => store.clear());
});

test('an identity comes back whole, and opens only beside its own readable fields', async () => {
  const identity = await makeIdentity();
  await putHistory('old');
  await saveIdentity(identity);
  // Saving deletes the account's history before it writes the new row.
  expect(await countHistory()).toBe(0);
  const loaded = await loadIdentity(ME);
  expect(loaded && withoutKeyObject(loaded)).toEqual(withoutKeyObject(identity));
  expect([loaded?.privateKey.extractable, loaded?.privateKey.usages]).toEqual([
    false,
    ['deriveBits'],
  ]);
  // The seal is bound to the public key and the version, so changing the readable version from 3
  // to 4 makes the secrets fail to open.
  await putRow({ ...(await readRow()), keyVersion: 4 });
  await expect(loadIdentity(ME)).rejects.toThrow('Local-vault authentication failed');
  expect(await loadIdentity(8)).toBeUndefined();
});

test('late work changes fields of its own identity only, from what is stored by then', async () => {
  const [first, second] = await Promise.all([makeIdentity(), makeIdentity()]);
  await saveIdentity(first);
  let tab: OtherTab | undefined;
  try {
    tab = openOtherTab();
    const other = await tab.load<typeof import('./keystore')>('/src/crypto/identity/keystore.ts');
    const raise = (current: AccountIdentity) => ({ keyVersion: current.keyVersion + 1 });
    // Two updates from each tab compete for one row. Each must read what the one before it wrote,
    // so 3 becomes 7; if reads overlapped, an increment would be lost.
    await Promise.all(
      [updateIdentity, other.updateIdentity, updateIdentity, other.updateIdentity].map((update) =>
        update(ME, first.publicKeyB64, raise),
      ),
    );
  } finally {
    // The tab is closed even when an update fails, so it does not live on into later tests.
    tab?.close();
  }
  expect((await loadIdentity(ME))?.keyVersion).toBe(first.keyVersion + 4);
  // A field given as undefined still overwrites the stored one when the changes are spread, which
  // is how a confirmed recovery key is dropped.
  const confirmed = await updateIdentity(ME, first.publicKeyB64, () => ({
    unconfirmedRecoveryB64: undefined,
  }));
  expect(confirmed?.unconfirmedRecoveryB64).toBeUndefined();

  await saveIdentity(second);
  // The public key no longer matches, so the change is not applied and the answer is the identity
  // that took its place.
  const current = await updateIdentity(ME, first.publicKeyB64, () => ({ keyVersion: 99 }));
  expect(current?.publicKeyB64).toBe(second.publicKeyB64);
  expect((await loadIdentity(ME))?.keyVersion).toBe(second.keyVersion);
});

test('an identity in the clear is sealed where it is met', async () => {
  const legacy = await makeLegacyRow();
  await putRow(legacy);
  const loaded = await loadIdentity(ME);
  // A legacy row has neither field, so loading answers version 0 and the epoch date.
  expect(loaded).toMatchObject({ ...legacy, keyVersion: 0, createdAt: '1970-01-01T00:00:00.000Z' });
  expect(await readRow()).not.toHaveProperty('privateJwk');

  // Puts the clear row back over the one just sealed and adds a second account, so two rows wait
  // for sealing.
  await Promise.all([putRow(legacy), putRow(await makeLegacyRow(8)), putHistory('old')]);
  expect(await protectLegacyIdentities()).toBe(2);
  expect([await readRow(), await readRow(8)]).not.toContainEqual(
    expect.objectContaining({ privateJwk: expect.anything() }),
  );
  expect(await countHistory()).toBe(0);
  expect((await loadIdentity(ME))?.privateJwk).toEqual(legacy.privateJwk);
  // Sealed rows are not counted again, so a repeated run finds nothing to do.
  expect(await protectLegacyIdentities()).toBe(0);
});

test('an identity that cannot be sealed does not stay in the clear', async () => {
  await Promise.all([putRow(await makeLegacyRow(-1)), putHistory('old')]);
  // The vault refuses a negative account number, so sealing fails. The row must be gone all the
  // same, and the history is cleared even though the call rejects.
  await expect(protectLegacyIdentities()).rejects.toThrow('Invalid local-vault account');
  expect(await readRow(-1)).toBeUndefined();
  expect(await countHistory()).toBe(0);
  await deleteIdentityHistory(ME);
});
