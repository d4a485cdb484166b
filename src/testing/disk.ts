import {
  type VaultStoreName,
  vaultRequest,
  vaultStores,
  vaultTransaction,
} from '@/storage/localVault';

/** What was written without taking it to the disk, by its stores: a power cut brings the rows before back. */
const inDanger = new Set<string>();

/** Follows every write of this page from here on; gives what a power cut would undo right now. */
export function watchDisk(): () => string[] {
  const { transaction } = IDBDatabase.prototype;
  IDBDatabase.prototype.transaction = function (stores, mode, options) {
    const begun = transaction.call(this, stores, mode, options);
    if (mode !== 'readwrite') return begun;
    begun.addEventListener('complete', () => {
      // Browsers write in order, so that a strict write takes all before it along.
      if (options?.durability === 'strict') inDanger.clear();
      else inDanger.add(String(stores));
    });
    return begun;
  };
  return () => [...inDanger];
}

/** How many bytes of sealed rows `work` puts into the storage. */
export async function sealedBytesOf(work: () => Promise<unknown>): Promise<number> {
  const { put } = IDBObjectStore.prototype;
  let bytes = 0;
  IDBObjectStore.prototype.put = function (value, key) {
    bytes += value?.ciphertext?.byteLength ?? 0;
    return put.call(this, value, key);
  };
  try {
    await work();
    return bytes;
  } finally {
    IDBObjectStore.prototype.put = put;
  }
}

/** Copies what this browser holds; the answer brings it all back, as a restored backup does. */
export async function copyProfile(): Promise<() => Promise<void>> {
  const settings = Object.entries<string>({ ...localStorage });
  const names = Object.values(vaultStores);
  const stores = await Promise.all(
    names.map(async (name) => {
      const rows: unknown[] = await vaultRequest(name, 'readonly', (store) => store.getAll());
      return { name, rows };
    }),
  );
  return async () => {
    localStorage.clear();
    for (const [key, value] of settings) localStorage.setItem(key, value);
    await vaultTransaction(names, 'readwrite', (transaction) => {
      for (const { name, rows } of stores) {
        const store = transaction.objectStore(name);
        store.clear();
        for (const row of rows) store.put(row);
      }
      return () => undefined;
    });
  };
}

/** Does `work` on a device on which no row can be written any more. */
export async function withFullDisk<Result>(work: () => Promise<Result>): Promise<Result> {
  const { put } = IDBObjectStore.prototype;
  IDBObjectStore.prototype.put = () => {
    throw new DOMException('The disk is full', 'QuotaExceededError');
  };
  try {
    return await work();
  } finally {
    IDBObjectStore.prototype.put = put;
  }
}

/** Does `work` while the browser can read nothing from this store. */
export async function withUnreadable<Result>(
  store: VaultStoreName,
  work: () => Promise<Result>,
): Promise<Result> {
  const { get } = IDBObjectStore.prototype;
  IDBObjectStore.prototype.get = function (key) {
    if (this.name !== store) return get.call(this, key);
    throw new DOMException('Connection to the database is lost', 'UnknownError');
  };
  try {
    return await work();
  } finally {
    IDBObjectStore.prototype.get = get;
  }
}
