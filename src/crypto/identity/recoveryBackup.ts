import type { Bytes } from '@/lib/bytes';
import type { RecoveryBackup } from '../keyServer';

export interface BackupVersion {
  identityKeyVersion: number;
  generation: number;
}

export interface RestoredSecrets {
  privateJwk: JsonWebKey;
  pqSeedB64?: string;
  signingJwk?: JsonWebKey;
  backupGeneration?: number;
  identityKeyVersion?: number;
}

export class RecoveryBackupRollbackError extends Error {
  override readonly name = 'RecoveryBackupRollbackError';
  readonly code = 'RECOVERY_BACKUP_ROLLBACK';

  constructor(
    readonly pinned: BackupVersion,
    readonly received: BackupVersion,
  ) {
    super(
      'Osmire detected an older recovery backup than this device has previously authenticated.',
    );
  }
}

export class RecoveryReauthRequiredError extends Error {
  override readonly name = 'RecoveryReauthRequiredError';
  readonly code = 'REAUTH_REQUIRED';

  constructor() {
    super('Confirm your password to change your recovery key.');
  }
}

export async function encryptRecoveryBackup(
  _privateJwk: JsonWebKey,
  _pqSeedB64: string,
  _recoveryKey: Bytes,
  _signingJwk: JsonWebKey,
  _generation: number,
  _identityKeyVersion: number,
): Promise<Required<Omit<RecoveryBackup, 'hasBackup'>>> {
  throw new Error('not built yet');
}

export async function decryptRecoveryBackup(
  _backup: RecoveryBackup,
  _recoveryKey: Bytes,
): Promise<RestoredSecrets> {
  throw new Error('not built yet');
}

export async function validateSigningJwk(_jwk: unknown): Promise<JsonWebKey> {
  throw new Error('not built yet');
}

export async function recordBackupVersion(
  _userId: number,
  _identityKeyVersion: number,
  _generation: number,
): Promise<void> {
  throw new Error('not built yet');
}

export async function uploadRecoveryBackup(
  _userId: number,
  _backup: Required<Omit<RecoveryBackup, 'hasBackup'>>,
  _surfaceReauth = false,
): Promise<boolean> {
  throw new Error('not built yet');
}

export function nextBackupGeneration(_serverBackup: RecoveryBackup | null): number {
  throw new Error('not built yet');
}
