import { beforeEach, expect, test, vi } from 'vitest';
import { apiGet } from '@/api/client';
import type { CurrentUser } from '@/contract/users';
import { decryptDirectMessage, encryptDirectMessage } from '@/crypto/direct/directMessages';
import { saveSession, sessionId } from '@/crypto/direct/sessionStore';
import {
  getCapabilityStatement,
  getE2eeStatus,
  getKeyBackup,
  getPrekeyStatus,
  publishPublicKey,
} from '@/crypto/keyServer';
import { generateIdentity } from '@/crypto/protocol/envelopes/identityKeys';
import { normalizePublicKeyText } from '@/crypto/protocol/publicIdentity';
import { sendPageEvent } from '@/lib/pageEvents';
import { useAuthStore } from '@/session/authStore';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { withFullDisk, withUnreadable } from '@/testing/disk';
import { holdRequests, serve, withoutPatience } from '@/testing/network';
import { openOtherTab } from '@/testing/otherTab';
import { registerPerson, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import type { Fault } from '../../../server/faults';
import { useE2eeStore } from './e2eeStore';
import { restoreEpoch } from './epoch';
import { resetIdentity, resolveKeyState } from './keyService';
import { loadIdentity } from './keystore';

const DAY = 24 * 3600_000;
let user: CurrentUser;

async function signIn(): Promise<void> {
  await controlServer({ clear: true });
  user = await signInNewAccount();
  useE2eeStore.getState().clear();
}

beforeEach(signIn);

const state = () => useE2eeStore.getState();
const e2ee = (path: string, fault: Partial<Fault> = {}): { fault: Fault } => ({
  fault: { path: `/api/e2ee/${path}`, kind: 'refuse', status: 503, times: 1, ...fault },
});

test('an account without keys gets them, a backup, and a recovery key to keep', async () => {
  await Promise.all([resolveKeyState(user.id), resolveKeyState(user.id)]);
  expect(state()).toMatchObject({ status: 'unlocked', keyVersion: 1 });
  expect(state().pendingRecovery).toMatch(/^(\w{4}-){12}\w{4}$/);
  expect(await getKeyBackup()).toMatchObject({ formatVersion: 7, generation: 1 });
});

test('the first keys outlast a lost answer, and are dropped when the server refuses them', async () => {
  await controlServer(e2ee('public-key', { method: 'POST', kind: 'lose-answer' }));
  await resolveKeyState(user.id);
  expect(state()).toMatchObject({ status: 'unlocked', keyVersion: 1 });

  await signIn();
  await controlServer(e2ee('public-key', { method: 'POST', status: 409 }));
  await resolveKeyState(user.id);
  expect(state().status).toBe('error');
  expect(await loadIdentity(user.id)).toBeUndefined();
});

test('a failed backup says so, and the next start uploads it under the same key', async () => {
  await controlServer(e2ee('key-backup', { method: 'POST', times: 4 }));
  await resolveKeyState(user.id);
  const { pendingRecovery } = state();
  expect((await getKeyBackup()).hasBackup).toBe(false);
  state().setPendingRecovery(null);
  await resolveKeyState(user.id);
  await expect.poll(() => state().pendingRecovery, { timeout: 5000 }).toBe(pendingRecovery);
  expect((await getKeyBackup()).hasBackup).toBe(true);
});

test.each<[string, string, Partial<Fault>, string]>([
  ['is offline', 'status', {}, 'unlocked'],
  ['cannot read its published key', 'public-key', {}, 'unlocked'],
])('a device that %s uses the keys it has', async (_, path, fault, status) => {
  await resolveKeyState(user.id);
  const { publicKeyB64 } = state();
  await controlServer(e2ee(path, fault));
  await resolveKeyState(user.id);
  expect(state()).toMatchObject({ status, publicKeyB64, keyVersion: 1 });
});

test('a server that takes its time keeps nobody from their messages', async () => {
  await resolveKeyState(user.id);
  state().clear();
  await controlServer(e2ee('status', { kind: 'delay', ms: 3000 }));
  const hasAnswered = vi.fn();
  const resolved = resolveKeyState(user.id).then(hasAnswered);
  await expect.poll(() => state().status).toBe('unlocked');
  expect(hasAnswered).not.toHaveBeenCalled();
  await resolved;
  expect(state().status).toBe('unlocked');
});

async function replaceKeysElsewhere(keepP256: boolean): Promise<void> {
  const other = await generateIdentity();
  const publicKey = keepP256 ? (state().publicKeyB64 ?? '') : other.publicKeyB64;
  await publishPublicKey(publicKey, other.pqPublicKeyB64, {
    allowRotation: true,
    acknowledgeRotationCap: true,
  });
}

test.each([
  ['identity', false],
  ['ML-KEM key', true],
])('another %s on the server locks the device, which keeps its own', async (_, keepP256) => {
  await resolveKeyState(user.id);
  const { publicKeyB64 } = state();
  await replaceKeysElsewhere(keepP256);
  await resolveKeyState(user.id);
  expect(state()).toMatchObject({ status: 'locked', publicKeyB64, canRestore: true });
  expect(state().privateKey).toBeNull();
  expect(await loadIdentity(user.id)).toMatchObject({ publicKeyB64 });
});

test('a start knows at once for whom it may show what was read, until the account has other keys', async () => {
  const start = async () => {
    state().clear();
    await restoreEpoch(user.id);
    return state().lastEpoch?.p256;
  };
  await resolveKeyState(user.id);
  const { publicKeyB64 } = state();
  expect(await start()).toBe(normalizePublicKeyText(publicKeyB64 ?? ''));
  await resolveKeyState(user.id);
  await replaceKeysElsewhere(false);
  await resolveKeyState(user.id);
  expect(state()).toMatchObject({ status: 'locked', lastEpoch: null });
  expect(await start()).toBeUndefined();
});

test.each([
  ['SecurityError', 'This browser keeps nothing for Osmire.'],
  ['QuotaExceededError', 'This device has no room left'],
  ['UnknownError', 'Osmire could not open protected storage'],
])('storage that fails with %s says what to do', async (name, advice) => {
  const tab = openOtherTab();
  tab.window.IDBFactory.prototype.open = () => {
    throw new tab.window.DOMException('Refused', name);
  };
  const { signIn: signInThere } =
    await tab.load<typeof import('@/testing/device')>('/src/testing/device.ts');
  const there = await tab.load<typeof import('./keyService')>('/src/crypto/identity/keyService.ts');
  const { useE2eeStore: store } = await tab.load<typeof import('./e2eeStore')>(
    '/src/crypto/identity/e2eeStore.ts',
  );
  signInThere(user);
  await there.resolveKeyState(user.id);
  expect(store.getState()).toMatchObject({
    status: 'error',
    error: expect.stringContaining(advice),
  });
  tab.close();
});

test('a newcomer gets their recovery key although requests fail', async () => {
  await controlServer(e2ee('status'));
  await controlServer(e2ee('public-key', { method: 'POST' }));
  await resolveKeyState(user.id);
  expect(state()).toMatchObject({ status: 'unlocked', keyVersion: 1 });
  expect(state().pendingRecovery).not.toBeNull();
});

const loseStorage = () =>
  vaultRequest(vaultStores.identities, 'readwrite', (store) => store.clear());
const backupPath = '/api/e2ee/key-backup';

test.each([
  ['a new device', 'status', 'error', loseStorage],
  ['a new device', 'key-backup', 'error', loseStorage],
  ['a device with old keys', 'status', 'unlocked', () => replaceKeysElsewhere(false)],
  ['a device with old keys', 'key-backup', 'error', () => replaceKeysElsewhere(false)],
])('%s does not take a failed request for an answer: %s', async (_, path, meanwhile, begin) => {
  await resolveKeyState(user.id);
  await begin();
  await controlServer(e2ee(path));
  await resolveKeyState(user.id);
  expect(state()).toMatchObject({ status: 'locked', canRestore: true });

  // Without a network nothing is asked twice.
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await controlServer(e2ee(path));
  state().clear();
  await resolveKeyState(user.id);
  expect(state().status).toBe(meanwhile);
  if (meanwhile === 'error') expect(state().privateKey).toBeNull();
  network.mockRestore();
  sendPageEvent('osmire:connected');
  await expect.poll(state).toMatchObject({ status: 'locked', canRestore: true, privateKey: null });
});

function hurry(): void {
  const wait = window.setTimeout;
  const sooner = (run: TimerHandler, ms = 0) => wait(run, ms / 10);
  vi.spyOn(window, 'setTimeout').mockImplementation(sooner as typeof wait);
}

test.each([
  ['a new device', 'status', 'GET', 'locked', loseStorage],
  ['a new device', 'key-backup', 'GET', 'locked', loseStorage],
  ['a newcomer', 'public-key', 'POST', 'unlocked', signIn],
])('%s gets no alarm about keys from a server that is busy: %s', async (_, ...row) => {
  const [path, method, outcome, begin] = row;
  await resolveKeyState(user.id);
  await begin();
  state().clear();
  const shown = new Set<string>();
  const stop = useE2eeStore.subscribe(({ status }) => shown.add(status));
  hurry();
  await controlServer(e2ee(path, { method, times: 6 }));
  await resolveKeyState(user.id);
  vi.restoreAllMocks();
  stop();
  expect([...shown]).toEqual(['loading', outcome]);
});

test('whoever has read the alarm about keys is not kept waiting by another try', async () => {
  state().setError('The server does not answer.');
  hurry();
  await controlServer(e2ee('status', { times: 99 }));
  await resolveKeyState(user.id);
  vi.restoreAllMocks();
  expect(state().status).toBe('error');
});

test('a backup that the server has promised and does not show is asked for again', async () => {
  await resolveKeyState(user.id);
  await loseStorage();
  serve(backupPath, () => ({ hasBackup: false }));
  await resolveKeyState(user.id);
  expect(state().status).toBe('error');
  serve(backupPath);
  sendPageEvent('osmire:connected');
  await expect.poll(state).toMatchObject({ status: 'locked', canRestore: true });
});

test('a new device does not wait for ever for a server that never answers', async () => {
  await resolveKeyState(user.id);
  await loseStorage();
  state().clear();
  await controlServer(e2ee('status', { kind: 'delay', ms: 8000 }));
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await withoutPatience(() => resolveKeyState(user.id));
  network.mockRestore();
  expect(state().status).toBe('error');
});

/** Something on the device that belongs to the present identity. */
function leaveSession(): Promise<void> {
  const session = { id: sessionId(user.id, 99), userId: user.id, peerUserId: 99 };
  return saveSession(session as Parameters<typeof saveSession>[0]);
}

function countSessions(): Promise<number> {
  return vaultRequest(vaultStores.ratchetSessions, 'readonly', (store) =>
    store.index('userId').count(user.id),
  );
}

test('a reset that the server refuses changes nothing', async () => {
  await resolveKeyState(user.id);
  const { publicKeyB64 } = state();
  await leaveSession();
  await controlServer({ moveClock: 3600_000 });
  await expect(resetIdentity(user.id)).rejects.toMatchObject({ serverCode: 'REAUTH_REQUIRED' });
  expect(state()).toMatchObject({ status: 'unlocked', publicKeyB64 });
  expect(await countSessions()).toBe(1);

  await controlServer({ actAs: user.id });
  await resetIdentity(user.id);
  expect(state()).toMatchObject({ status: 'unlocked', keyVersion: 2 });
  expect(state().publicKeyB64).not.toBe(publicKeyB64);
  expect(await countSessions()).toBe(0);
  await expect(resetIdentity(user.id)).rejects.toMatchObject({
    serverCode: 'E2EE_RECENTLY_ROTATED',
  });
});

test('a check that has begun before a reset brings no old keys back', async () => {
  await resolveKeyState(user.id);
  const release = holdRequests('/api/e2ee/status');
  const check = resolveKeyState(user.id);
  // The server has shown the old key by now.
  await new Promise((resolve) => setTimeout(resolve, 200));
  const reset = resetIdentity(user.id);
  await new Promise((resolve) => setTimeout(resolve, 500));
  release();
  await Promise.all([check, reset]);
  const stored = await loadIdentity(user.id);
  expect(state()).toMatchObject({ status: 'unlocked', publicKeyB64: stored?.publicKeyB64 });
});

test('a tab that starts during a reset in another one does not ask for the recovery key', async () => {
  await resolveKeyState(user.id);
  const release = holdRequests('/api/e2ee/public-key');
  const reset = resetIdentity(user.id);
  const tab = openOtherTab();
  const { signIn: signInThere } =
    await tab.load<typeof import('@/testing/device')>('/src/testing/device.ts');
  const there = await tab.load<typeof import('./keyService')>('/src/crypto/identity/keyService.ts');
  const { useE2eeStore: store } = await tab.load<typeof import('./e2eeStore')>(
    '/src/crypto/identity/e2eeStore.ts',
  );
  const shown = new Set<string>();
  store.subscribe(({ status }) => shown.add(status));
  signInThere(user);
  const started = there.resolveKeyState(user.id);
  await new Promise((resolve) => setTimeout(resolve, 300));
  release();
  await Promise.all([reset, started]);
  expect(store.getState()).toMatchObject({ publicKeyB64: state().publicKeyB64 });
  expect([...shown]).toEqual(['loading', 'unlocked']);
  tab.close();
});

test('a reset for which the device has no room changes nothing either', async () => {
  await resolveKeyState(user.id);
  const { publicKeyB64 } = state();
  const reset = withFullDisk(() => resetIdentity(user.id));
  await expect(reset).rejects.toThrow('This device has no room left');
  expect(state()).toMatchObject({ status: 'unlocked', publicKeyB64, error: null });
  expect((await getE2eeStatus()).keyVersion).toBe(1);
});

test('a reset whose outcome is unknown is finished at the next start', async () => {
  await resolveKeyState(user.id);
  await controlServer(e2ee('public-key', { method: 'POST', kind: 'lose-answer' }));
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await controlServer(e2ee('public-key', { method: 'GET' }));
  await expect(resetIdentity(user.id)).rejects.toMatchObject({ code: 'IDENTITY_UNFINISHED' });
  expect(state().error).not.toContain('Nothing was changed');
  network.mockRestore();
  // Another try must not forget the keys that the server shows by now, nor overwrite what cannot be read.
  const reset = withUnreadable(vaultStores.appSecrets, () => resetIdentity(user.id));
  await expect(reset).rejects.toThrow('Osmire could not open protected storage');
  await expect(resetIdentity(user.id)).rejects.toMatchObject({
    serverCode: 'E2EE_RECENTLY_ROTATED',
  });
  await resolveKeyState(user.id);
  const published = await apiGet(`/api/e2ee/public-key/${user.id}`);
  expect(state()).toMatchObject({ status: 'unlocked', keyVersion: 2 });
  expect(published).toMatchObject({ publicKey: state().publicKeyB64 });
});

test('a reset that the storage interrupts is finished before the new keys are used', async () => {
  await resolveKeyState(user.id);
  await leaveSession();
  const remove = IDBObjectStore.prototype.delete;
  const failure = vi.spyOn(IDBObjectStore.prototype, 'delete').mockImplementation(function (
    this: IDBObjectStore,
    key,
  ) {
    if (this.name !== vaultStores.ratchetSessions) return remove.call(this, key);
    this.transaction.abort();
    return {} as IDBRequest<undefined>;
  });
  await expect(resetIdentity(user.id)).rejects.toMatchObject({ code: 'IDENTITY_UNFINISHED' });
  failure.mockRestore();
  expect(await countSessions()).toBe(1);
  await resolveKeyState(user.id);
  expect(state()).toMatchObject({ status: 'unlocked', keyVersion: 2 });
  expect(await countSessions()).toBe(0);
});

test('what an earlier version left readable is sealed, without a search at every start', async () => {
  await resolveKeyState(user.id);
  await expect.poll(() => localStorage.getItem('osmire.vault.protectedAt')).not.toBeNull();
  const row = {
    id: `${user.id}:1`,
    userId: user.id,
    dialogId: 1,
    messageId: 1,
    text: 'in the clear',
  };
  const isReadable = async () =>
    'text' in
    (await vaultRequest(vaultStores.messagePlaintext, 'readonly', (store) => store.get(row.id)));
  await vaultRequest(vaultStores.messagePlaintext, 'readwrite', (store) => store.put(row));
  vi.useFakeTimers({ toFake: ['Date'] });
  try {
    vi.setSystemTime(Date.now() + 6 * DAY);
    await resolveKeyState(user.id);
    expect(await isReadable()).toBe(true);
    vi.setSystemTime(Date.now() + 2 * DAY);
    await resolveKeyState(user.id);
    await expect.poll(isReadable).toBe(false);
  } finally {
    vi.useRealTimers();
  }
});

test('an account in standard mode asks the server nothing and gets no keys', async () => {
  useAuthStore.getState().setUser({ ...user, encryptionMode: 'standard' });
  await resolveKeyState(user.id);
  expect(state().status).toBe('disabled');
  expect((await getE2eeStatus()).hasPublicKey).toBe(false);
});

test('after five weeks away, first messages of new people can be read', async () => {
  await resolveKeyState(user.id);
  // The last thing to be published.
  const statement = async () => (await getCapabilityStatement(user.id)).capabilities;
  await expect.poll(statement, { timeout: 10_000 }).not.toBeNull();
  const { privateKey, publicKeyB64 } = state();
  if (!privateKey || !publicKeyB64) throw new Error('The keys are locked.');
  const firstMessageTo = async (peerId: number) => {
    const { userId, identity } = await registerPerson();
    const { wire } = await encryptDirectMessage(identity, userId, peerId, 'Hello');
    await controlServer({ actAs: peerId });
    return { userId, wire };
  };
  const moveClocks = async (days: number) => {
    vi.setSystemTime(Date.now() + days * DAY);
    await controlServer({ moveClock: days * DAY });
  };

  vi.useFakeTimers({ toFake: ['Date'] });
  try {
    await moveClocks(34);
    const sentWhileAway = await firstMessageTo(user.id);
    await moveClocks(1);
    const { signedPreKey: outdated } = await getPrekeyStatus();
    await resolveKeyState(user.id);
    const renewed = async () => (await getPrekeyStatus()).signedPreKey?.keyId;
    await expect.poll(renewed, { timeout: 10_000 }).not.toBe(outdated?.keyId);
    for (const { userId, wire } of [sentWhileAway, await firstMessageTo(user.id)]) {
      const opened = decryptDirectMessage({ privateKey, publicKeyB64 }, user.id, userId, wire);
      expect((await opened).plaintext).toBe('Hello');
    }
  } finally {
    vi.useRealTimers();
  }
});
