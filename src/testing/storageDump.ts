/*
 * Gathers what IndexedDB, the Cache API, localStorage and sessionStorage hold into one string, in
 * which a search shows whether a text or key lies there in the clear. Stored values are broken
 * down to byte arrays, field names included, then joined and decoded. The text to look for has to
 * pass through the same decoding, or it would not match.
 */
import { concatBytes, utf8Encode } from '@/lib/bytes';

/**
 * A view may cover just a part of its buffer; offset and length keep the rest out.
 */
const asBytes = (view: ArrayBufferView) =>
  new Uint8Array(view.buffer as ArrayBuffer, view.byteOffset, view.byteLength);

/** The bytes of a stored value, as they could be found on the disk. */
function flatten(value: unknown): Uint8Array[] {
  if (ArrayBuffer.isView(value)) return [asBytes(value)];
  if (value instanceof ArrayBuffer) return [new Uint8Array(value)];
  // Its bytes never leave the browser's key store.
  if (value instanceof CryptoKey) return value.extractable ? [utf8Encode('extractable key')] : [];
  // Arrays come through here too, with their indices as field names.
  if (typeof value === 'object' && value !== null) {
    return Object.entries(value).flatMap(([key, field]) => [utf8Encode(key), ...flatten(field)]);
  }
  return [utf8Encode(String(value))];
}

function settled<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

async function dumpDatabase(name: string): Promise<Uint8Array[]> {
  // Without a version number this opens the database as it is, and no upgrade runs.
  const db = await settled(indexedDB.open(name));
  const rows: unknown[] = [];
  for (const store of db.objectStoreNames) {
    rows.push(await settled(db.transaction(store).objectStore(store).getAll()));
  }
  // A connection left open would hold up a later deletion of the database.
  db.close();
  return flatten(rows);
}

async function dumpCache(name: string): Promise<Uint8Array[]> {
  const cache = await caches.open(name);
  const entries = (await cache.keys()).map(async (request) => {
    const response = await cache.match(request);
    return [utf8Encode(request.url), new Uint8Array((await response?.arrayBuffer()) ?? [])];
  });
  return (await Promise.all(entries)).flat();
}

/** Everything that this origin keeps on the device, read as Latin text: search it for `storedForm`. */
export async function dumpStorage(): Promise<string> {
  const databases = (await indexedDB.databases()).map(({ name = '' }) => dumpDatabase(name));
  const cacheNames = await caches.keys();
  const parts = await Promise.all([...databases, ...cacheNames.map(dumpCache)]);
  const bytes = concatBytes(...parts.flat(), ...flatten({ ...localStorage, ...sessionStorage }));
  return storedForm(bytes);
}

/**
 * Each byte becomes one character, so equal bytes give equal text: 'é' is two bytes in UTF-8 and
 * turns into 'Ã©'.
 */
export function storedForm(value: string | Uint8Array): string {
  return new TextDecoder('latin1').decode(typeof value === 'string' ? utf8Encode(value) : value);
}
