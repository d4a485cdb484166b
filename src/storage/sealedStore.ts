import { deleteAccountRows } from './deleteAccountRows';
import { type LegacyRows, sealAllLegacyRows, sealLegacyRows } from './legacyRows';
import {
  openLocalJson,
  openLocalText,
  requireVaultKey,
  sealLocalJson,
  sealLocalText,
  type TransactionOptions,
  type VaultSealedRecord,
  type VaultStoreName,
  vaultRequest,
  vaultTransaction,
} from './localVault';

interface AccountRow {
  userId: number;
}

/** Rows that an earlier version wrote in the clear, in the same store. */
interface LegacyFormat<Row, Value, Legacy extends object> {
  /** Begins the errors of the scan: "Legacy identity" gives "Legacy identity scan failed". */
  subject: string;
  isLegacy(row: unknown): row is Legacy;
  /** Throws when there is nothing in it that could be sealed. */
  read(row: Legacy): { row: Row; value: Value };
}

/**
 * `Row` is what stays readable beside the sealed value, for indexes and for finding it. Devices hold these rows:
 * another purpose, context, id or place of the sealed part loses them.
 */
interface SealedStoreOptions<
  Row extends AccountRow,
  Value,
  Key extends keyof Row,
  Legacy extends object,
> {
  store: VaultStoreName;
  purpose: string;
  /** Whole, with the account. Left out where an account has one row. */
  id?: (place: Pick<Row, Key | 'userId'>) => string;
  /** Holds the sealed value to its row: in another one it does not open. */
  context: (row: Row) => string;
  /** Seals a text as it is, not as JSON. */
  isText?: boolean;
  /** The field that holds the sealed part, where its fields do not lie in the row itself. */
  sealedIn?: string;
  isValid: (value: unknown, row: Row) => value is Value;
  legacy?: LegacyFormat<Row, Value, Legacy>;
  errors?: {
    /** The row stands where another one belongs. */
    misplaced?: string;
    /** What was sealed is no JSON. */
    corrupt?: string;
    /** `isValid` has refused the value. */
    invalid?: string;
  };
}

interface ReadAllOptions<Row> {
  /** Instead of all rows of the account. */
  among?: { index: string; key: IDBValidKey };
  /** Picks and sorts, before anything is opened. */
  choose?: (rows: Row[]) => Row[];
  subject?: string;
}

export interface SealedEntry<Row, Value> {
  row: Row;
  value: Value;
}

/**
 * Values that this device keeps encrypted, one a row. Nothing can be encrypted inside a transaction: what is
 * stored together with other rows goes through `seal` first and through `put` then.
 */
export function sealedStore<
  Row extends AccountRow,
  Value,
  Key extends keyof Row = 'userId',
  Legacy extends object = never,
>(options: SealedStoreOptions<Row, Value, Key, Legacy>) {
  type Place = Pick<Row, Key | 'userId'>;
  const {
    store: storeName,
    purpose,
    id,
    context,
    isValid,
    sealedIn,
    legacy,
    errors = {},
  } = options;
  const keyOf = (place: Place) => id?.(place) ?? place.userId;

  async function seal(row: Row, value: Value): Promise<Row> {
    const sealed = options.isText
      ? await sealLocalText(row.userId, purpose, context(row), String(value))
      : await sealLocalJson(row.userId, purpose, context(row), value);
    const ownId = id && { id: id(row) };
    return { ...ownId, ...row, ...(sealedIn === undefined ? sealed : { [sealedIn]: sealed }) };
  }

  const legacyRows: LegacyRows<Legacy> | undefined = legacy && {
    storeName,
    subject: legacy.subject,
    isLegacy: legacy.isLegacy,
    seal: async (stored) => {
      const { row, value } = legacy.read(stored);
      return seal(row, value);
    },
  };

  function isInPlace(row: Row & { id?: unknown }, userId: number): boolean {
    return row.userId === userId && (id === undefined || row.id === id(row));
  }

  async function open(row: Row): Promise<Value> {
    if (legacy?.isLegacy(row)) return legacy.read(row).value;
    const sealed: unknown = sealedIn === undefined ? row : Reflect.get(row, sealedIn);
    const { corrupt = 'Local-vault text is corrupt', invalid = corrupt } = errors;
    const openSealed = options.isText ? openLocalText : openLocalJson;
    const value = await openSealed(
      row.userId,
      purpose,
      context(row),
      sealed as VaultSealedRecord,
      corrupt,
    );
    if (!isValid(value, row)) throw new Error(invalid);
    return value;
  }

  const storedRow = (place: Place): Promise<Row | undefined> =>
    vaultRequest(storeName, 'readonly', (store) => store.get(keyOf(place)));

  async function readRow(place: Place): Promise<Row | undefined> {
    const row = await storedRow(place);
    if (row === undefined || isInPlace(row, place.userId)) return row;
    throw new Error(errors.misplaced ?? 'Local-vault row binding is invalid');
  }

  /** In one transaction, without those that are missing or stand in a wrong place. */
  async function readRows(
    places: readonly Place[],
    transactionOptions?: TransactionOptions,
  ): Promise<Row[]> {
    const rows = await vaultTransaction(
      [storeName],
      'readonly',
      (transaction) => {
        const store = transaction.objectStore(storeName);
        const keys = places.map(keyOf);
        const [first, ...others] = keys.toSorted((a, b) => indexedDB.cmp(a, b));
        let requests: (IDBRequest<Row | undefined> | null)[] = [];
        if (first === undefined) return () => [];
        // Of messages that are new here no row is stored: one question tells, instead of one for each.
        const range = IDBKeyRange.bound(first, others.at(-1) ?? first);
        const between = store.getAllKeys(range, 2 * keys.length);
        between.onsuccess = () => {
          const stored = new Set(between.result);
          const isWhole = stored.size < 2 * keys.length;
          requests = keys.map((key) => (isWhole && !stored.has(key) ? null : store.get(key)));
          transaction.commit();
        };
        return () => requests.map((request) => request?.result);
      },
      transactionOptions,
    );
    return rows.flatMap((row, i) =>
      row !== undefined && isInPlace(row, places[i]?.userId ?? 0) ? [row] : [],
    );
  }

  /** Seals a row that was read in the clear. */
  async function protect(row: Row): Promise<void> {
    if (legacyRows?.isLegacy(row)) await sealLegacyRows(legacyRows, [row]);
  }

  return {
    seal,
    open,
    readRow,
    readRows,
    protect,

    /** A row of `seal`. */
    put(transaction: IDBTransaction, row: Row): void {
      transaction.objectStore(storeName).put(row);
    },

    remove(transaction: IDBTransaction, place: Place): void {
      transaction.objectStore(storeName).delete(keyOf(place));
    },

    async write(row: Row, value: Value, options?: TransactionOptions): Promise<void> {
      const sealed = await seal(row, value);
      await vaultRequest(storeName, 'readwrite', (store) => store.put(sealed), options);
    },

    /** Throws at a damaged row. */
    async read(place: Place): Promise<Value | undefined> {
      const row = await readRow(place);
      if (row === undefined) return undefined;
      const value = await open(row);
      await protect(row);
      return value;
    },

    /** A damaged row counts as none: nobody can ever read it. Fails where the device gives no answer just now. */
    async readSound(place: Place): Promise<Value | undefined> {
      const row = await storedRow(place);
      if (row === undefined || !isInPlace(row, place.userId)) return undefined;
      // Without it every row would pass for a damaged one.
      await requireVaultKey(place.userId);
      return open(row).catch(() => undefined);
    },

    /** Passes over damaged rows. */
    async readAll(
      userId: number,
      { among, choose = (rows) => rows, subject }: ReadAllOptions<Row> = {},
    ): Promise<SealedEntry<Row, Value>[]> {
      const { index, key } = among ?? { index: 'userId', key: userId };
      const rows: Row[] = await vaultRequest(
        storeName,
        'readonly',
        (store) => store.index(index).getAll(key),
        { subject },
      );
      // Without it every row would pass for a damaged one.
      if (rows.length > 0) await requireVaultKey(userId);
      const chosen = choose(rows.filter((row) => isInPlace(row, userId)));
      const opened = await Promise.allSettled(
        chosen.map(async (row) => ({ row, value: await open(row) })),
      );
      return opened.flatMap((entry) => (entry.status === 'fulfilled' ? [entry.value] : []));
    },

    async delete(place: Place): Promise<void> {
      await vaultRequest(storeName, 'readwrite', (store) => store.delete(keyOf(place)));
    },

    deleteAll: (userId: number): Promise<void> => deleteAccountRows(storeName, userId),

    /** Seals the rows that earlier versions left in the clear, and answers how many there were. */
    protectAll: async (): Promise<number> => (legacyRows ? sealAllLegacyRows(legacyRows) : 0),
  };
}
