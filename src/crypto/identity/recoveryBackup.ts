/*
 * Stores a recovery backup on the server and pins, per user in the local vault, the newest version
 * this device has accepted. A version is an identity key version and a generation. An upload posts
 * the backup, checks that the answer names the same version, and only then pins it. If any of that
 * fails, the server's copy is read back, and an equal one counts as stored. The generation for a
 * new backup is derived from the backup the server holds.
 */
import { type ApiError, isApiError } from '@/api/errors';
import type { RecoveryBackup } from '@/contract/encryption';
import { getKeyBackup, uploadKeyBackup } from '@/crypto/keyServer';
import { DecryptError } from '@/crypto/protocol/envelopes/staticEnvelope';
import { CURRENT_BACKUP_FORMAT } from '@/crypto/protocol/recovery/backupFormats';
import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';
import { isPositiveId } from '@/lib/ids';
import { requireSession } from '@/session/session';
import { vaultStores } from '@/storage/localVault';
import { requestPersistentStorage } from '@/storage/persistentStorage';
import { updateRow } from '@/storage/updateRow';

export type ServerBackup = Awaited<ReturnType<typeof getKeyBackup>>;

interface BackupVersion {
  identityKeyVersion: number;
  generation: number;
}

interface BackupVersionRow extends BackupVersion {
  userId: number;
  observedAt: string;
}

export class RecoveryBackupRollbackError extends CodedError {
  override readonly name = 'RecoveryBackupRollbackError';

  constructor(
    readonly pinned: BackupVersion,
    readonly received: BackupVersion,
  ) {
    super(
      text(
        'Osmire detected an older recovery backup than this device has previously authenticated.',
      ),
      'RECOVERY_BACKUP_ROLLBACK',
    );
  }
}

export class RecoveryReauthRequiredError extends CodedError {
  override readonly name = 'RecoveryReauthRequiredError';

  constructor() {
    super(text('Confirm your password to change your recovery key.'), 'REAUTH_REQUIRED');
  }
}

/**
 * Negative when `a` is older. The key version decides first, so 3/1 is newer than 2/9; the
 * generation counts only when the key versions differ by 0.
 */
function compareVersions(a: BackupVersion, b: BackupVersion): number {
  return a.identityKeyVersion - b.identityKeyVersion || a.generation - b.generation;
}

/** Remembers the newest backup that this device has authenticated, and refuses an older one. */
export async function recordBackupVersion(
  userId: number,
  identityKeyVersion: number,
  generation: number,
): Promise<void> {
  // Throws before the vault is touched, so that a row is only ever built from numbers that passed
  // this check.
  if (![userId, identityKeyVersion, generation].every(isPositiveId)) {
    throw new Error('Invalid authenticated recovery backup version');
  }
  const received = { identityKeyVersion, generation };
  requestPersistentStorage();
  // In one transaction: of two tabs that read backups at once, the later one must not pin the older backup.
  await updateRow<BackupVersionRow>(vaultStores.backupVersions, userId, (pinned) => {
    // With no row yet, any version counts as newer and is pinned. After that, with 2/5 pinned, 2/4
    // gives -1 and throws, while 3/1 gives 1 and takes its place.
    const order = pinned === undefined ? 1 : compareVersions(received, pinned);
    if (pinned !== undefined && order < 0) {
      throw new RecoveryBackupRollbackError(
        { identityKeyVersion: pinned.identityKeyVersion, generation: pinned.generation },
        received,
      );
    }
    // An equal version returns undefined instead of a row with a fresh `observedAt`.
    return order === 0 ? undefined : { userId, ...received, observedAt: new Date().toISOString() };
  });
}

/**
 * Starts at 1 when there is no backup or it has another format; otherwise a stored generation of 4
 * gives 5.
 */
export function nextBackupGeneration(serverBackup: ServerBackup | null | undefined): number {
  if (!serverBackup?.hasBackup || serverBackup.formatVersion !== CURRENT_BACKUP_FORMAT) return 1;
  // The field is optional in the server's answer, and a missing one becomes NaN here.
  const next = Number(serverBackup.generation) + 1;
  if (!isPositiveId(next)) {
    throw new DecryptError(text('The stored recovery backup has invalid rollback metadata.'));
  }
  return next;
}

/**
 * Goes by the fields of what was sent, so extra fields in the server's answer do not matter.
 */
function isSameBackup(stored: ServerBackup, sent: RecoveryBackup): boolean {
  return (
    stored.hasBackup &&
    (Object.keys(sent) as (keyof RecoveryBackup)[]).every((field) => stored[field] === sent[field])
  );
}

async function postBackup(userId: number, backup: RecoveryBackup): Promise<void> {
  const { generation, identityKeyVersion } = backup;
  const stored = await uploadKeyBackup(backup);
  if (stored.generation !== generation || stored.identityKeyVersion !== identityKeyVersion) {
    throw new Error('The server stored a different recovery backup version.');
  }
  // Pinned only after the server has answered: done earlier, a failed upload would leave this
  // device refusing the older backup that the server still holds.
  await recordBackupVersion(userId, identityKeyVersion, generation);
}

/** The server has answered, and has not taken what it was sent. */
export function isRefusal(error: unknown): error is ApiError {
  return isApiError(error) && error.status >= 400 && error.status < 500;
}

/** Answers whether the server now holds this backup. With `throwRefusal`, one that it will never take throws. */
export async function uploadRecoveryBackup(
  userId: number,
  backup: RecoveryBackup,
  throwRefusal = false,
): Promise<boolean> {
  for (let attempt = 0; attempt < 2; attempt += 1) {
    // Checked before each attempt, as the session may have ended during the awaits. It stands
    // outside the `try`, so its error ends the upload at once.
    requireSession(userId);
    try {
      await postBackup(userId, backup);
      return true;
    } catch (error) {
      // The backup may have arrived although its answer did not.
      const stored = await getKeyBackup().catch(() => null);
      if (stored !== null && isSameBackup(stored, backup)) {
        // The failure may have come before the version was pinned. A rollback error thrown here
        // leaves the loop and reaches the caller.
        await recordBackupVersion(userId, backup.identityKeyVersion, backup.generation);
        return true;
      }
      // A refusal of the second attempt says nothing about the first, which may still arrive.
      if (throwRefusal && attempt === 0 && isRefusal(error)) {
        throw error.serverCode === 'REAUTH_REQUIRED' ? new RecoveryReauthRequiredError() : error;
      }
    }
  }
  // Two attempts have failed and neither read-back showed the backup. Without `throwRefusal`,
  // refusals end here too.
  return false;
}
