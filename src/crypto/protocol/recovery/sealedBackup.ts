/*
 * Seals a user's private identity keys under a recovery key and opens such backups again. Writing
 * uses the current format alone, while reading takes the hash, labels and suite from the table
 * entry for the backup's format number. HKDF derives an AES-GCM key from the recovery key and the
 * stored salt, and the decrypted JSON is then checked in stages, each later format adding
 * requirements. Generation and identity key version are stored both inside and outside the
 * ciphertext, and reading compares the two copies.
 */
import type { RecoveryBackup } from '@/contract/encryption';
import { DecryptError } from '@/crypto/protocol/envelopes/staticEnvelope';
import { ML_KEM_SEED_BYTES } from '@/crypto/protocol/mlKem';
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
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';
import { type BackupFormat, backupFormats, CURRENT_BACKUP_FORMAT } from './backupFormats';

interface BackupSecrets {
  privateJwk: JsonWebKey;
  /** Missing in format 3. */
  pqSeedB64?: string;
  /** From format 6 on. */
  signingJwk?: JsonWebKey;
  /** Both in format 7 only. */
  backupGeneration?: number;
  /**
   * Must equal the number outside the ciphertext, or decryptRecoveryBackup refuses the backup.
   */
  identityKeyVersion?: number;
}

/** HKDF: RFC 5869, section 2. The recovery key has 256 random bits, and needs no slow derivation. */
async function deriveBackupKey(recoveryKey: Bytes, salt: Bytes, format: BackupFormat) {
  const material = await crypto.subtle.importKey('raw', recoveryKey, 'HKDF', false, ['deriveKey']);
  // Hash and info come from the format, so a backup read under an entry with other values gets a
  // different key and fails to decrypt. The derived key is not extractable.
  return crypto.subtle.deriveKey(
    { name: 'HKDF', hash: format.hash, salt, info: utf8Encode(format.info) },
    material,
    { name: 'AES-GCM', length: 256 },
    false,
    ['encrypt', 'decrypt'],
  );
}

/**
 * Encryption and decryption both build their parameters here, because AES-GCM opens a text only
 * with the same additional data it was sealed with. Formats without such data leave the property
 * out.
 */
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
  // Clears the decoded copy once it has been encoded again. The Base64 strings themselves cannot
  // be overwritten.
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
  // All checks come before any encryption, so invalid input never yields a backup that reading
  // would later refuse for its numbers or seed.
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
  // Salt and IV are drawn anew for each backup. The same recovery key thus gives another AES key
  // each time, and no pair of key and IV is meant to repeat, which AES-GCM depends on.
  const salt = randomBytes(16);
  const iv = randomBytes(12);
  // These names are what decryptRecoveryBackup looks up; `v` and `suite` must match the table
  // entry there.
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
    // Runs when derivation or encryption fails, too, so the serialized private keys do not stay in
    // this buffer.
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
    // A view on the decrypted buffer, not a copy, so wiping it in `finally` clears the buffer
    // itself. JSON.parse has finished by then.
    plaintext = new Uint8Array(opened);
    return JSON.parse(utf8Decode(plaintext));
  } catch {
    // Bad Base64, a failed authentication tag and invalid JSON all end in this one message; a
    // damaged backup therefore looks the same as a wrong key.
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
    // The imported key is dropped: the import only shows whether WebCrypto accepts the values as a
    // P-256 signing key. The caller gets the JWK itself.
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
  // In format 3 the whole plaintext is the private JWK, so there is no version, suite or seed to
  // check.
  if (formatVersion === 3) return { privateJwk: content };
  const pqSeedB64 = normalizeSeed(content.mlKem768Seed);
  // For format 4 the table has no suite, so the content must have none either: undefined equals
  // undefined. The inner `v` ties the content to the number outside, which chose the format.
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
  // Example: content sealed with generation 3 but delivered as generation 5 fails here, although
  // it decrypts correctly.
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
