import { type VaultStoreName, vaultTransaction } from './localVault';

/**
 * Reads a row and writes what `change` makes of it within one transaction, so that no other tab writes in
 * between. Nothing is written when `change` answers undefined or throws; its error reaches the caller.
 */
export async function updateRow<Row extends object>(
  storeName: VaultStoreName,
  key: IDBValidKey,
  change: (row: Row | undefined) => Row | undefined,
): Promise<Row | undefined> {
  const readOutcome = await vaultTransaction([storeName], 'readwrite', (transaction) => {
    const store = transaction.objectStore(storeName);
    let outcome: () => Row | undefined = () => undefined;
    const request: IDBRequest<Row | undefined> = store.get(key);
    request.onsuccess = () => {
      try {
        const row = change(request.result);
        if (row !== undefined) store.put(row);
        transaction.commit();
        outcome = () => row;
      } catch (error) {
        outcome = () => {
          throw error;
        };
      }
    };
    return () => outcome;
  });
  return readOutcome();
}
