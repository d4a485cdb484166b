/*
 * Exercises the vault on the browser's real IndexedDB and Web Crypto: what a sealed value is bound
 * to, which input is refused, and how keys and the database handle survive other tabs, deletion
 * and upgrades. Other tabs load the module anew, so they share the database with this one but not
 * its cached handle or keys. The tests also share that database, and those that change its version
 * or delete it have to clear up for the next.
 */
import { afterEach, expect, test } from 'vitest';
import { randomBytes, utf8Encode } from '@/lib/bytes';
import { type OtherTab, openOtherTab } from '@/testing/otherTab';
import {
  openLocal,
  openSecureDb,
  requireVaultKey,
  sealLocal,
  type VaultSealedRecord,
  vaultRequest,
  vaultStores,
} from './localVault';

const tabs: OtherTab[] = [];

async function loadVaultInOtherTab() {
  const tab = openOtherTab();
  tabs.push(tab);
  return tab.load<typeof import('./localVault')>('/src/storage/localVault.ts');
}

afterEach(() => {
  // `splice(0)` empties the list as it hands out the tabs, so none is closed a second time.
  for (const tab of tabs.splice(0)) tab.close();
});

const secret = utf8Encode('The keys are under the mat');

/**
 * Handles that are still open hold the deletion up; the vault closes its own when told of the
 * version change.
 */
function deleteDatabase(): Promise<void> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.deleteDatabase('osmire-secure');
    request.onsuccess = () => resolve();
    request.onerror = () => reject(request.error);
  });
}

test('a sealed value opens for its account, purpose and context alone', async () => {
  const context = '42:7:3:👍';
  const [first, second] = await Promise.all([
    sealLocal(7, 'private-reactions', context, secret),
    sealLocal(7, 'private-reactions', context, secret),
  ]);
  // A fresh IV for each sealing: AES-GCM must never use one twice with the same key.
  expect(first.iv).not.toEqual(second.iv);
  expect(await openLocal(7, 'private-reactions', context, first)).toEqual(secret);
  expect(await openLocal(7, 'private-reactions', context, second)).toEqual(secret);

  const others = [
    [8, 'private-reactions', context],
    [7, 'private-media', context],
    [7, 'private-reactions', '42:7:3:👎'],
    // The boundary between purpose and context is part of the binding.
    [7, 'private-reaction', `s${context}`],
  ] as const;
  // In the last case the letters of purpose and context run on alike; only the lengths, 16 and 10
  // instead of 17 and 9, and the place of the separator differ.
  for (const [account, purpose, place] of others) {
    await expect(openLocal(account, purpose, place, first)).rejects.toThrow(
      'Local-vault authentication failed',
    );
  }
});

test('the binding has the bytes that earlier versions sealed with', async () => {
  // The row is there because the test before has sealed for account 7.
  const { key } = await vaultRequest(vaultStores.localVaultKeys, 'readonly', (store) =>
    store.get(7),
  );
  // The binding is spelled out by hand, so that a change to how the vault builds it fails here.
  // The 9 is seven units for `42:7:3:` and two for the emoji.
  const iv = randomBytes(12);
  // The emoji counts as two UTF-16 units.
  const additionalData = utf8Encode(
    'Osmire local vault\0v1\0u7\0p17:private-reactions\0c9:42:7:3:👍',
  );
  const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv, additionalData }, key, secret);
  const record: VaultSealedRecord = { version: 1, iv, ciphertext: new Uint8Array(sealed) };
  expect(await openLocal(7, 'private-reactions', '42:7:3:👍', record)).toEqual(secret);
});

test('what is no sealed record, purpose or account is refused', async () => {
  const sealed = await sealLocal(7, 'app-secret', '', secret);
  // Each breaks one rule: the version, 12 bytes of IV, at least the 16 bytes of the tag, elements
  // of one byte, and bytes rather than a string of the right length.
  const damaged: object[] = [
    { ...sealed, version: 2 },
    { ...sealed, iv: sealed.iv.slice(1) },
    { ...sealed, ciphertext: sealed.ciphertext.slice(0, 15) },
    { ...sealed, ciphertext: new Uint16Array(16) },
    { ...sealed, iv: 'twelve chars' },
  ];
  for (const record of damaged) {
    await expect(openLocal(7, 'app-secret', '', record as VaultSealedRecord)).rejects.toThrow(
      'Invalid local-vault ciphertext',
    );
  }
  // A NUL separates the parts of the binding, so a purpose must not contain one.
  for (const purpose of ['', 'app\0secret']) {
    await expect(sealLocal(7, purpose, '', secret)).rejects.toThrow('Invalid local-vault purpose');
  }
  for (const account of [0, -7, 1.5]) {
    await expect(requireVaultKey(account)).rejects.toThrow('Invalid local-vault account');
  }
});

test('tabs that seal at the same moment for a new account end with one key', async () => {
  const others = await Promise.all([loadVaultInOtherTab(), loadVaultInOtherTab()]);
  const vaults = [{ openLocal, sealLocal }, ...others];
  // Every new account is another chance for the tabs to collide while creating its key.
  for (let account = 100; account < 110; account += 1) {
    const sealed = await Promise.all(
      vaults.map((vault) => vault.sealLocal(account, 'app-secret', 'name', secret)),
    );
    // Each tab opens the records of all: a tab that had kept its own losing key would fail here.
    for (const vault of vaults) {
      for (const record of sealed) {
        expect([...(await vault.openLocal(account, 'app-secret', 'name', record))]).toEqual([
          ...secret,
        ]);
      }
    }
  }
});

test('a database that is gone is opened afresh, with the key that is stored then', async () => {
  await sealLocal(7, 'app-secret', 'name', secret);
  // Clearing the site's data closes the handle, and takes the vault keys along.
  await deleteDatabase();
  // Has to use a newly stored key. Had the vault kept the old one in memory, the other tab, which
  // reads the database, could not open this.
  const sealed = await sealLocal(7, 'app-secret', 'name', secret);
  const otherTab = await loadVaultInOtherTab();
  expect([...(await otherTab.openLocal(7, 'app-secret', 'name', sealed))]).toEqual([...secret]);
  // A handle that the browser has closed without a word.
  (await openSecureDb()).close();
  // Starting a transaction on the closed handle throws, upon which the vault opens the database
  // again and retries.
  await vaultRequest(vaultStores.appSecrets, 'readonly', (store) => store.count());
});

test('a database of the previous version gets the missing stores and keeps its rows', async () => {
  await deleteDatabase();
  // Carries both `id` and `userId`, so it fits the key path of every store.
  const row = { id: '7:9', userId: 7, dialogId: 3, storedAt: 1 };
  await new Promise<void>((resolve) => {
    const request = indexedDB.open('osmire-secure', 11);
    request.onupgradeneeded = () => {
      for (const [property, name] of Object.entries(vaultStores)) {
        // Left out, so that the upgrade has one store to create.
        if (property === 'messageOutbox') continue;
        const byUser = ['identities', 'prekeys', 'backup-versions', 'local-vault-keys', 'kt-heads'];
        const keyPath = byUser.includes(name) ? 'userId' : 'id';
        request.result.createObjectStore(name, { keyPath }).put({ ...row });
      }
    };
    request.onsuccess = () => {
      // Left open, this handle would block the upgrade below.
      request.result.close();
      resolve();
    };
  });
  const db = await openSecureDb();
  // Sorted on both sides, since the database lists names alphabetically and `vaultStores` does
  // not.
  expect([...db.objectStoreNames].sort()).toEqual(Object.values(vaultStores).sort());
  for (const name of Object.values(vaultStores)) {
    const rows = await vaultRequest(name, 'readonly', (store) => store.getAll());
    expect(rows).toEqual(name === vaultStores.messageOutbox ? [] : [row]);
  }
  // The row put among the vault keys holds no usable key, so sealing for account 7 would fail from
  // here on.
  await deleteDatabase();
});

test('an upgrade that an older tab holds up fails at once, and works when that is closed', async () => {
  await deleteDatabase();
  const older = await new Promise<IDBDatabase>((resolve) => {
    // Without an `onversionchange` handler this handle stays open when the newer version is asked
    // for.
    const request = indexedDB.open('osmire-secure', 11);
    request.onsuccess = () => resolve(request.result);
  });
  await expect(openSecureDb()).rejects.toThrow('blocked by another Osmire tab');
  older.close();
  // The failed opening has been forgotten, so this one asks anew instead of getting the same
  // rejection.
  await sealLocal(7, 'app-secret', 'name', secret);
  await deleteDatabase();
});
