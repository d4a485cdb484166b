import { type ApiError, isApiError } from '@/api/errors';
import type { RecoveryBackup } from '@/contract/encryption';
import { getKeyBackup, uploadKeyBackup } from '@/crypto/keyServer';
import { DecryptError } from '@/crypto/protocol/envelopes/staticEnvelope';
import { ML_KEM_SEED_BYTES } from '@/crypto/protocol/mlKem';
import {
  type BackupFormat,
  backupFormats,
  CURRENT_BACKUP_FORMAT,
} from '@/crypto/protocol/recovery/backupFormats';
import { text } from '@/i18n/text';
import {
  type Bytes,
  base64Decode,
  base64DecodeExactly,
  base64Encode,
  randomBytes,
  utf8Decode,
  utf8Encode,
  wipe,
} from '@/lib/bytes';
import { CodedError } from '@/lib/codedError';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';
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

interface BackupSecrets {
  privateJwk: JsonWebKey;
  /** Missing in format 3. */
  pqSeedB64?: string;
  /** From format 6 on. */
  signingJwk?: JsonWebKey;
  /** Both in format 7 only. */
  backupGeneration?: number;
  identityKeyVersion?: number;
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

/** HKDF: RFC 5869, section 2. The recovery key has 256 random bits, and needs no slow derivation. */
async function deriveBackupKey(recoveryKey: Bytes, salt: Bytes, format: BackupFormat) {
  const material = await crypto.subtle.importKey('raw', recoveryKey, 'HKDF', false, ['deriveKey']);
  return crypto.subtle.deriveKey(
    { name: 'HKDF', hash: format.hash, salt, info: utf8Encode(format.info) },
    material,
    { name: 'AES-GCM', length: 256 },
    false,
    ['encrypt', 'decrypt'],
  );
}

function cipher(iv: Bytes, { additionalData }: BackupFormat): AesGcmParams {
  return {
    name: 'AES-GCM',
    iv,
    ...(additionalData === undefined ? {} : { additionalData: utf8Encode(additionalData) }),
  };
}

/** The one way to write a seed in Base64, or null for anything else. */
function normalizeSeed(seed: unknown): string | null {
  const bytes = typeof seed === 'string' ? base64DecodeExactly(seed, ML_KEM_SEED_BYTES) : null;
  const normalized = bytes && base64Encode(bytes);
  wipe(bytes);
  return normalized;
}

export async function encryptRecoveryBackup(
  privateJwk: JsonWebKey,
  pqSeedB64: string,
  recoveryKey: Bytes,
  signingJwk: JsonWebKey,
  generation: number,
  identityKeyVersion: number,
): Promise<RecoveryBackup> {
  if (!isPositiveId(generation) || !isPositiveId(identityKeyVersion)) {
    throw new DecryptError(text('The recovery backup generation is invalid.'));
  }
  const mlKem768Seed = normalizeSeed(pqSeedB64);
  if (mlKem768Seed === null) {
    throw new DecryptError(text('The post-quantum identity seed is invalid.'));
  }
  if (!isRecord(signingJwk) || !signingJwk.d) {
    throw new DecryptError(text('The prekey signing identity is missing from this backup.'));
  }
  const format = backupFormats[CURRENT_BACKUP_FORMAT] as BackupFormat;
  const salt = randomBytes(16);
  const iv = randomBytes(12);
  const plaintext = utf8Encode(
    JSON.stringify({
      v: CURRENT_BACKUP_FORMAT,
      suite: format.suite,
      generation,
      identityKeyVersion,
      p256: privateJwk,
      mlKem768Seed,
      signing: signingJwk,
    }),
  );
  try {
    const key = await deriveBackupKey(recoveryKey, salt, format);
    const ciphertext = await crypto.subtle.encrypt(cipher(iv, format), key, plaintext);
    return {
      encryptedKey: base64Encode(new Uint8Array(ciphertext)),
      salt: base64Encode(salt),
      iv: base64Encode(iv),
      formatVersion: CURRENT_BACKUP_FORMAT,
      generation,
      identityKeyVersion,
    };
  } finally {
    wipe(plaintext);
  }
}

async function openBackup(
  backup: RecoveryBackup,
  recoveryKey: Bytes,
  format: BackupFormat,
): Promise<unknown> {
  let plaintext: Bytes | null = null;
  try {
    const key = await deriveBackupKey(recoveryKey, base64Decode(backup.salt), format);
    const opened = await crypto.subtle.decrypt(
      cipher(base64Decode(backup.iv), format),
      key,
      base64Decode(backup.encryptedKey),
    );
    plaintext = new Uint8Array(opened);
    return JSON.parse(utf8Decode(plaintext));
  } catch {
    throw new DecryptError(
      text('Incorrect recovery key — could not restore your encryption identity.'),
    );
  } finally {
    wipe(plaintext);
  }
}

async function validateSigningJwk(jwk: unknown): Promise<JsonWebKey> {
  const complete =
    isRecord(jwk) &&
    jwk.kty === 'EC' &&
    jwk.crv === 'P-256' &&
    [jwk.d, jwk.x, jwk.y].every((part) => typeof part === 'string');
  if (!complete) {
    throw new DecryptError(text('This encryption backup is missing its signing identity.'));
  }
  try {
    await crypto.subtle.importKey('jwk', jwk, { name: 'ECDSA', namedCurve: 'P-256' }, false, [
      'sign',
    ]);
  } catch {
    throw new DecryptError(text('This encryption backup has an invalid signing identity.'));
  }
  return jwk;
}

export async function decryptRecoveryBackup(
  backup: RecoveryBackup,
  recoveryKey: Bytes,
): Promise<BackupSecrets> {
  const unsupported = text('This encryption backup has an unsupported format.');
  const { formatVersion } = backup;
  const format = backupFormats[formatVersion];
  if (format === undefined) throw new DecryptError(unsupported);
  const content = await openBackup(backup, recoveryKey, format);
  if (!isRecord(content)) throw new DecryptError(unsupported);
  if (formatVersion === 3) return { privateJwk: content };
  const pqSeedB64 = normalizeSeed(content.mlKem768Seed);
  if (
    content.v !== formatVersion ||
    content.suite !== format.suite ||
    !isRecord(content.p256) ||
    pqSeedB64 === null
  ) {
    throw new DecryptError(unsupported);
  }
  const secrets = { privateJwk: content.p256, pqSeedB64 };
  if (formatVersion < 6) return secrets;
  const signingJwk = await validateSigningJwk(content.signing);
  if (formatVersion < 7) return { ...secrets, signingJwk };
  // The outer numbers are not authenticated: a server could relabel an old backup as a new one.
  const { generation, identityKeyVersion } = content;
  if (
    !isPositiveId(generation) ||
    !isPositiveId(identityKeyVersion) ||
    generation !== backup.generation ||
    identityKeyVersion !== backup.identityKeyVersion
  ) {
    throw new DecryptError(text('This recovery backup has inconsistent rollback metadata.'));
  }
  return { ...secrets, signingJwk, backupGeneration: generation, identityKeyVersion };
}

function compareVersions(a: BackupVersion, b: BackupVersion): number {
  return a.identityKeyVersion - b.identityKeyVersion || a.generation - b.generation;
}

/** Remembers the newest backup that this device has authenticated, and refuses an older one. */
export async function recordBackupVersion(
  userId: number,
  identityKeyVersion: number,
  generation: number,
): Promise<void> {
  if (![userId, identityKeyVersion, generation].every(isPositiveId)) {
    throw new Error('Invalid authenticated recovery backup version');
  }
  const received = { identityKeyVersion, generation };
  requestPersistentStorage();
  // In one transaction: of two tabs that read backups at once, the later one must not pin the older backup.
  await updateRow<BackupVersionRow>(vaultStores.backupVersions, userId, (pinned) => {
    const order = pinned === undefined ? 1 : compareVersions(received, pinned);
    if (pinned !== undefined && order < 0) {
      throw new RecoveryBackupRollbackError(
        { identityKeyVersion: pinned.identityKeyVersion, generation: pinned.generation },
        received,
      );
    }
    return order === 0 ? undefined : { userId, ...received, observedAt: new Date().toISOString() };
  });
}

export function nextBackupGeneration(serverBackup: ServerBackup | null | undefined): number {
  if (!serverBackup?.hasBackup || serverBackup.formatVersion !== CURRENT_BACKUP_FORMAT) return 1;
  const next = Number(serverBackup.generation) + 1;
  if (!isPositiveId(next)) {
    throw new DecryptError(text('The stored recovery backup has invalid rollback metadata.'));
  }
  return next;
}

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
    requireSession(userId);
    try {
      await postBackup(userId, backup);
      return true;
    } catch (error) {
      // The backup may have arrived although its answer did not.
      const stored = await getKeyBackup().catch(() => null);
      if (stored !== null && isSameBackup(stored, backup)) {
        await recordBackupVersion(userId, backup.identityKeyVersion, backup.generation);
        return true;
      }
      // A refusal of the second attempt says nothing about the first, which may still arrive.
      if (throwRefusal && attempt === 0 && isRefusal(error)) {
        throw error.serverCode === 'REAUTH_REQUIRED' ? new RecoveryReauthRequiredError() : error;
      }
    }
  }
  return false;
}
