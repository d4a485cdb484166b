/*
 * Drives a recovery key through its life against a controllable test server: shown, confirmed,
 * used for a restore, replaced, and uploaded late. Before each test a fresh account signs in, and
 * its user, identity and recovery key go into module variables. Results are read from the shared
 * store, the saved identity record and the server. Faults wait on the server for the next matching
 * requests, so their place and number in a test matter.
 */
import { beforeEach, expect, test } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import { loadSession, saveSession, sessionId } from '@/crypto/direct/sessionStore';
import { getKeyBackup, publishPublicKey } from '@/crypto/keyServer';
import { generateIdentity, importPrivateKey } from '@/crypto/protocol/envelopes/identityKeys';
import { newRecoveryKey } from '@/crypto/protocol/recovery/recoveryKey';
import { base64Encode } from '@/lib/bytes';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { withFullDisk } from '@/testing/disk';
import { holdRequests } from '@/testing/network';
import { openOtherTab } from '@/testing/otherTab';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { useE2eeStore } from './e2eeStore';
import { resolveKeyState } from './keyService';
import { type AccountIdentity, loadIdentity, saveIdentity } from './keystore';
import {
  confirmPendingRecovery,
  ensureRecoveryBackup,
  regenerateRecoveryKey,
  unlockWithRecovery,
  uploadWaitingBackup,
} from './recovery';

let user: CurrentUser;
/**
 * A snapshot from the start of the test. It still holds the first keys after `loseKeys` has
 * overwritten the record, so a restore can be compared with it.
 */
let identity: AccountIdentity;
let recoveryKey: string;

const state = () => useE2eeStore.getState();

/**
 * Reads the record anew, because the `identity` snapshot does not follow changes such as a
 * forgotten `unconfirmedRecoveryB64`.
 */
async function readIdentity(): Promise<AccountIdentity> {
  const stored = await loadIdentity(user.id);
  if (stored === undefined) throw new Error('This device has no identity.');
  return stored;
}

beforeEach(async () => {
  await controlServer({ clear: true });
  user = await signInNewAccount();
  state().clear();
  await resolveKeyState(user.id);
  identity = await readIdentity();
  recoveryKey = state().pendingRecovery ?? '';
});

const failing = (path: string, method: string, times = 1) =>
  controlServer({
    fault: { path: `/api/e2ee/${path}`, method, kind: 'refuse', status: 503, times },
  });

/** Whether the next start shows a recovery key again. */
async function showsKeyAgain(): Promise<boolean> {
  // The old snapshot will do: only its user id and public key are used, and the record is loaded
  // again. If the public key no longer matches the record, nothing happens. `pendingRecovery` must
  // be null beforehand, or the answer says nothing.
  await ensureRecoveryBackup(identity);
  return state().pendingRecovery !== null;
}

test('keys that this device can no longer open come back with the recovery key', async () => {
  const { publicKeyB64 } = identity;
  const rows = vaultStores.identities;
  const row = await vaultRequest(rows, 'readonly', (store) => store.get(user.id));
  // Flips one bit, so the record is still there but its secrets do not open. The restore takes its
  // keys from the server's backup instead.
  row.protectedSecrets.ciphertext[0] ^= 1;
  await vaultRequest(rows, 'readwrite', (store) => store.put(row));
  await resolveKeyState(user.id);
  expect(state()).toMatchObject({ status: 'locked', canRestore: true });
  await unlockWithRecovery(user.id, recoveryKey);
  expect(state()).toMatchObject({ status: 'unlocked', publicKeyB64 });
});

test('a recovery key is shown until the person has kept it, and stored until it opens the backup', async () => {
  // Clears only what is on display, as a reload would. The record still has the key's bytes, and
  // the same key is rebuilt from them.
  state().setPendingRecovery(null);
  expect(await showsKeyAgain()).toBe(true);
  expect(state().pendingRecovery).toBe(recoveryKey);

  // As if the page were closed right after "Done".
  const release = holdRequests('/api/e2ee/key-backup');
  const confirmed = confirmPendingRecovery();
  // The store is cleared before the backup is asked for, so this is reached while that request is
  // still held.
  await expect.poll(() => state().pendingRecovery).toBeNull();
  // The held request now fails once released. `confirmPendingRecovery` swallows the error, so the
  // key stays in the record.
  await failing('key-backup', 'GET');
  release();
  await confirmed;
  expect((await readIdentity()).unconfirmedRecoveryB64).toBeDefined();
  // The fingerprint noted at "Done" matches, so this start forgets the key instead of showing it,
  // which finishes the interrupted confirmation.
  expect(await showsKeyAgain()).toBe(false);
  expect((await readIdentity()).unconfirmedRecoveryB64).toBeUndefined();
});

/** Another device of the account has replaced its keys; this one holds others, and a session. */
async function loseKeys(): Promise<void> {
  const other = await generateIdentity();
  // These keys were never published, so they do not match the account's public key on the server,
  // and resolving the state locks the device. The backup there still belongs to `identity`.
  await saveIdentity({
    ...identity,
    privateJwk: other.privateJwk,
    privateKey: await importPrivateKey(other.privateJwk),
    publicKeyB64: other.publicKeyB64,
    pqSeedB64: other.pqSeedB64,
    unconfirmedRecoveryB64: undefined,
  });
  // Only the ids are filled in, hence the cast. The session serves as a witness: it may disappear
  // only when a restore succeeds.
  const session = { id: sessionId(user.id, 99), userId: user.id, peerUserId: 99 };
  await saveSession(session as Parameters<typeof saveSession>[0]);
  await resolveKeyState(user.id);
}

test('a recovery key that is kept in one tab is shown in no other', async () => {
  await confirmPendingRecovery();
  const entry = `osmire.recovery-key-kept.${user.id}`;
  const kept = localStorage.getItem(entry) ?? '';
  const tab = openOtherTab();
  state().setPendingRecovery(recoveryKey);
  // Browsers send `storage` events only to other documents, and only when the value changes. So
  // the write comes from another tab, and a different value goes first; that one matches no
  // fingerprint and hides nothing.
  tab.window.localStorage.setItem(entry, 'another key');
  tab.window.localStorage.setItem(entry, kept);
  await expect.poll(() => state().pendingRecovery).toBeNull();
  tab.close();
});

test('a restore touches nothing of the device before the server accepts it', async () => {
  await loseKeys();
  const locked = state();
  expect(locked).toMatchObject({ status: 'locked', canRestore: true });

  // A well-formed key of another backup: it passes parsing and fails at decryption.
  await expect(unlockWithRecovery(user.id, newRecoveryKey().display)).rejects.toThrow(
    'Incorrect recovery key',
  );
  expect(state()).toEqual(locked);
  // Here the key is right and the backup opens, but the server turns down the public key. One
  // refusal only, so the last attempt below gets through.
  await controlServer({
    fault: { path: '/api/e2ee/public-key', method: 'POST', kind: 'refuse', status: 403, times: 1 },
  });
  await expect(unlockWithRecovery(user.id, recoveryKey)).rejects.toThrow();
  expect(state()).toEqual(locked);
  expect(await loadSession(user.id, 99)).toBeDefined();

  await unlockWithRecovery(user.id, recoveryKey.toLowerCase());
  expect(state()).toMatchObject({ status: 'unlocked', publicKeyB64: identity.publicKeyB64 });
  expect(await loadSession(user.id, 99)).toBeUndefined();
});

test('a device without room says so, and takes the recovery key once there is some', async () => {
  await loseKeys();
  const unlock = () => unlockWithRecovery(user.id, recoveryKey);
  // Nothing is set up again between the two calls: the failed restore has to leave the device able
  // to take the same key.
  await expect(withFullDisk(unlock)).rejects.toThrow('This device has no room left');
  await unlock();
  expect(state()).toMatchObject({ status: 'unlocked', publicKeyB64: identity.publicKeyB64 });
});

test('a new recovery key counts from the moment that the server has its backup', async () => {
  // With the first key confirmed, no key waits in the record, so a later `unconfirmedRecoveryB64`
  // could only come from a regeneration.
  await confirmPendingRecovery();
  await failing('key-backup', 'POST', 2);
  await expect(regenerateRecoveryKey()).rejects.toThrow('Could not upload the new backup.');
  // The failed regeneration left its key in the record. This start finds a current backup of the
  // same key version that does not open with it, and so drops the key without showing it.
  expect(await showsKeyAgain()).toBe(false);
  expect((await readIdentity()).unconfirmedRecoveryB64).toBeUndefined();

  // Moves the server's clock on until it wants a fresh sign-in before it takes another backup;
  // `actAs` below provides that.
  await controlServer({ moveClock: 3600_000 });
  await expect(regenerateRecoveryKey()).rejects.toMatchObject({ code: 'REAUTH_REQUIRED' });
  expect(state().pendingRecovery).toBeNull();
  await controlServer({ actAs: user.id });
  const newKey = await regenerateRecoveryKey();
  expect(state().pendingRecovery).toBe(newKey);
  // The first backup had generation 1. The failed attempts were sealed as 2 but never stored, so
  // the one that arrives is 2 as well.
  expect(await getKeyBackup()).toMatchObject({ generation: 2, identityKeyVersion: 1 });

  await loseKeys();
  await expect(unlockWithRecovery(user.id, recoveryKey)).rejects.toThrow('Incorrect recovery key');
  await unlockWithRecovery(user.id, newKey);
  expect(state().status).toBe('unlocked');
});

test('one failed question to the server fails neither a new recovery key nor its use', async () => {
  await failing('key-backup', 'GET');
  const newKey = await regenerateRecoveryKey();
  await loseKeys();
  // Set after `loseKeys`, so that both faults are left for the restore, which asks for the backup
  // and the public key through `askAgain`.
  await failing('key-backup', 'GET');
  await failing('public-key', 'GET');
  await unlockWithRecovery(user.id, newKey);
  expect(state().status).toBe('unlocked');
});

test.each([400, 403, 409, 429])(
  'refused with %i, a new recovery key leaves the one before to be shown again',
  async (status) => {
    const path = '/api/e2ee/key-backup';
    // A single refusal must end the call: if it were tried again, the second POST would meet no
    // fault and succeed.
    await controlServer({ fault: { path, method: 'POST', kind: 'refuse', status, times: 1 } });
    const { unconfirmedRecoveryB64 } = await readIdentity();
    // Guards the comparison below, which would also hold if both values were undefined.
    expect(unconfirmedRecoveryB64).toBeDefined();
    await expect(regenerateRecoveryKey()).rejects.toThrow('Could not upload the new backup.');
    expect((await readIdentity()).unconfirmedRecoveryB64).toBe(unconfirmedRecoveryB64);
  },
);

test('a backup that waits for the password asks for it', async () => {
  const kept = newRecoveryKey();
  const { keyVersion } = await publishNewIdentity(kept.bytes);
  // The old key still opens the backup on the server, but the public key derived from it is no
  // longer the account's.
  await expect(unlockWithRecovery(user.id, recoveryKey)).rejects.toThrow('replaced since');
  await controlServer({ moveClock: 3600_000 });
  await ensureRecoveryBackup(await readIdentity());
  expect(state().backupNeedsReauth).toBe(true);
  // `ensureRecoveryBackup` returns quietly when the server wants a password; the flag that is
  // still set makes this call throw.
  await expect(uploadWaitingBackup(user.id)).rejects.toThrow();
  await controlServer({ actAs: user.id });
  await uploadWaitingBackup(user.id);
  expect(state()).toMatchObject({ backupNeedsReauth: false, pendingRecovery: kept.display });
  expect(await getKeyBackup()).toMatchObject({ identityKeyVersion: keyVersion });
});

/** As a reset leaves the account when its backup did not arrive. */
async function publishNewIdentity(recoveryBytes: Uint8Array) {
  const next = await generateIdentity();
  const published = await publishPublicKey(next.publicKeyB64, next.pqPublicKeyB64, {
    allowRotation: true,
    acknowledgeRotationCap: true,
  });
  // Saves the new keys with the version that the server gave them, and leaves the backup alone.
  // The stored backup then has a lower key version than the record, which is why the waiting key
  // is uploaded rather than dropped.
  await saveIdentity({
    ...identity,
    privateJwk: next.privateJwk,
    publicKeyB64: next.publicKeyB64,
    pqSeedB64: next.pqSeedB64,
    keyVersion: published.keyVersion,
    unconfirmedRecoveryB64: base64Encode(recoveryBytes),
  });
  return published;
}
