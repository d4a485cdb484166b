/*
 * Names the object stores of the device's database and gives the types by which callers reach
 * them. Requests name their store through `VaultStoreName`, and sealed values travel as
 * `VaultSealedRecord`, made and opened for one account, purpose and context.
 */
import type { Bytes } from '@/lib/bytes';

export const vaultStores = {
  identities: 'identities',
  identityHistory: 'identity-history',
  prekeys: 'prekeys',
  ratchetSessions: 'ratchet-sessions',
  messagePlaintext: 'message-plaintext',
  groupKeys: 'group-keys',
  peerIdentities: 'peer-identities',
  backupVersions: 'backup-versions',
  localVaultKeys: 'local-vault-keys',
  privateReactions: 'private-reactions',
  peerSecrets: 'peer-secrets',
  ktHeads: 'kt-heads',
  appSecrets: 'app-secrets',
  composerDrafts: 'composer-drafts',
  messageOutbox: 'message-outbox',
} as const;

/**
 * The union of the values above, such as 'kt-heads', not of the keys. It stays this narrow through
 * `as const`; without that it would be plain `string`.
 */
export type VaultStoreName = (typeof vaultStores)[keyof typeof vaultStores];

/**
 * Holds neither purpose nor context, so whoever opens a record has to pass them again.
 */
export interface VaultSealedRecord {
  version: 1;
  iv: Bytes;
  ciphertext: Bytes;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const openSecureDb: () => Promise<IDBDatabase> = notBuilt;
export const vaultRequest: <T>(
  storeName: VaultStoreName,
  mode: 'readonly' | 'readwrite',
  buildRequest: (store: IDBObjectStore) => IDBRequest<T>,
) => Promise<T> = notBuilt;
export const sealLocal: (
  userId: number,
  purpose: string,
  context: string,
  bytes: Uint8Array,
) => Promise<VaultSealedRecord> = notBuilt;
export const openLocal: (
  userId: number,
  purpose: string,
  context: string,
  record: VaultSealedRecord,
) => Promise<Bytes> = notBuilt;
export const requireVaultKey: (userId: number) => Promise<void> = notBuilt;
export const requestPersistentStorage: () => Promise<void> = notBuilt;
