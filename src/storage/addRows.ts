import { type VaultStoreName, vaultTransaction } from './localVault';

interface AddedRow {
  /** Its key. */
  id?: string;
  revision?: number;
}

export interface AddRequest<Row extends AddedRow> {
  store: VaultStoreName;
  rows: readonly Row[];
  /** What stands in the place of a new row gives way, unless its revision is later. */
  replacesOlder?: boolean;
}

/** What stood in the places of new rows, by their index. */
export type TakenPlaces<Row> = Map<number, Row>;

/**
 * Adds the rows and ends the transaction; the answer is complete with it. Only where a place is taken the row there is
 * read: to ask first, for each, costs as much again as to write.
 */
export function addRowsIn<Row extends AddedRow>(
  transaction: IDBTransaction,
  { store: storeName, rows, replacesOlder = false }: AddRequest<Row>,
): TakenPlaces<Row> {
  const store = transaction.objectStore(storeName);
  const taken: TakenPlaces<Row> = new Map();
  // The last row, and each that finds its place taken. Left alone, the browser waits for further requests.
  let unsettled = 1;
  const settle = () => {
    unsettled -= 1;
    if (unsettled === 0) transaction.commit();
  };
  const inTurn = [...rows.entries()];
  // Two revisions of one row both find what stood there before them, and the one that is put last stays.
  if (replacesOlder) inTurn.sort(([, a], [, b]) => (a.revision ?? 1) - (b.revision ?? 1));
  const last = inTurn.at(-1)?.[0];
  for (const [i, row] of inTurn) {
    const isLast = i === last;
    const adding = store.add(row);
    if (isLast) adding.onsuccess = settle;
    adding.onerror = (event) => {
      if (adding.error?.name !== 'ConstraintError') return;
      // Otherwise the whole transaction would fail.
      event.preventDefault();
      if (!isLast) unsettled += 1;
      const reading: IDBRequest<Row> = store.get(row.id ?? '');
      reading.onsuccess = () => {
        const stored = reading.result;
        taken.set(i, stored);
        if (replacesOlder && (stored.revision ?? 1) <= (row.revision ?? 1)) store.put(row);
        settle();
      };
    };
  }
  return taken;
}

/** Resolves once the rows are stored. */
export function addRows<Row extends AddedRow>(request: AddRequest<Row>): Promise<TakenPlaces<Row>> {
  return vaultTransaction([request.store], 'readwrite', (transaction) => {
    const taken = addRowsIn(transaction, request);
    return () => taken;
  });
}
