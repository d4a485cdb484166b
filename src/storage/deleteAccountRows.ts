import { type VaultStoreName, vaultTransaction } from './localVault';

export function deleteAccountRows(storeName: VaultStoreName, userId: number): Promise<void> {
  return vaultTransaction([storeName], 'readwrite', (transaction) => {
    const store = transaction.objectStore(storeName);
    const keys = store.index('userId').getAllKeys(userId);
    // Deleting from within the answer keeps it all in one transaction.
    keys.onsuccess = () => {
      for (const key of keys.result) store.delete(key);
    };
    return () => undefined;
  });
}
