import { beforeEach, expect, test } from 'vitest';
import { type CurrentUser, toCurrentUser } from '@/account/currentUser';
import { registerTestAccount } from '@/testing/accounts';
import type { Page } from '@/testing/page';
import { closePages, moveToNewDevice, openPage } from '@/testing/pages';
import {
  getCapabilityStatement,
  getE2eeStatus,
  getKeyBackup,
  getPrekeyStatus,
  type RecoveryBackup,
} from '../keyServer';
import { decryptRecoveryBackup } from './recoveryBackup';
import { parseRecoveryKey } from './recoveryKey';

let user: CurrentUser;
/** Every recovery key that has been on one of the person's screens. */
let seenKeys: Set<string>;

beforeEach(async () => {
  await moveToNewDevice();
  user = toCurrentUser(await registerTestAccount());
  seenKeys = new Set();
});

async function openApp(): Promise<Page> {
  const page = await openPage(user);
  page.keys.subscribe(({ pendingRecovery }) => {
    if (pendingRecovery) seenKeys.add(pendingRecovery);
  });
  return page;
}

async function startApp(): Promise<Page> {
  const page = await openApp();
  await page.resolveKeyState(user.id);
  return page;
}

async function signUp(): Promise<Page> {
  const page = await startApp();
  await page.confirmPendingRecovery();
  const published = () => getCapabilityStatement(user.id);
  await expect.poll(published, { timeout: 10_000 }).toMatchObject({ capabilities: {} });
  return page;
}

/** The key that the person has for the account's present identity. */
async function currentRecoveryKey(): Promise<string | undefined> {
  const [backup, { keyVersion }] = await Promise.all([getKeyBackup(), getE2eeStatus()]);
  if (backup.identityKeyVersion !== keyVersion) return undefined;
  for (const key of seenKeys) {
    const opened = decryptRecoveryBackup(backup as RecoveryBackup, parseRecoveryKey(key));
    if (await opened.catch(() => null)) return key;
  }
  return undefined;
}

interface Flow {
  prepare: () => Promise<Page>;
  run: (page: Page) => Promise<unknown>;
}

const flows = {
  'a sign-up': { prepare: openApp, run: (page) => page.resolveKeyState(user.id) },
  'a reset': { prepare: signUp, run: (page) => page.resetIdentity(user.id) },
  'a restore': {
    prepare: async () => {
      await signUp();
      await moveToNewDevice();
      return startApp();
    },
    run: async (page) => page.unlockWithRecovery(user.id, (await currentRecoveryKey()) ?? ''),
  },
  'a change of the recovery key': {
    prepare: signUp,
    run: (page) => page.regenerateRecoveryKey(),
  },
} satisfies Record<string, Flow>;

test.each<[keyof typeof flows, string]>([
  ['a sign-up', 'public-key'],
  ['a sign-up', 'key-backup'],
  ['a sign-up', 'prekeys'],
  ['a reset', 'public-key'],
  ['a reset', 'key-backup'],
  ['a reset', 'prekeys'],
  ['a restore', 'public-key'],
  ['a restore', 'prekeys'],
  ['a change of the recovery key', 'key-backup'],
])(
  '%s survives a page closed at its call to %s',
  async (name, path) => {
    for (const answered of [false, true]) {
      const flow: Flow = flows[name];
      const closing = await flow.prepare();
      const isCut = closing.cutAt({ path: `/api/e2ee/${path}`, answered });
      flow.run(closing).catch(() => undefined);
      await isCut;
      closePages();

      const page = await startApp();
      if (page.keys.getState().status === 'locked') {
        await page.unlockWithRecovery(user.id, (await currentRecoveryKey()) ?? '');
      }
      const { status, publicKeyB64 } = page.keys.getState();
      expect(status).toBe('unlocked');
      await expect.poll(currentRecoveryKey, { timeout: 10_000 }).toBeDefined();
      await expect
        .poll(getPrekeyStatus, { timeout: 10_000 })
        .toMatchObject({ identityKey: publicKeyB64, hasSignedPrekey: true });

      await moveToNewDevice();
      user = toCurrentUser(await registerTestAccount());
      seenKeys.clear();
    }
  },
  60_000,
);

test('two tabs that open at the same time agree on the account’s first keys', async () => {
  const tabs = await Promise.all([openApp(), openApp()]);
  await Promise.all(tabs.map((tab) => tab.resolveKeyState(user.id)));
  const [first, second] = tabs.map((tab) => tab.keys.getState());
  expect(first).toMatchObject({ status: 'unlocked', publicKeyB64: second?.publicKeyB64 });
  await expect.poll(currentRecoveryKey, { timeout: 10_000 }).toBeDefined();
  expect(seenKeys.size).toBe(1);
});
