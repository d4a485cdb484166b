/*
 * Keeps people's own expressions in an IndexedDB store, one record for each, with the art as plain
 * bytes. Listing, saving and deleting go through request, which opens the database, runs one
 * transaction and closes it again, so no connection is held in between. What is read back is
 * checked field by field before it counts as an expression.
 */
import { isExpressionKind } from '@/contract/expressions';
import type { SavedExpression } from '@/expressions/catalogue/expressionItem';
import { text } from '@/i18n/text';
import { isRecord } from '@/lib/isRecord';

const DATABASE = 'osmire-expression-library';
const ITEMS = 'items';

/** The message is a text for people, in English. */
class ExpressionLibraryError extends Error {
  override name = 'ExpressionLibraryError';
}

function openLibrary(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const opening = indexedDB.open(DATABASE, 1);
    const fail = () =>
      reject(opening.error ?? new ExpressionLibraryError(text('Expression library unavailable')));
    // Runs only when the database does not exist yet. As the id is the key, putting a record with
    // a known id replaces it.
    opening.onupgradeneeded = () => opening.result.createObjectStore(ITEMS, { keyPath: 'id' });
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = fail;
    opening.onblocked = fail;
  });
}

async function request<T>(
  mode: IDBTransactionMode,
  start: (items: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  const database = await openLibrary();
  try {
    return await new Promise((resolve, reject) => {
      const transaction = database.transaction(ITEMS, mode);
      const asked = start(transaction.objectStore(ITEMS));
      // Only then it is stored: a full disk shows at the end of the transaction.
      transaction.oncomplete = () => resolve(asked.result);
      // A failed request aborts its transaction, so this handler covers both cases. When the
      // commit itself fails, the request has no error and that of the transaction tells why.
      transaction.onabort = () =>
        reject(
          asked.error ??
            transaction.error ??
            new ExpressionLibraryError(text('Expression library request failed')),
        );
    });
  } finally {
    database.close();
  }
}

/**
 * Without an id, a type, a known kind or art a record is dropped; other fields that are missing or
 * wrong get a default, such as an empty name or the time 0, which sorts last.
 */
function readRecord(record: unknown): SavedExpression | null {
  if (!isRecord(record)) return null;
  const { id, name, kind, mimeType, animated, createdAt, pack, bytes, blob } = record;
  if (typeof id !== 'string' || typeof mimeType !== 'string' || !isExpressionKind(kind))
    return null;
  // Earlier versions stored the art as a blob.
  const art = bytes instanceof ArrayBuffer ? bytes : blob instanceof Blob ? blob : null;
  if (art === null) return null;
  return {
    id,
    name: typeof name === 'string' ? name : '',
    kind,
    mimeType,
    animated: animated === true,
    createdAt: typeof createdAt === 'number' ? createdAt : 0,
    ...(typeof pack === 'string' ? { pack } : {}),
    blob: new Blob([art], { type: mimeType }),
  };
}

/** Everything that people have added on this device, the newest first. */
export async function listSavedExpressions(): Promise<SavedExpression[]> {
  const records: unknown[] = await request('readonly', (items) => items.getAll());
  return records
    .flatMap((record) => readRecord(record) ?? [])
    .sort((a, b) => b.createdAt - a.createdAt);
}

export async function saveExpression({ blob, ...fields }: SavedExpression): Promise<void> {
  // Read before the transaction starts: one that waits for anything but its own requests would
  // commit too early.
  const bytes = await blob.arrayBuffer();
  await request('readwrite', (items) => items.put({ ...fields, bytes }));
}

export async function deleteSavedExpression(id: string): Promise<void> {
  await request('readwrite', (items) => items.delete(id));
}
