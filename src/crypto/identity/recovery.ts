import { askAgain } from '@/api/askAgain';
import type { RecoveryBackup } from '@/contract/encryption';
import { getE2eeStatus, getKeyBackup, getUserPublicKey } from '@/crypto/keyServer';
import { deletePrivatePrekeys } from '@/crypto/prekeys/privatePrekeys';
import { ensureSigningIdentity } from '@/crypto/prekeys/upkeep';
import {
  deriveMlKemIdentity,
  importPrivateKey,
  publicKeyB64FromPrivateJwk,
} from '@/crypto/protocol/envelopes/identityKeys';
import { invalidateAllPeers } from '@/crypto/protocol/envelopes/pairKeys';
import { DecryptError } from '@/crypto/protocol/envelopes/staticEnvelope';
import { createSigningKeyPair, signingPublicKeyFromJwk } from '@/crypto/protocol/prekeys';
import { isSamePublicKey } from '@/crypto/protocol/publicIdentity';
import {
  CURRENT_BACKUP_FORMAT,
  FIRST_COMPLETE_FORMAT,
  isReadableBackupFormat,
} from '@/crypto/protocol/recovery/backupFormats';
import {
  newRecoveryKey,
  parseRecoveryKey,
  type RecoveryKey,
  recoveryKeyFromBytes,
} from '@/crypto/protocol/recovery/recoveryKey';
import {
  decryptRecoveryBackup,
  encryptRecoveryBackup,
} from '@/crypto/protocol/recovery/sealedBackup';
import { text } from '@/i18n/text';
import { type Bytes, base64Decode, base64Encode, sha256, wipe } from '@/lib/bytes';
import { safeStorage } from '@/lib/storage';
import { currentUserId } from '@/session/authStore';
import { isSignedIn } from '@/session/session';
import { requireVaultKey } from '@/storage/localVault';
import { toast } from '@/ui/overlays/toast';
import {
  type AccountKeys,
  deriveOwnKeys,
  identityNews,
  keepReachable,
  registerThisDevice,
  unlockWith,
} from './activation';
import { useE2eeStore } from './e2eeStore';
import { inPlainWords } from './keyStorageFailure';
import { type AccountIdentity, loadIdentity, updateIdentity } from './keystore';
import { publicationOf, publishUntilThere } from './publication';
import {
  isRefusal,
  nextBackupGeneration,
  RecoveryReauthRequiredError,
  recordBackupVersion,
  type ServerBackup,
  uploadRecoveryBackup,
} from './recoveryBackup';
import { installIdentity, keyTurns, withKeyLife } from './succession';

/*
 * A new recovery key stays in the identity record (`unconfirmedRecoveryB64`) until the server's backup is
 * known to open with it and the person has said that it is kept. Until they say so, every start shows it again:
 * a backup whose key nobody has seen would be worth nothing.
 */

const keptEntry = (userId: number) => `osmire.recovery-key-kept.${userId}`;
const notUploaded = () =>
  new DecryptError(text('Could not upload the new backup. Check your connection and try again.'));
const fingerprintOf = async (recoveryKey: Bytes) => base64Encode(await sha256(recoveryKey));

function hasContent(backup: ServerBackup): backup is RecoveryBackup & { hasBackup: true } {
  return Boolean(backup.hasBackup && backup.encryptedKey && backup.salt && backup.iv);
}

async function opensWith(backup: ServerBackup, recoveryKey: Bytes): Promise<boolean> {
  if (!hasContent(backup)) return false;
  return decryptRecoveryBackup(backup, recoveryKey).then(
    () => true,
    () => false,
  );
}

function showRecoveryKey(userId: number, { display }: RecoveryKey): void {
  if (isSignedIn(userId)) useE2eeStore.getState().setPendingRecovery(display);
}

/** For a key that opens the server's backup: shows it, unless the person has said before that it is kept. */
async function showUnlessKept(identity: AccountIdentity, recoveryKey: RecoveryKey): Promise<void> {
  const { userId } = identity;
  const fingerprint = await fingerprintOf(recoveryKey.bytes);
  if (safeStorage.get(keptEntry(userId)) !== fingerprint) showRecoveryKey(userId, recoveryKey);
  else await forgetRecoveryKey(identity, base64Encode(recoveryKey.bytes));
}

/** Forgets a recovery key that has served its purpose, unless another one has taken its place. */
async function forgetRecoveryKey(identity: AccountIdentity, keyB64: string): Promise<void> {
  await updateIdentity(identity.userId, identity.publicKeyB64, (current) =>
    current.unconfirmedRecoveryB64 === keyB64 ? { unconfirmedRecoveryB64: undefined } : {},
  );
}

async function rememberRecoveryKey(
  identity: AccountIdentity,
  recoveryKey: RecoveryKey,
): Promise<void> {
  await updateIdentity(identity.userId, identity.publicKeyB64, () => ({
    unconfirmedRecoveryB64: base64Encode(recoveryKey.bytes),
  }));
}

/** The key for a backup that the server lacks; null where it has a good one. */
async function keyForUpload(
  identity: AccountIdentity,
  stored: ServerBackup,
): Promise<RecoveryKey | null> {
  const waiting = identity.unconfirmedRecoveryB64;
  if (!waiting) {
    const isComplete = stored.hasBackup && Number(stored.formatVersion) >= FIRST_COMPLETE_FORMAT;
    return isComplete ? null : newRecoveryKey();
  }
  const recoveryKey = recoveryKeyFromBytes(base64Decode(waiting));
  const isCurrent = stored.formatVersion === CURRENT_BACKUP_FORMAT;
  if (isCurrent && (await opensWith(stored, recoveryKey.bytes))) {
    await showUnlessKept(identity, recoveryKey);
    return null;
  }
  const hasOther = isCurrent && Number(stored.identityKeyVersion) >= identity.keyVersion;
  if (!hasOther) return recoveryKey;
  // The key never reached the server, and the backup there opens with one that the person has.
  await forgetRecoveryKey(identity, waiting);
  return null;
}

/** Makes sure that the server holds a current backup, and that its key has been shown. Throws where it does not. */
export function ensureRecoveryBackup({ userId, publicKeyB64 }: AccountIdentity): Promise<void> {
  return withKeyLife(userId, async () => {
    const stored = await getKeyBackup();
    const identity = await loadIdentity(userId);
    // The backup is that of whoever is signed in by now.
    if (!isSignedIn(userId) || identity?.publicKeyB64 !== publicKeyB64) return;

    const recoveryKey = await keyForUpload(identity, stored);
    const { pqSeedB64, signingJwk } = identity;
    if (recoveryKey === null || !pqSeedB64 || !signingJwk) return;
    // Without a saved key there is no upload: a page closed after it would leave a backup for nobody.
    if (!identity.unconfirmedRecoveryB64) await rememberRecoveryKey(identity, recoveryKey);
    const backup = await encryptRecoveryBackup(
      identity.privateJwk,
      pqSeedB64,
      recoveryKey.bytes,
      signingJwk,
      nextBackupGeneration(stored),
      identity.keyVersion,
    );
    const { setBackupNeedsReauth } = useE2eeStore.getState();
    try {
      if (!(await uploadRecoveryBackup(userId, backup, true))) throw notUploaded();
    } catch (error) {
      if (!(error instanceof RecoveryReauthRequiredError)) throw error;
      if (isSignedIn(userId)) setBackupNeedsReauth(true);
      return;
    }
    if (isSignedIn(userId)) setBackupNeedsReauth(false);
    await showUnlessKept(identity, recoveryKey);
  });
}

/** For a backup that the server took only after a password check, which has just happened. */
export async function uploadWaitingBackup(userId: number): Promise<void> {
  const identity = await loadIdentity(userId);
  if (identity) await ensureRecoveryBackup(identity);
  if (useE2eeStore.getState().backupNeedsReauth) throw notUploaded();
}

/**
 * "Done" in the recovery-key dialog. That the key is kept is noted before the dialog closes: a page that is closed right
 * then must not ask again. The key itself is forgotten on this device only once the server's backup is known to open
 * with it.
 */
export async function confirmPendingRecovery(): Promise<void> {
  const userId = currentUserId();
  const { pendingRecovery: shown, setPendingRecovery } = useE2eeStore.getState();
  if (userId === null || shown === null) return;
  try {
    const recoveryKey = parseRecoveryKey(shown);
    safeStorage.set(keptEntry(userId), await fingerprintOf(recoveryKey));
    if (useE2eeStore.getState().pendingRecovery === shown) setPendingRecovery(null);
    await withKeyLife(userId, async () => {
      const identity = await loadIdentity(userId);
      const keyB64 = base64Encode(recoveryKey);
      if (identity?.unconfirmedRecoveryB64 !== keyB64) return;
      if (await opensWith(await getKeyBackup(), recoveryKey)) {
        await forgetRecoveryKey(identity, keyB64);
      }
    });
  } catch {
    // The next start looks at the backup once more.
  }
}

/** All tabs show it. Later, another key may have taken its place, and this one would be written down for nothing. */
window.addEventListener('storage', async ({ key, newValue }) => {
  const userId = currentUserId();
  const { pendingRecovery: shown, setPendingRecovery } = useE2eeStore.getState();
  if (userId === null || shown === null || key !== keptEntry(userId)) return;
  const isKept = newValue === (await fingerprintOf(parseRecoveryKey(shown)));
  if (isKept && useE2eeStore.getState().pendingRecovery === shown) setPendingRecovery(null);
});

interface Restored extends AccountKeys {
  /** The backup that was opened is of an older format. */
  isOutdated: boolean;
}

/**
 * After a reset the backup may still be that of the keys before, until the device that made the new ones
 * has uploaded theirs. Starting over here would only break that device too.
 */
async function requireCurrentKeys(userId: number, publicKeyB64: string): Promise<void> {
  const { publicKey } = await askAgain(() => getUserPublicKey(userId));
  if (publicKey === null || isSamePublicKey(publicKey, publicKeyB64)) return;
  throw new DecryptError(
    text(
      'This recovery key belongs to keys that you have replaced since. Open Osmire on the device with your new keys, then enter the recovery key that it shows you.',
    ),
  );
}

async function restoreIdentity(userId: number, recoveryKey: Bytes): Promise<Restored> {
  const stored = await askAgain(getKeyBackup);
  if (!hasContent(stored)) throw new DecryptError(text('There is no recovery backup to restore.'));
  if (!isReadableBackupFormat(stored.formatVersion)) {
    throw new DecryptError(
      text('This account predates recovery keys. Reset your encryption to continue.'),
    );
  }
  const secrets = await decryptRecoveryBackup(stored, recoveryKey);
  const { backupGeneration, identityKeyVersion } = secrets;
  if (backupGeneration !== undefined && identityKeyVersion !== undefined) {
    await recordBackupVersion(userId, identityKeyVersion, backupGeneration);
  }

  invalidateAllPeers();
  const mlKem = await deriveMlKemIdentity(secrets.pqSeedB64);
  const signingJwk = secrets.signingJwk ?? (await createSigningKeyPair()).privateJwk;
  const publicKeyB64 = await publicKeyB64FromPrivateJwk(secrets.privateJwk);
  const { hasPublicKey, hasPostQuantumKey } = await getE2eeStatus();
  if (hasPublicKey) await requireCurrentKeys(userId, publicKeyB64);
  const identity = await installIdentity(
    {
      userId,
      privateKey: await importPrivateKey(secrets.privateJwk),
      privateJwk: secrets.privateJwk,
      publicKeyB64,
      pqSeedB64: mlKem.seedB64,
      signingJwk,
      signingPublicKeyB64: await signingPublicKeyFromJwk(signingJwk),
      keyVersion: 0,
      createdAt: new Date().toISOString(),
    },
    { pqPublicKeyB64: mlKem.publicKeyB64, allowRotation: hasPublicKey && !hasPostQuantumKey },
  );
  // Another device of the account may have published prekeys since: this one makes its own.
  await deletePrivatePrekeys(userId).catch(() => undefined);
  return {
    identity,
    mlKem,
    isOutdated: stored.formatVersion !== CURRENT_BACKUP_FORMAT,
  };
}

/** Under the recovery key that the person has just used, which needs not be shown to them. */
async function rememberForUpgrade(identity: AccountIdentity, recoveryKey: Bytes): Promise<void> {
  safeStorage.set(keptEntry(identity.userId), await fingerprintOf(recoveryKey));
  await rememberRecoveryKey(identity, recoveryKeyFromBytes(recoveryKey));
}

/** Brings the backup into the current format. */
async function upgradeBackup(userId: number): Promise<void> {
  await publishUntilThere(userId, 'backup', ensureRecoveryBackup);
  if (publicationOf(userId, 'backup')?.state !== 'waiting') return;
  toast.warning(
    'Backup upgrade pending',
    'Keep this device signed in and retry when the connection is stable.',
  );
}

export function unlockWithRecovery(userId: number, recoveryKeyText: string): Promise<void> {
  return keyTurns.run(userId, () => bringBack(userId, recoveryKeyText));
}

async function bringBack(userId: number, recoveryKeyText: string): Promise<void> {
  const before = useE2eeStore.getState();
  try {
    before.setLoading();
    await requireVaultKey(userId);
    const recoveryKey = parseRecoveryKey(recoveryKeyText);
    const isOutdated = await withKeyLife(userId, async () => {
      const restored = await restoreIdentity(userId, recoveryKey);
      if (restored.isOutdated) await rememberForUpgrade(restored.identity, recoveryKey);
      registerThisDevice(restored);
      await unlockWith(restored);
      identityNews.postMessage(userId);
      void keepReachable(userId);
      return restored.isOutdated;
    }).finally(() => wipe(recoveryKey));
    if (isOutdated) await upgradeBackup(userId);
  } catch (error) {
    // The person stays at the prompt, with the keys that the device had before.
    if (isSignedIn(userId) && useE2eeStore.getState().status === 'loading') {
      useE2eeStore.setState(before);
    }
    throw inPlainWords(error);
  }
}

/** Makes the old recovery key useless and gives the new one in display form. */
export async function regenerateRecoveryKey(): Promise<string> {
  if (useE2eeStore.getState().privateKey === null) {
    throw new DecryptError(text('Unlock your encryption before changing the recovery key.'));
  }
  const userId = currentUserId();
  if (userId === null) throw new DecryptError(text('Not signed in.'));
  const stored = await loadIdentity(userId);
  if (stored === undefined) throw new DecryptError(text('No local key available to back up.'));
  try {
    const identity = await ensureSigningIdentity((await deriveOwnKeys(stored)).identity);
    return await withKeyLife(userId, () => replaceRecoveryKey(identity));
  } catch (error) {
    throw inPlainWords(error);
  }
}

async function replaceRecoveryKey(identity: AccountIdentity): Promise<string> {
  const { userId, pqSeedB64, signingJwk } = identity;
  if (!pqSeedB64 || !signingJwk) {
    throw new DecryptError(text('This device has no prekey signing identity to back up.'));
  }
  const recoveryKey = newRecoveryKey();
  const backup = await encryptRecoveryBackup(
    identity.privateJwk,
    pqSeedB64,
    recoveryKey.bytes,
    signingJwk,
    nextBackupGeneration(await askAgain(getKeyBackup)),
    identity.keyVersion,
  );
  const earlier = (await loadIdentity(userId))?.unconfirmedRecoveryB64;
  await rememberRecoveryKey(identity, recoveryKey);
  let uploaded = false;
  try {
    uploaded = await uploadRecoveryBackup(userId, backup, true);
  } catch (error) {
    const needsReauth = error instanceof RecoveryReauthRequiredError;
    if (needsReauth || isRefusal(error)) {
      await updateIdentity(userId, identity.publicKeyB64, () => ({
        unconfirmedRecoveryB64: earlier,
      }));
    }
    if (!isRefusal(error)) throw error;
  }
  // The new key stays remembered: whether the backup arrived after all, the next start finds out.
  if (!uploaded) throw notUploaded();
  showRecoveryKey(userId, recoveryKey);
  return recoveryKey.display;
}
