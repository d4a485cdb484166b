/** One request in a transaction of its own. Resolves with its result, when that lasts. */
type AskStore = <T>(
  mode: IDBTransactionMode,
  ask: (store: IDBObjectStore) => IDBRequest<T>,
  durability?: IDBTransactionDurability,
) => Promise<T>;

/** A database with one store, whose keys stand beside the values. */
export function singleStore(database: string, storeName: string): AskStore {
  let opened: Promise<IDBDatabase> | null = null;

  function open(): Promise<IDBDatabase> {
    opened ??= new Promise((resolve, reject) => {
      const request = indexedDB.open(database, 1);
      request.onupgradeneeded = () => {
        const { result } = request;
        if (!result.objectStoreNames.contains(storeName)) result.createObjectStore(storeName);
      };
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(new Error('IndexedDB unavailable', { cause: request.error }));
    });
    return opened;
  }

  async function begin(
    mode: IDBTransactionMode,
    options: IDBTransactionOptions,
  ): Promise<IDBTransaction> {
    const tried = open();
    try {
      return (await tried).transaction(storeName, mode, options);
    } catch {
      // Browsers close databases behind the page's back. Signing out must reach what is in there all the same.
      if (opened === tried) opened = null;
      return (await open()).transaction(storeName, mode, options);
    }
  }

  return async (mode, ask, durability = 'default') => {
    const transaction = await begin(mode, { durability });
    const request = ask(transaction.objectStore(storeName));
    // A page that closes takes along what it has not committed.
    transaction.commit();
    return new Promise((resolve, reject) => {
      // Browsers may end the transaction before they have read a large value.
      if (mode === 'readonly') request.onsuccess = () => resolve(request.result);
      else transaction.oncomplete = () => resolve(request.result);
      transaction.onerror = () => reject(transaction.error ?? request.error);
      transaction.onabort = () => reject(transaction.error ?? request.error);
    });
  };
}
