import { beforeEach, expect, test } from 'vitest';
import { type CurrentUser, toCurrentUser } from '@/account/currentUser';
import { registerTestAccount } from '@/testing/accounts';
import { type OtherTab, openOtherTab } from '@/testing/otherTab';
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
const tabs = new Set<OtherTab>();

/** As when the browser is killed: what was under way never ends, and its locks are free. */
function closeTabs(): void {
  for (const tab of tabs) tab.close();
  tabs.clear();
}

/** What somebody has who opens the app on another device: the account, and nothing of this browser. */
async function moveToNewDevice(): Promise<void> {
  closeTabs();
  localStorage.clear();
  for (const { name = '' } of await indexedDB.databases()) {
    await new Promise((resolve, reject) => {
      const request = indexedDB.deleteDatabase(name);
      request.onsuccess = resolve;
      request.onerror = reject;
    });
  }
}

beforeEach(async () => {
  await moveToNewDevice();
  user = toCurrentUser(await registerTestAccount());
  seenKeys = new Set();
});

async function openApp() {
  const tab = openOtherTab();
  tabs.add(tab);
  const [{ useAuthStore }, { useE2eeStore }, keyService, recovery] = await Promise.all([
    tab.load<typeof import('@/account/authStore')>('/src/account/authStore.ts'),
    tab.load<typeof import('./e2eeStore')>('/src/crypto/identity/e2eeStore.ts'),
    tab.load<typeof import('./keyService')>('/src/crypto/identity/keyService.ts'),
    tab.load<typeof import('./recovery')>('/src/crypto/identity/recovery.ts'),
  ]);
  useAuthStore.getState().setAuthenticated(user);
  useE2eeStore.subscribe(({ pendingRecovery }) => {
    if (pendingRecovery) seenKeys.add(pendingRecovery);
  });
  return { window: tab.window, state: useE2eeStore.getState, ...keyService, ...recovery };
}

type App = Awaited<ReturnType<typeof openApp>>;

async function startApp(): Promise<App> {
  const app = await openApp();
  await app.resolveKeyState(user.id);
  return app;
}

/** From its next call to `path` on, nothing more leaves this page. Resolves when that happens. */
function cutAt({ window }: App, path: string, isAnswered: boolean): Promise<void> {
  return new Promise((resolve) => {
    const send = window.fetch.bind(window);
    let isOver = false;
    window.fetch = async (input, init) => {
      if (!isOver && init?.method !== 'GET' && String(input).endsWith(path)) {
        isOver = true;
        if (isAnswered) await send(input, init);
        resolve();
      }
      return isOver ? new Promise<Response>(() => undefined) : send(input, init);
    };
  });
}

async function signUp(): Promise<App> {
  const app = await startApp();
  await app.confirmPendingRecovery();
  // The last thing to be published.
  const statement = async () => (await getCapabilityStatement(user.id)).capabilities;
  await expect.poll(statement, { timeout: 10_000 }).not.toBeNull();
  return app;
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
  prepare: () => Promise<App>;
  run: (app: App) => Promise<unknown>;
}

const flows = {
  'a sign-up': { prepare: openApp, run: (app) => app.resolveKeyState(user.id) },
  'a reset': { prepare: signUp, run: (app) => app.resetIdentity(user.id) },
  'a restore': {
    prepare: async () => {
      await signUp();
      await moveToNewDevice();
      return startApp();
    },
    run: async (app) => app.unlockWithRecovery(user.id, (await currentRecoveryKey()) ?? ''),
  },
  'a change of the recovery key': {
    prepare: signUp,
    run: (app) => app.regenerateRecoveryKey(),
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
    for (const isAnswered of [false, true]) {
      const flow: Flow = flows[name];
      const closing = await flow.prepare();
      const isCut = cutAt(closing, `/api/e2ee/${path}`, isAnswered);
      flow.run(closing).catch(() => undefined);
      await isCut;
      closeTabs();

      const app = await startApp();
      if (app.state().status === 'locked') {
        await app.unlockWithRecovery(user.id, (await currentRecoveryKey()) ?? '');
      }
      const { status, publicKeyB64 } = app.state();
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

test('two tabs agree on the account’s keys, from the first ones on', async () => {
  const apps = await Promise.all([openApp(), openApp()]);
  await Promise.all(apps.map((app) => app.resolveKeyState(user.id)));
  const [first, second] = apps.map((app) => app.state());
  expect(first).toMatchObject({ status: 'unlocked', publicKeyB64: second?.publicKeyB64 });
  await expect.poll(currentRecoveryKey, { timeout: 10_000 }).toBeDefined();
  expect(seenKeys.size).toBe(1);

  await apps[0]?.resetIdentity(user.id);
  const changed = apps[0]?.state().publicKeyB64;
  expect(changed).not.toBe(first?.publicKeyB64);
  await expect.poll(() => apps[1]?.state().publicKeyB64, { timeout: 10_000 }).toBe(changed);
  expect(apps[1]?.state().status).toBe('unlocked');
});
