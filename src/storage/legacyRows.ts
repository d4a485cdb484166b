import { type VaultStoreName, vaultTransaction } from './localVault';

/** Rows that an earlier version wrote in the clear, and how to seal one. */
export interface LegacyRows<Row extends object> {
  storeName: VaultStoreName;
  /** Begins the errors: "Legacy identity" gives "Legacy identity scan failed" and the like. */
  subject: string;
  isLegacy(row: unknown): row is Row;
  seal(row: Row): Promise<object>;
}

const PAGE_SIZE = 256;

const keyOf = (store: IDBObjectStore, row: object): IDBValidKey =>
  Reflect.get(row, String(store.keyPath));

function readPage(
  { storeName, subject }: LegacyRows<object>,
  after: IDBValidKey | null,
): Promise<{ rows: object[]; last: IDBValidKey | undefined }> {
  return vaultTransaction(
    [storeName],
    'readonly',
    (transaction) => {
      const store = transaction.objectStore(storeName);
      const range = after === null ? null : IDBKeyRange.lowerBound(after, true);
      const request: IDBRequest<object[]> = store.getAll(range, PAGE_SIZE);
      return () => {
        const rows = request.result;
        const last = rows.length < PAGE_SIZE ? undefined : rows.at(-1);
        return { rows, last: last && keyOf(store, last) };
      };
    },
    { subject: `${subject} scan` },
  );
}

/** Another tab may have sealed or replaced a row since it was read: only a row still in the clear changes. */
function changeLegacyRows<Row extends object>(
  { storeName, isLegacy }: LegacyRows<Row>,
  rows: readonly object[],
  change: (store: IDBObjectStore, row: object) => void,
  subject: string,
): Promise<void> {
  return vaultTransaction(
    [storeName],
    'readwrite',
    (transaction) => {
      const store = transaction.objectStore(storeName);
      for (const row of rows) {
        const request = store.get(keyOf(store, row));
        request.onsuccess = () => {
          if (isLegacy(request.result)) change(store, row);
        };
      }
      return () => undefined;
    },
    { subject },
  );
}

export async function sealLegacyRows<Row extends object>(
  legacy: LegacyRows<Row>,
  rows: readonly Row[],
): Promise<void> {
  await putSealedRows(legacy, await Promise.all(rows.map((row) => legacy.seal(row))));
}

function putSealedRows(legacy: LegacyRows<object>, rows: readonly object[]): Promise<void> {
  const put = (store: IDBObjectStore, row: object) => store.put(row);
  return changeLegacyRows(legacy, rows, put, `${legacy.subject} migration`);
}

function deleteLegacyRows(legacy: LegacyRows<object>, rows: readonly object[]): Promise<void> {
  const remove = (store: IDBObjectStore, row: object) => store.delete(keyOf(store, row));
  return changeLegacyRows(legacy, rows, remove, `Unsafe ${legacy.subject} cleanup`);
}

/**
 * Seals every row that is still in the clear and answers how many there were. Rows that cannot be sealed
 * are deleted: nothing secret stays readable. The first failure is reported in the end.
 */
export async function sealAllLegacyRows<Row extends object>(
  legacy: LegacyRows<Row>,
): Promise<number> {
  const failures: unknown[] = [];
  let count = 0;
  let after: IDBValidKey | null | undefined = null;
  while (after !== undefined) {
    // A page at a time, so that reads and writes of the running app get their turn in between.
    const page = await readPage(legacy, after);
    after = page.last;
    const rows = page.rows.filter(legacy.isLegacy);
    if (rows.length === 0) continue;
    count += rows.length;
    const sealed = await Promise.allSettled(rows.map((row) => legacy.seal(row)));
    const sealedRows = sealed.flatMap((result) =>
      result.status === 'fulfilled' ? [result.value] : [],
    );
    const reasons = sealed.flatMap((result) =>
      result.status === 'rejected' ? [result.reason as unknown] : [],
    );
    await putSealedRows(legacy, sealedRows).catch((error: unknown) => reasons.push(error));
    // Whatever is sealed by now is passed over.
    if (reasons.length > 0) await deleteLegacyRows(legacy, rows);
    failures.push(...reasons);
  }
  if (failures.length > 0) throw failures[0];
  return count;
}
