import { beforeAll, expect, test, vi } from 'vitest';
import type { RecoveryBackup } from '@/contract/encryption';
import { type CurrentUser, toCurrentUser } from '@/contract/users';
import {
  getCapabilityStatement,
  getE2eeStatus,
  getKeyBackup,
  getPrekeyStatus,
} from '@/crypto/keyServer';
import { parseRecoveryKey } from '@/crypto/protocol/recovery/recoveryKey';
import { decryptRecoveryBackup } from '@/crypto/protocol/recovery/sealedBackup';
import { type OtherTab, openOtherTab } from '@/testing/otherTab';
import { registerTestAccount } from '@/testing/people';

let user: CurrentUser;
/** Every recovery key that has been on one of the person's screens. */
const seenKeys = new Set<string>();
const tabs = new Set<OtherTab>();
/** The page that the person goes on with. */
let current: App | null = null;

/** As when the browser is killed: what was under way never ends, and its locks are free. */
function closeTabs(): void {
  for (const tab of tabs) tab.close();
  tabs.clear();
  current = null;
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

async function signUpElsewhere(): Promise<void> {
  await moveToNewDevice();
  user = toCurrentUser(await registerTestAccount());
  seenKeys.clear();
}

beforeAll(signUpElsewhere);

async function openApp() {
  const tab = openOtherTab();
  tabs.add(tab);
  const [{ useAuthStore }, { useE2eeStore }, keyService, recovery] = await Promise.all([
    tab.load<typeof import('@/session/authStore')>('/src/session/authStore.ts'),
    tab.load<typeof import('./e2eeStore')>('/src/crypto/identity/e2eeStore.ts'),
    tab.load<typeof import('./keyService')>('/src/crypto/identity/keyService.ts'),
    tab.load<typeof import('./recovery')>('/src/crypto/identity/recovery.ts'),
  ]);
  useAuthStore.getState().setAuthenticated(user);
  useE2eeStore.subscribe(({ pendingRecovery }) => {
    if (pendingRecovery) seenKeys.add(pendingRecovery);
  });
  return { ...tab, state: useE2eeStore.getState, ...keyService, ...recovery };
}

type App = Awaited<ReturnType<typeof openApp>>;

async function startApp(): Promise<App> {
  const app = await openApp();
  await app.resolveKeyState(user.id);
  return app;
}

/** The account in daily use: everything is published, and the person has kept the recovery key. */
async function openSettled(): Promise<App> {
  const app = current ?? (await startApp());
  await app.confirmPendingRecovery();
  // The last thing to be published.
  const statement = async () => (await getCapabilityStatement(user.id)).capabilities;
  await expect.poll(statement).not.toBeNull();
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

// All but the sign-up go on with the account as the closed pages before have left it.
const flows = {
  'a sign-up': {
    prepare: async () => {
      await signUpElsewhere();
      return openApp();
    },
    run: (app) => app.resolveKeyState(user.id),
  },
  'a reset': { prepare: openSettled, run: (app) => app.resetIdentity(user.id, true) },
  'a restore': {
    prepare: async () => {
      await openSettled();
      await moveToNewDevice();
      return startApp();
    },
    run: async (app) => app.unlockWithRecovery(user.id, (await currentRecoveryKey()) ?? ''),
  },
  'a change of the recovery key': {
    prepare: openSettled,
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
])('%s survives a page closed at its call to %s', { timeout: 60_000 }, async (name, path) => {
  for (const arrives of [false, true]) {
    const flow: Flow = flows[name];
    const closing = await flow.prepare();
    const isCut = closing.cutAt(`/api/e2ee/${path}`, arrives);
    flow.run(closing).catch(() => undefined);
    await isCut;
    closeTabs();

    const app = await startApp();
    if (app.state().status === 'locked') {
      await app.unlockWithRecovery(user.id, (await currentRecoveryKey()) ?? '');
    }
    const { status, publicKeyB64 } = app.state();
    expect(status).toBe('unlocked');
    await expect.poll(currentRecoveryKey).toBeDefined();
    await expect
      .poll(getPrekeyStatus)
      .toMatchObject({ identityKey: publicKeyB64, hasSignedPrekey: true });
    current = app;
  }
});

test('two tabs agree on the account’s keys, from the first ones on', async () => {
  await signUpElsewhere();
  const apps = await Promise.all([openApp(), openApp()]);
  await Promise.all(apps.map((app) => app.resolveKeyState(user.id)));
  const [first, second] = apps.map((app) => app.state());
  expect(first).toMatchObject({ status: 'unlocked', publicKeyB64: second?.publicKeyB64 });
  await expect.poll(currentRecoveryKey).toBeDefined();
  expect(seenKeys.size).toBe(1);

  const news = vi.fn();
  apps[1]?.window.addEventListener('osmire:e2ee-epoch-changed', news);
  await apps[0]?.resetIdentity(user.id);
  const { publicKeyB64 } = apps[0]?.state() ?? {};
  expect(publicKeyB64).not.toBe(first?.publicKeyB64);
  await expect.poll(() => apps[1]?.state()).toMatchObject({ status: 'unlocked', publicKeyB64 });
  // What this tab had in memory was made for the keys before.
  expect(news).toHaveBeenCalled();
});
