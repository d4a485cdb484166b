import { isApiError } from '@/api/errors';
import type { E2eeStatus } from '@/contract/encryption';
import { generateIdentity, importPrivateKey } from '@/crypto/envelopes/identityKeys';
import { invalidateAllPeers } from '@/crypto/envelopes/pairKeys';
import { getKeyBackup, setAccountEncryptionMode } from '@/crypto/keyServer';
import { createSigningKeyPair } from '@/crypto/prekeys/prekeys';
import { isSamePublicKey } from '@/crypto/publicIdentity';
import { text } from '@/i18n/text';
import { base64Encode } from '@/lib/bytes';
import { whenIdle } from '@/lib/whenIdle';
import { useAuthStore } from '@/session/authStore';
import { isE2eeSupported } from '@/session/device';
import { isSignedIn, requireSession } from '@/session/session';
import { requireVaultKey } from '@/storage/localVault';
import { isStorageFull, isStorageRefused } from '@/storage/storageFailure';
import { toast } from '@/ui/overlays/toast';
import {
  type AccountKeys,
  deriveOwnKeys,
  holdKeys,
  identityNews,
  keepReachable,
  registerThisDevice,
  rememberKeyVersion,
  unlockWith,
} from './activation';
import { isReadableBackupFormat } from './backupFormats';
import { useE2eeStore } from './e2eeStore';
import { noteReplacedKeys } from './epoch';
import { keepBackedUp } from './keepBackedUp';
import {
  type AccountIdentity,
  DamagedIdentityError,
  loadIdentity,
  protectLegacyIdentities,
} from './keystore';
import { protectLegacyStores } from './legacyStores';
import { newRecoveryKey, type RecoveryKey } from './recoveryKey';
import { identityStanding, readServerKeys, type ServerKeys } from './serverKeys';
import {
  installIdentity,
  publishIdentity,
  resumeSuccession,
  UnfinishedIdentityError,
  withKeyLife,
} from './succession';

/** Another tab has given the account its first identity while this one was about to. */
class IdentityExistsError extends Error {}

const SERVER_PATIENCE = 1000;

const running = new Map<number, Promise<void>>();

/**
 * Brings this device's keys into use. Never rejects: the outcome stands in `useE2eeStore`. No failure of
 * storage, network or server creates, resets or rotates keys.
 */
export function resolveKeyState(userId: number): Promise<void> {
  let run = running.get(userId);
  if (run === undefined) {
    run = runKeyResolution(userId)
      .catch((error: unknown) => {
        console.warn('[E2EE] Key setup did not finish.', error);
        fail(
          userId,
          text(
            "Encryption setup could not finish. Retry loading this device's saved keys; if it still fails, restore your encryption recovery key. Your existing keys were not reset.",
          ),
        );
      })
      .finally(() => running.delete(userId));
    running.set(userId, run);
  }
  return run;
}

/** For news that a run under way may have missed. */
async function resolveAfresh(userId: number): Promise<void> {
  await running.get(userId);
  await resolveKeyState(userId);
}

/** A run that was under way when the news came may have brought the new keys already. */
async function holdsStoredKeys(userId: number): Promise<boolean> {
  await running.get(userId);
  const stored = await loadIdentity(userId).catch(() => undefined);
  const { status, publicKeyB64 } = useE2eeStore.getState();
  return status === 'unlocked' && isSamePublicKey(stored?.publicKeyB64, publicKeyB64);
}

identityNews.onmessage = async ({ data: userId }: MessageEvent<number>) => {
  if (!isSignedIn(userId) || (await holdsStoredKeys(userId))) return;
  if (isSignedIn(userId)) await resolveAfresh(userId);
};

function fail(userId: number, message: string): void {
  if (isSignedIn(userId)) useE2eeStore.getState().setError(message);
}

function lock(userId: number, publicKeyB64: string | null, formatVersion?: number): void {
  if (!isSignedIn(userId)) return;
  noteReplacedKeys().catch(() => undefined);
  useE2eeStore.getState().setLocked(publicKeyB64, isReadableBackupFormat(formatVersion));
}

async function openStorage(userId: number): Promise<AccountIdentity | null> {
  await requireVaultKey(userId);
  protectLegacyStores().catch(() => undefined);
  await protectLegacyIdentities();
  return (await loadIdentity(userId)) ?? null;
}

function describeStorageFailure(error: unknown): string {
  if (isStorageFull(error)) {
    return text('This device has no room left for your keys. Free some space, then retry.');
  }
  if (isStorageRefused(error)) {
    return text(
      'This browser keeps nothing for Osmire. Leave private browsing, or allow site data in its settings, then retry.',
    );
  }
  return text(
    'Osmire could not open protected storage on this device. No message was decrypted; close other Osmire tabs and retry.',
  );
}

async function runKeyResolution(userId: number): Promise<void> {
  const user = useAuthStore.getState().user;
  if (user?.id !== userId) return;
  if (!isE2eeSupported()) {
    fail(userId, text('This browser does not support the Web Crypto features Osmire needs.'));
    return;
  }
  useE2eeStore.getState().setLoading();
  let identity: AccountIdentity | null;
  try {
    identity = await openStorage(userId);
  } catch (error) {
    const isLost = error instanceof DamagedIdentityError && user.encryptionMode !== 'standard';
    const backup = isLost ? await getKeyBackup().catch(() => null) : null;
    if (backup?.hasBackup) lock(userId, null, backup.formatVersion);
    else fail(userId, describeStorageFailure(error));
    return;
  }
  if (user.encryptionMode === 'standard') {
    await unlockStandardMode(userId, identity);
    return;
  }
  const answer = readServerKeys(userId);
  if (identity !== null && !(await comesSoon(answer))) {
    // On a line that hardly moves, as without one, people go on with the keys that they have.
    await unlockWith(await deriveOwnKeys(identity));
  }
  const { status, published } = await answer;
  // What the server said is about whoever is signed in by now.
  if (!isSignedIn(userId)) return;
  identity =
    (await resumeSuccession(
      userId,
      status && published && { publicKey: published.publicKey, keyVersion: status.keyVersion },
    )) ?? identity;
  // Another tab seals the first keys before it publishes them: what the server knows is here by now.
  identity ??= (await loadIdentity(userId)) ?? null;
  if (identity === null) await resolveWithoutIdentity(userId, status);
  else await resolveWithIdentity(identity, { status, published });
}

function comesSoon(answer: Promise<unknown>): Promise<boolean> {
  const patience = new Promise<boolean>((resolve) => setTimeout(resolve, SERVER_PATIENCE, false));
  return Promise.race([answer.then(() => true), patience]);
}

/** Standard mode asks the server nothing and publishes nothing. */
async function unlockStandardMode(userId: number, stored: AccountIdentity | null): Promise<void> {
  if (stored !== null) holdKeys(await deriveOwnKeys(stored));
  else if (isSignedIn(userId)) useE2eeStore.getState().setDisabled();
}

async function resolveWithIdentity(stored: AccountIdentity, server: ServerKeys): Promise<void> {
  const { userId } = stored;
  const { status } = server;
  const keys = await deriveOwnKeys(stored);
  const { publicKeyB64 } = keys.identity;
  const pqPublicKeyB64 = keys.mlKem.publicKeyB64;
  const standing = identityStanding(publicKeyB64, pqPublicKeyB64, server);
  if (standing === 'unknown') {
    await unlockWith(keys);
    if (status !== null) registerThisDevice(keys);
    return;
  }
  if (standing === 'replaced') {
    // Another tab may be the one that has replaced it.
    const present = await withKeyLife(userId, () => loadIdentity(userId));
    if (present && !isSamePublicKey(present.publicKeyB64, publicKeyB64)) {
      await resolveWithIdentity(present, await readServerKeys(userId));
      return;
    }
    const backup = await getKeyBackup().catch(() => null);
    lock(userId, publicKeyB64, backup?.formatVersion);
    return;
  }
  let keyVersion = Math.max(
    keys.identity.keyVersion,
    standing === 'unpublished' ? 0 : (status?.keyVersion ?? 0),
  );
  if (standing !== 'current') {
    const allowRotation = standing === 'without-ml-kem';
    const publication = publishIdentity(keys.identity, { pqPublicKeyB64, allowRotation });
    keyVersion = Math.max(keyVersion, await publication.catch(() => 0));
  }
  const identity = await rememberKeyVersion(keys.identity, keyVersion);
  await unlockWith({ ...keys, identity });
  whenIdle(async () => {
    await keepBackedUp(identity.userId);
    await keepReachable(identity.userId);
  });
  registerThisDevice(keys);
}

async function resolveWithoutIdentity(userId: number, status: E2eeStatus | null): Promise<void> {
  if (status === null) {
    fail(
      userId,
      text(
        'Osmire could not verify your encryption state. Your keys were not changed. Check your connection and retry.',
      ),
    );
    return;
  }
  if (status.hasBackup) {
    const backup = await getKeyBackup().catch(() => null);
    if (backup !== null) lock(userId, null, backup.formatVersion);
    else {
      fail(
        userId,
        text(
          'Osmire could not read your encrypted key backup. Nothing was reset; retry when the connection is stable.',
        ),
      );
    }
    return;
  }
  if (status.hasPublicKey) {
    lock(userId, null);
    return;
  }
  try {
    await provisionNewIdentity(userId);
  } catch (error) {
    if (!(error instanceof IdentityExistsError)) throw error;
    await runKeyResolution(userId);
  }
}

async function createIdentity(userId: number, recoveryKey: RecoveryKey): Promise<AccountKeys> {
  const [generated, signing] = await Promise.all([generateIdentity(), createSigningKeyPair()]);
  return {
    identity: {
      userId,
      privateKey: await importPrivateKey(generated.privateJwk),
      privateJwk: generated.privateJwk,
      publicKeyB64: generated.publicKeyB64,
      pqSeedB64: generated.pqSeedB64,
      signingJwk: signing.privateJwk,
      signingPublicKeyB64: signing.publicKeyB64,
      keyVersion: 0,
      createdAt: new Date().toISOString(),
      unconfirmedRecoveryB64: base64Encode(recoveryKey.bytes),
    },
    mlKem: {
      seedB64: generated.pqSeedB64,
      publicKeyB64: generated.pqPublicKeyB64,
      secretKeyB64: generated.pqSecretKeyB64,
    },
  };
}

async function uploadFirstBackup(
  { identity, mlKem }: AccountKeys,
  recoveryKey: RecoveryKey,
): Promise<boolean> {
  const { encryptRecoveryBackup, uploadRecoveryBackup } = await import('./recoveryBackup');
  const backup = await encryptRecoveryBackup(
    identity.privateJwk,
    mlKem.seedB64,
    recoveryKey.bytes,
    identity.signingJwk ?? {},
    1,
    identity.keyVersion,
  );
  return uploadRecoveryBackup(identity.userId, backup);
}

/** Gives the new recovery key in display form. */
async function provisionNewIdentity(
  userId: number,
  allowRotation = false,
  acknowledgeRecentRotation = false,
): Promise<string> {
  requireSession(userId);
  useE2eeStore.getState().setLoading();
  invalidateAllPeers();
  const recoveryKey = newRecoveryKey();
  const { keys, backedUp } = await withKeyLife(userId, async () => {
    if (!allowRotation && (await loadIdentity(userId))) throw new IdentityExistsError();
    const created = await createIdentity(userId, recoveryKey);
    const identity = await installIdentity(created.identity, {
      pqPublicKeyB64: created.mlKem.publicKeyB64,
      allowRotation,
      acknowledgeRotationCap: allowRotation,
      acknowledgeRecentRotation,
    });
    const installed = { ...created, identity };
    // The keys are in place: what becomes of the backup is no failure of theirs.
    const backedUp = await uploadFirstBackup(installed, recoveryKey).catch(() => false);
    return { keys: installed, backedUp };
  });
  void keepReachable(userId, true);
  if (!backedUp) void keepBackedUp(userId);
  registerThisDevice(keys);
  await unlockWith(keys);
  identityNews.postMessage(userId);
  if (isSignedIn(userId)) {
    useE2eeStore.getState().setPendingRecovery(recoveryKey.display);
    if (!backedUp) {
      toast.warning(
        'Backup not uploaded',
        'Save this recovery key — it stays the right one, and the upload retries automatically.',
      );
    }
  }
  return recoveryKey.display;
}

/** Gives the new recovery key in display form. */
export async function resetIdentity(
  userId: number,
  acknowledgeRecentRotation = false,
): Promise<string> {
  const before = useE2eeStore.getState();
  try {
    return await provisionNewIdentity(userId, true, acknowledgeRecentRotation);
  } catch (error) {
    if (isApiError(error) && before.status === 'unlocked') {
      // Refused: the keys that this device was working with are still the account's.
      if (isSignedIn(userId)) useE2eeStore.setState(before);
      throw error;
    }
    fail(
      userId,
      error instanceof UnfinishedIdentityError
        ? error.message
        : text('Osmire could not create new encryption keys. Nothing was changed on the server.'),
    );
    throw error;
  }
}

/** Gives the recovery key that waits to be shown, or null. */
export async function enableAccountEncryption(userId: number): Promise<string | null> {
  await setAccountEncryptionMode({ mode: 'secure' });
  const { user, setUser } = useAuthStore.getState();
  if (user?.id === userId) setUser({ ...user, encryptionMode: 'secure' });
  await resolveAfresh(userId);
  return useE2eeStore.getState().pendingRecovery;
}
