import { askAgain } from '@/api/askAgain';
import { isApiError } from '@/api/errors';
import type { E2eeStatus } from '@/contract/encryption';
import { getE2eeStatus, setAccountEncryptionMode } from '@/crypto/keyServer';
import { invalidateAllPeers } from '@/crypto/protocol/envelopes/pairKeys';
import { isSamePublicKey } from '@/crypto/protocol/publicIdentity';
import { newRecoveryKey } from '@/crypto/protocol/recovery/recoveryKey';
import { text } from '@/i18n/text';
import { whenIdle } from '@/lib/whenIdle';
import { currentUserId, useAuthStore } from '@/session/authStore';
import { isE2eeSupported } from '@/session/device';
import { isSignedIn, requireSession } from '@/session/session';
import { requireVaultKey } from '@/storage/localVault';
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
import { noKeys, useE2eeStore } from './e2eeStore';
import { noteReplacedKeys } from './epoch';
import { keepBackedUp } from './keepBackedUp';
import { describeFullStorage, describeStorageFailure, inPlainWords } from './keyStorageFailure';
import {
  type AccountIdentity,
  DamagedIdentityError,
  loadIdentity,
  protectLegacyIdentities,
} from './keystore';
import { protectLegacyStores } from './legacyStores';
import { createIdentity, uploadFirstBackup } from './newIdentity';
import { hasReadableBackup, identityStanding, readServerKeys, type ServerKeys } from './serverKeys';
import {
  installIdentity,
  keyTurns,
  publishIdentity,
  resumeSuccession,
  UnfinishedIdentityError,
  withKeyLife,
} from './succession';
import { tryLater } from './tryLater';

/** Another tab has given the account its first identity while this one was about to. */
class IdentityExistsError extends Error {}

/** Without an answer of the server, which did not come, this device cannot tell what becomes of its keys. */
class UnansweredError extends Error {}

const SERVER_PATIENCE = 1000;
/** So long people wait for their keys before they are told that the server does not answer. */
const ALARM_AFTER = 30_000;
const PAUSE = 3000;

const running = new Map<number, Promise<void>>();

/**
 * Brings this device's keys into use. Never rejects: the outcome stands in `useE2eeStore`. No failure of
 * storage, network or server creates, resets or rotates keys.
 */
export function resolveKeyState(userId: number): Promise<void> {
  return joinResolution(userId, true);
}

function joinResolution(userId: number, isShown: boolean): Promise<void> {
  let run = running.get(userId);
  if (run === undefined) {
    run = keyTurns
      .run(userId, () => resolvePatiently(userId, isShown))
      .catch((error: unknown) => {
        console.warn('[E2EE] Key setup did not finish.', error);
        // Keys that are in use already stay so.
        if (useE2eeStore.getState().status === 'unlocked') return resolveLater(userId);
        if (error instanceof UnansweredError) return fail(userId, error.message);
        const otherwise = text(
          "Encryption setup could not finish. Retry loading this device's saved keys; if it still fails, restore your encryption recovery key. Your existing keys were not reset.",
        );
        fail(userId, describeFullStorage(error, otherwise));
      })
      .finally(() => running.delete(userId));
    running.set(userId, run);
  }
  return run;
}

function mayPass(error: unknown): boolean {
  if (error instanceof UnfinishedIdentityError) return mayPass(error.cause);
  return error instanceof UnansweredError || (isApiError(error) && error.isRetryable);
}

/** The alarm about keys is for what does not pass by itself: a busy server has done nothing to them. */
async function resolvePatiently(userId: number, isShown: boolean): Promise<void> {
  const begun = performance.now();
  const isTold = useE2eeStore.getState().status === 'error';
  for (;;) {
    try {
      return await runKeyResolution(userId, isShown);
    } catch (error) {
      // Nobody waits who has read the alarm or has keys in use, and replacing the keys has to wait for this.
      const isAwaited = !isTold && useE2eeStore.getState().status !== 'unlocked';
      const isOver = !navigator.onLine || performance.now() - begun > ALARM_AFTER;
      if (!isAwaited || isOver || !mayPass(error) || !isSignedIn(userId)) throw error;
      await new Promise((resolve) => setTimeout(resolve, PAUSE));
    }
  }
}

/** What could not be found out is asked again, and nothing goes from the screen meanwhile. */
function resolveLater(userId: number): void {
  tryLater(userId, () => {
    const { status } = useE2eeStore.getState();
    // Somebody may be typing a recovery key by now.
    if (status === 'error' || status === 'unlocked') void joinResolution(userId, false);
  });
}

function healError({ status }: { status: string }): void {
  const userId = currentUserId();
  if (status === 'error' && userId !== null) resolveLater(userId);
}

useE2eeStore.subscribe(healError);
// This file may have been what could not be loaded.
healError(useE2eeStore.getState());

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

/** The account has other keys than this device, with which nothing may be written any more. */
async function askForRecoveryKey(
  userId: number,
  publicKeyB64: string | null,
  status: E2eeStatus,
): Promise<void> {
  if (!isSignedIn(userId)) return;
  noteReplacedKeys().catch(() => undefined);
  useE2eeStore.setState(({ status: shown }) => ({
    ...noKeys,
    status: shown === 'unlocked' ? 'loading' : shown,
  }));
  const unread = text(
    'Osmire could not read your encrypted key backup. Nothing was reset; retry when the connection is stable.',
  );
  const canRestore = await hasReadableBackup(status).catch(() => {
    throw new UnansweredError(unread);
  });
  if (canRestore === null) fail(userId, unread);
  else if (isSignedIn(userId)) useE2eeStore.getState().setLocked(publicKeyB64, canRestore);
}

async function openStorage(userId: number): Promise<AccountIdentity | null> {
  await requireVaultKey(userId);
  protectLegacyStores().catch(() => undefined);
  await protectLegacyIdentities();
  return (await loadIdentity(userId)) ?? null;
}

async function runKeyResolution(userId: number, isShown: boolean): Promise<void> {
  const user = useAuthStore.getState().user;
  if (user?.id !== userId) return;
  if (!isE2eeSupported()) {
    fail(userId, text('This browser does not support the Web Crypto features Osmire needs.'));
    return;
  }
  if (isShown) useE2eeStore.getState().setLoading();
  let identity: AccountIdentity | null;
  try {
    identity = await openStorage(userId);
  } catch (error) {
    if (useE2eeStore.getState().status === 'unlocked') throw error;
    const isLost = error instanceof DamagedIdentityError && user.encryptionMode !== 'standard';
    const status = isLost ? await askAgain(getE2eeStatus).catch(() => null) : null;
    if (status?.hasBackup) await askForRecoveryKey(userId, null, status);
    else fail(userId, describeStorageFailure(error));
    return;
  }
  if (user.encryptionMode === 'standard') {
    await unlockStandardMode(userId, identity);
    return;
  }
  const answer = readServerKeys(userId);
  if (isShown && identity !== null && !(await comesSoon(answer))) {
    // On a line that hardly moves, as without one, people go on with the keys that they have.
    await unlockWith(await deriveOwnKeys(identity));
  }
  let server = await answer;
  // What the server said is about whoever is signed in by now.
  if (!isSignedIn(userId)) return;
  const { status, published } = server;
  const successor = await resumeSuccession(
    userId,
    status && published && { publicKey: published.publicKey, keyVersion: status.keyVersion },
  );
  if (successor !== null) {
    identity = successor;
    // Another tab may have published it since the server answered.
    server = await readServerKeys(userId);
  }
  // Another tab seals the first keys before it publishes them: what the server knows is here by now.
  identity ??= (await loadIdentity(userId)) ?? null;
  if (identity === null) await resolveWithoutIdentity(userId, server.status);
  else await resolveWithIdentity(identity, server);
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

/** Nothing happens to keys that are in use already: every message on the screen would be opened again. */
async function bringIntoUse(keys: AccountKeys): Promise<void> {
  const { status, publicKeyB64, pqPublicKeyB64, keyVersion } = useE2eeStore.getState();
  const isInUse =
    status === 'unlocked' &&
    publicKeyB64 === keys.identity.publicKeyB64 &&
    pqPublicKeyB64 === keys.mlKem.publicKeyB64 &&
    keyVersion === keys.identity.keyVersion;
  if (!isInUse) await unlockWith(keys);
}

async function resolveWithIdentity(stored: AccountIdentity, server: ServerKeys): Promise<void> {
  const { userId } = stored;
  const { status } = server;
  const keys = await deriveOwnKeys(stored);
  const { publicKeyB64 } = keys.identity;
  const pqPublicKeyB64 = keys.mlKem.publicKeyB64;
  const standing = identityStanding(publicKeyB64, pqPublicKeyB64, server);
  if (standing === 'unknown' || status === null) {
    await bringIntoUse(keys);
    if (status !== null) registerThisDevice(keys);
    resolveLater(userId);
    return;
  }
  if (standing === 'replaced') {
    // Another tab may be the one that has replaced it.
    const present = await withKeyLife(userId, () => loadIdentity(userId));
    if (present && !isSamePublicKey(present.publicKeyB64, publicKeyB64)) {
      await resolveWithIdentity(present, await readServerKeys(userId));
      return;
    }
    await askForRecoveryKey(userId, publicKeyB64, status);
    return;
  }
  let keyVersion = Math.max(
    keys.identity.keyVersion,
    standing === 'unpublished' ? 0 : status.keyVersion,
  );
  if (standing !== 'current') {
    const allowRotation = standing === 'without-ml-kem';
    const publication = publishIdentity(keys.identity, { pqPublicKeyB64, allowRotation });
    keyVersion = Math.max(keyVersion, await publication.catch(() => 0));
  }
  const identity = await rememberKeyVersion(keys.identity, keyVersion);
  await bringIntoUse({ ...keys, identity });
  whenIdle(async () => {
    await keepBackedUp(identity.userId);
    await keepReachable(identity.userId);
  });
  registerThisDevice(keys);
}

async function resolveWithoutIdentity(userId: number, status: E2eeStatus | null): Promise<void> {
  if (status === null) {
    throw new UnansweredError(
      text(
        'Osmire could not verify your encryption state. Your keys were not changed. Check your connection and retry.',
      ),
    );
  }
  if (status.hasBackup || status.hasPublicKey) {
    await askForRecoveryKey(userId, null, status);
    return;
  }
  try {
    await provisionNewIdentity(userId);
  } catch (error) {
    if (!(error instanceof IdentityExistsError)) throw error;
    await runKeyResolution(userId, true);
  }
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
export function resetIdentity(userId: number, acknowledgeRecentRotation = false): Promise<string> {
  return keyTurns.run(userId, () => replaceIdentity(userId, acknowledgeRecentRotation));
}

async function replaceIdentity(
  userId: number,
  acknowledgeRecentRotation: boolean,
): Promise<string> {
  const before = useE2eeStore.getState();
  try {
    return await provisionNewIdentity(userId, true, acknowledgeRecentRotation);
  } catch (error) {
    const isUntouched = useE2eeStore.getState().status === 'loading' && isSignedIn(userId);
    if (error instanceof UnfinishedIdentityError) {
      // The account may have its new keys already: nothing is to be written with the old ones.
      if (isSignedIn(userId)) useE2eeStore.setState(noKeys);
      fail(userId, describeFullStorage(error, error.message));
    } else if (isUntouched && before.status !== 'loading') {
      // Keys that this device was working with are still the account's.
      useE2eeStore.setState(before);
    } else if (isUntouched) {
      fail(
        userId,
        text('Osmire could not create new encryption keys. Nothing was changed on the server.'),
      );
    }
    throw inPlainWords(error);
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
