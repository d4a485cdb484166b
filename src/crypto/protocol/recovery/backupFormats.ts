export interface BackupFormat {
  hash: 'SHA-256' | 'SHA-512';
  /** Labels the derived key, so that no format's backup opens as another's. */
  info: string;
  additionalData?: string;
  suite?: string;
}

const legacyFormat: BackupFormat = { hash: 'SHA-256', info: 'osmire/recovery/v1/aesgcm' };

export const backupFormats: Readonly<Record<number, BackupFormat>> = {
  3: legacyFormat,
  4: legacyFormat,
  5: {
    hash: 'SHA-512',
    info: 'osmire/recovery/v5/hkdf-sha512/aes256gcm',
    additionalData: 'osmire/recovery/v5|AES-256-GCM|HKDF-SHA-512|ML-KEM-768+P-256',
    suite: 'ML-KEM-768+P-256+HKDF-SHA-512+AES-256-GCM',
  },
  6: {
    hash: 'SHA-512',
    info: 'osmire/recovery/v6/hkdf-sha512/aes256gcm',
    additionalData: 'osmire/recovery/v6|AES-256-GCM|HKDF-SHA-512|ML-KEM-768+P-256+ECDSA-P-256',
    suite: 'ML-KEM-768+P-256+ECDSA-P-256+HKDF-SHA-512+AES-256-GCM',
  },
  7: {
    hash: 'SHA-512',
    info: 'osmire/recovery/v7/hkdf-sha512/aes256gcm',
    additionalData:
      'osmire/recovery/v7|AES-256-GCM|HKDF-SHA-512|ML-KEM-768+P-256+ECDSA-P-256|generation+identity-epoch',
    suite: 'ML-KEM-768+P-256+ECDSA-P-256+HKDF-SHA-512+AES-256-GCM+ROLLBACK-GUARD',
  },
};

/** The one format that is written. Only it carries the versions that the rollback guard compares. */
export const CURRENT_BACKUP_FORMAT = 7;

/** From here on a backup holds the signing key, too. */
export const FIRST_COMPLETE_FORMAT = 6;

export function isReadableBackupFormat(formatVersion: number | null | undefined): boolean {
  return formatVersion !== null && formatVersion !== undefined && formatVersion in backupFormats;
}
