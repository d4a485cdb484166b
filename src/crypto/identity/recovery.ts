import type { AccountIdentity } from './keystore';

/** Makes sure that the server holds a current backup, and that its key has been shown. */
export async function ensureRecoveryBackup(_identity: AccountIdentity): Promise<void> {
  throw new Error('not built yet');
}

export async function unlockWithRecovery(_userId: number, _recoveryKeyText: string): Promise<void> {
  throw new Error('not built yet');
}

/** Makes the old recovery key useless and gives the new one in display form. */
export async function regenerateRecoveryKey(): Promise<string> {
  throw new Error('not built yet');
}

/**
 * "Done" in the recovery-key dialog: closes it at once (`pendingRecovery` becomes null) and never fails.
 * The key is forgotten on this device only once the server's backup is known to open with it.
 */
export async function confirmPendingRecovery(): Promise<void> {
  throw new Error('not built yet');
}
