/*
 * Takes one account through export, a reset of its keys, a change of password and deletion, then
 * checks what is left on the device. The steps build on each other: the reset raises the key
 * version to 2, the new password is the one that later confirms the deletion, and a text and a
 * draft give the deletion something to remove. A sticker and a language are put there beforehand
 * and must outlive the account. The storage is counted before and after, so that its emptiness at
 * the end means something.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './device.ts';
import { fillSignIn, keepRecoveryKey } from './signIn.ts';

/** What the next person at the device finds as it was. The last two are back to their defaults by then. */
const ofTheDevice = [
  'osmire.language',
  'osmire.theme',
  'osmire.perf',
  'osmire.deviceId',
  'osmire.encrypted-since',
  'osmire.vault.protectedAt',
  'osmire.chatprefs',
  'osmire.ai.suggest',
];

/** Puts a picture into the library of the device, as an earlier person at it did. */
function keepOwnSticker(page: Page): Promise<void> {
  return page.evaluate(
    () =>
      new Promise((resolve, reject) => {
        // The upgrade handler runs only while the database is missing or older than version 1. If
        // the app already made it at that version, its own store is used.
        const opening = indexedDB.open('osmire-expression-library', 1);
        opening.onerror = reject;
        opening.onupgradeneeded = () =>
          opening.result.createObjectStore('items', { keyPath: 'id' });
        opening.onsuccess = () => {
          const transaction = opening.result.transaction('items', 'readwrite');
          transaction.objectStore('items').put({ id: 'own', name: 'Fox', kind: 'sticker' });
          // Waiting for the whole transaction, not just for the put, means the row is kept before
          // the test goes on. Closing the connection leaves the database free for a later upgrade
          // or removal.
          transaction.oncomplete = () => {
            opening.result.close();
            resolve();
          };
        };
      }),
  );
}

/** How many rows each store of the device has, the names of its other entries, and its caches of files. */
function lookIntoStorage(page: Page) {
  return page.evaluate(async () => {
    const rows: Record<string, number> = {};
    for (const { name } of await indexedDB.databases()) {
      const database = await new Promise<IDBDatabase>((resolve, reject) => {
        // Without a version number the database opens as it stands, so looking at it starts no
        // upgrade.
        const opening = indexedDB.open(name ?? '');
        opening.onerror = reject;
        opening.onsuccess = () => resolve(opening.result);
      });
      for (const store of database.objectStoreNames) {
        const count = await new Promise<number>((resolve, reject) => {
          const counting = database.transaction(store).objectStore(store).count();
          counting.onerror = reject;
          counting.onsuccess = () => resolve(counting.result);
        });
        // Empty stores are left out, so a store that was emptied and one that was removed look the
        // same. With one sticker the key is “osmire-expression-library/items” and its value 1.
        if (count > 0) rows[`${name}/${store}`] = count;
      }
      database.close();
    }
    // Both storages end up in one object. If they share a key, the value from the session storage
    // wins, as it comes later.
    const entries = [localStorage, sessionStorage].flatMap((storage) => Object.entries(storage));
    return { rows, entries: Object.fromEntries(entries), caches: await caches.keys() };
  });
}

/**
 * Presses without waiting for an outcome, so the same dialog can be given a wrong password first
 * and the right one after it.
 */
async function confirm(dialog: Locator, password: string, button: string): Promise<void> {
  await dialog.getByLabel('Password', { exact: true }).fill(password);
  await dialog.getByRole('button', { name: button }).click();
}

test('an account is exported, gets new keys and a new password, and leaves nothing when it is deleted', async ({
  join,
}) => {
  test.setTimeout(240_000);
  const { device, account } = await join('mina');
  const { page } = device;
  // The exact name matters: “Reset” would otherwise also match “Reset & create new key”.
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const dialog = (name: string) => page.getByRole('dialog', { name });
  await join('omid');
  await keepOwnSticker(page);
  await page.evaluate(() => localStorage.setItem('osmire.language', 'en'));

  await test.step('export', async () => {
    await page.goto('/settings/account');
    // The wait begins before the press, since a download that starts at once would otherwise be
    // missed.
    const download = page.waitForEvent('download');
    await press('Export');
    const file = await download;
    expect(file.suggestedFilename()).toBe('osmire-export-mina.json');
  });

  await test.step('new keys, once', async () => {
    await page.getByRole('button', { name: 'Security' }).click();
    await press('Reset');
    await press('Reset & create new key');
    const password = dialog('Confirm this security change');
    await confirm(password, 'not the password', 'Confirm');
    await expect(password.getByRole('alert')).toBeVisible();
    await confirm(password, account.password, 'Confirm');
    await keepRecoveryKey(page);
    await expect(page.getByText('key version 2')).toBeVisible();

    await press('Reset');
    await press('Reset & create new key');
    await confirm(password, account.password, 'Confirm');
    // A second reset right after the first brings up this warning even with the right password.
    // Keeping the present keys must leave the version at 2, not raise it to 3.
    const warning = dialog('You just set up keys somewhere else');
    await warning.getByRole('button', { name: 'Keep my present keys' }).click();
    await expect(page.getByText('key version 2')).toBeVisible();
  });

  const refusal = 'That email address, username or password is not right.';
  const newPassword = 'mina keeps another';
  await test.step('new password', async () => {
    await page.getByRole('button', { name: 'Account' }).click();
    await press('Change');
    const form = dialog('Change your password');
    await form.getByLabel('Current password').fill('not the password');
    await form.getByLabel('New password', { exact: true }).fill(newPassword);
    await form.getByLabel('Type the new password again').fill(newPassword);
    await form.getByRole('button', { name: 'Change and sign out' }).click();
    await expect(form.getByRole('alert')).toBeVisible();
    await form.getByLabel('Current password').fill(account.password);
    await form.getByRole('button', { name: 'Change and sign out' }).click();
    await expect(page.getByText('Every existing session was signed out.')).toBeVisible();
    // The old password has to fail before the new one is tried, which shows that it was replaced
    // and not merely joined by another.
    await fillSignIn(page, 'mina', account.password);
    await expect(page.getByRole('alert')).toHaveText(refusal);
    await fillSignIn(page, 'mina', newPassword);
    await expect(page).toHaveURL(/\/chat$/);
  });

  await test.step('it has texts and a draft on the device', async () => {
    await device.meet('omid');
    await device.write('Nobody else may read this');
    await device.field('Message').fill('Not sent yet');
  });

  await test.step('deletion', async () => {
    // This second tab is open during the deletion and gets no press of its own, yet it must end at
    // the sign-in page too.
    const other = await device.openTab();
    await page.goto('/settings/account');
    // Stores without rows are missing from the count, so any number here means at least one kept
    // text. Without this check the empty result after the deletion would prove little.
    expect((await lookIntoStorage(page)).rows).toMatchObject({
      'osmire-secure/identities': 1,
      'osmire-secure/local-vault-keys': 1,
      'osmire-secure/message-plaintext': expect.any(Number),
    });
    await press('Delete');
    const form = dialog('Delete your account');
    await confirm(form, 'not the password', 'Delete forever');
    await expect(form.getByRole('alert')).toBeVisible();
    await confirm(form, newPassword, 'Delete forever');
    await expect(page.getByText('Account deleted')).toBeVisible();
    for (const tab of [page, other.page]) {
      await expect(tab.getByRole('heading', { name: 'Welcome back' })).toBeVisible();
    }
    // The reload shows that the signed-out state comes from what is stored and not only from what
    // the page holds in memory.
    await page.reload();
    await expect(page.getByRole('heading', { name: 'Welcome back' })).toBeVisible();
    // Polled because rows may still be going when the heading shows. The comparison is exact: one
    // row left in any other store fails it.
    await expect
      .poll(async () => (await lookIntoStorage(page)).rows)
      .toEqual({ 'osmire-expression-library/items': 1 });
    const { entries, caches } = await lookIntoStorage(page);
    // The listed keys may stay but need not; any other key fails.
    expect(Object.keys(entries).filter((key) => !ofTheDevice.includes(key))).toEqual([]);
    // Covers the values as well as the keys, so a permitted entry may not mention either person.
    expect(JSON.stringify(entries)).not.toMatch(/mina|omid/);
    expect(entries).toMatchObject({ 'osmire.language': 'en' });
    expect(caches).toEqual([]);
    await fillSignIn(page, 'mina', newPassword);
    await expect(page.getByRole('alert')).toHaveText(refusal);
  });
});
