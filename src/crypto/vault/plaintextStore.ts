import { base64Encode, sha256, utf8Encode } from '@/lib/bytes';
import { isPositiveId, isRecord } from '@/lib/ids';
import { type LegacyRows, sealAllLegacyRows, sealLegacyRows } from '@/storage/legacyRows';
import {
  isSealedRecord,
  openLocalText,
  sealLocalText,
  type VaultSealedRecord,
  vaultRequest,
  vaultStores,
  vaultTransaction,
} from '@/storage/localVault';
import { SharedWrites } from '@/storage/sharedWrites';

/** Where a message stands, as the server says. A text is given out for the place alone that it was read in. */
export interface MessageOrigin {
  dialogId: number;
  senderId?: number;
}

/** One state of a message: an edit changes `content` and raises `revision` (1 when missing). */
export interface MessageWire extends Partial<MessageOrigin> {
  id: number;
  content: string;
  revision?: number;
}

interface RowFields {
  id: string;
  userId: number;
  dialogId: number;
  messageId: number;
  storedAt: number;
}

export interface StoredPlaintextRow extends RowFields, VaultSealedRecord {
  /** Names the `content` that the text came in. Rows of earlier versions hold neither this nor what follows. */
  wire?: string;
  revision?: number;
  senderId?: number;
}

interface LegacyPlaintextRow extends RowFields {
  text: string;
  wire?: undefined;
  senderId?: undefined;
}

type PlaintextRow = StoredPlaintextRow | LegacyPlaintextRow;

const PURPOSE = 'message-plaintext';
const STORE = vaultStores.messagePlaintext;
const BATCH_WORKERS = 4;
const CACHED_TEXTS = 1024;
const CACHED_CHARACTERS = 4_194_304;

const rowId = (userId: number, messageId: number) => `${userId}:${messageId}`;
const sealContext = (dialogId: number, messageId: number) =>
  `dialog:${dialogId}\0message:${messageId}`;

async function wireOf(content: string): Promise<string> {
  return base64Encode((await sha256(utf8Encode(content))).subarray(0, 16));
}

interface CachedText extends MessageOrigin {
  wire: string;
  text: string;
}

/** Least recently used first. */
const cachedTexts = new Map<string, CachedText>();
let cachedCharacters = 0;
const readsInFlight = new Map<string, Promise<CachedText | undefined>>();
// Work that began before a reset must not fill the cache again.
let generation = 0;

function dropCached(id: string): void {
  cachedCharacters -= cachedTexts.get(id)?.text.length ?? 0;
  cachedTexts.delete(id);
}

function cacheText(id: string, cached: CachedText, startedIn: number): void {
  if (startedIn !== generation) return;
  dropCached(id);
  if (cached.text.length > CACHED_CHARACTERS) return;
  cachedTexts.set(id, cached);
  cachedCharacters += cached.text.length;
  for (const oldest of cachedTexts.keys()) {
    if (cachedTexts.size <= CACHED_TEXTS && cachedCharacters <= CACHED_CHARACTERS) break;
    dropCached(oldest);
  }
}

/** Otherwise the server could pass on what one person has written as the words of another. */
function isFrom(stored: MessageOrigin, { dialogId, senderId }: Partial<MessageOrigin>): boolean {
  return (
    (dialogId === undefined || stored.dialogId === dialogId) &&
    (senderId === undefined || (stored.senderId ?? senderId) === senderId)
  );
}

function readCached(id: string, wire: string, origin: Partial<MessageOrigin>): string | undefined {
  const cached = cachedTexts.get(id);
  if (cached?.wire !== wire || !isFrom(cached, origin)) return undefined;
  cachedTexts.delete(id);
  cachedTexts.set(id, cached);
  return cached.text;
}

function resetCache(): void {
  generation += 1;
  cachedTexts.clear();
  cachedCharacters = 0;
  readsInFlight.clear();
}

globalThis.addEventListener('osmire:e2ee-epoch-changed', resetCache);

function isLegacyRow(row: unknown): row is LegacyPlaintextRow {
  return isRecord(row) && typeof row.text === 'string' && row.ciphertext === undefined;
}

async function sealText(
  fields: RowFields,
  text: string,
  version?: { wire: string; revision: number; senderId?: number },
): Promise<StoredPlaintextRow> {
  const { id, userId, dialogId, messageId, storedAt } = fields;
  const sealed = await sealLocalText(userId, PURPOSE, sealContext(dialogId, messageId), text);
  return { id, userId, dialogId, messageId, storedAt, ...version, ...sealed };
}

function openText(row: StoredPlaintextRow): Promise<string> {
  const { userId, dialogId, messageId } = row;
  return openLocalText(userId, PURPOSE, sealContext(dialogId, messageId), row);
}

const legacyRows: LegacyRows<LegacyPlaintextRow> = {
  storeName: STORE,
  subject: 'Legacy history',
  isLegacy: isLegacyRow,
  seal: (row) => sealText(row, row.text),
};

/** Whether the stored text is that of this state of the message, not of one before or after an edit. */
function belongsTo(row: { wire?: string }, wire: string, revision: number): boolean {
  return row.wire === undefined ? revision === 1 : row.wire === wire;
}

async function readStored(
  userId: number,
  messageId: number,
  wire: string,
  revision: number,
): Promise<CachedText | undefined> {
  const id = rowId(userId, messageId);
  const row: PlaintextRow | undefined = await vaultRequest(STORE, 'readonly', (store) =>
    store.get(id),
  );
  if (row === undefined) return undefined;
  if (row.id !== id || row.userId !== userId || row.messageId !== messageId) {
    throw new Error('Local message-history binding is invalid');
  }
  if (!belongsTo(row, wire, revision)) return undefined;
  const { dialogId, senderId } = row;
  if (isLegacyRow(row)) {
    await sealLegacyRows(legacyRows, [row]);
    return { wire, text: row.text, dialogId, senderId };
  }
  if (!isSealedRecord(row)) throw new Error('Local message history is corrupt');
  return { wire, text: await openText(row), dialogId, senderId };
}

async function readShared(
  userId: number,
  messageId: number,
  wire: string,
  revision: number,
  startedIn: number,
): Promise<CachedText | undefined> {
  const flight = `${rowId(userId, messageId)}:${revision}:${wire}`;
  const running = readsInFlight.get(flight);
  if (running !== undefined) return running;
  const read = readStored(userId, messageId, wire, revision);
  readsInFlight.set(flight, read);
  try {
    const found = await read;
    if (found !== undefined) cacheText(rowId(userId, messageId), found, startedIn);
    return found;
  } finally {
    if (readsInFlight.get(flight) === read) readsInFlight.delete(flight);
  }
}

/** The text that this device has decrypted from exactly this `content`, there and of that sender. */
export async function readPlaintext(
  userId: number,
  messageId: number,
  content: string,
  revision = 1,
  origin: Partial<MessageOrigin> = {},
): Promise<string | undefined> {
  const startedIn = generation;
  const wire = await wireOf(content);
  const cached = readCached(rowId(userId, messageId), wire, origin);
  if (cached !== undefined) return cached;
  const found = await readShared(userId, messageId, wire, revision, startedIn);
  return found !== undefined && isFrom(found, origin) ? found.text : undefined;
}

/** The texts of all messages that have one here. A row that cannot be read is left out. */
export async function readPlaintextBatch(
  userId: number,
  messages: readonly MessageWire[],
): Promise<Map<number, string>> {
  const startedIn = generation;
  const texts = new Map<number, string>();
  const wanted = new Map<number, { wire: string; revision: number; message: MessageWire }>();
  await Promise.all(
    messages.map(async (message) => {
      const { id, content, revision = 1 } = message;
      if (!isPositiveId(id)) return;
      const wire = await wireOf(content);
      const cached = readCached(rowId(userId, id), wire, message);
      if (cached === undefined) wanted.set(id, { wire, revision, message });
      else texts.set(id, cached);
    }),
  );
  if (wanted.size === 0) return texts;

  const rows = await vaultTransaction(
    [STORE],
    'readonly',
    (transaction) => {
      const store = transaction.objectStore(STORE);
      const requests = [...wanted.keys()].map(
        (id): IDBRequest<PlaintextRow | undefined> => store.get(rowId(userId, id)),
      );
      return () => requests.flatMap((request) => request.result ?? []);
    },
    { subject: 'Plaintext batch read' },
  );

  const open = async (row: PlaintextRow) => {
    const { id, messageId, dialogId, senderId } = row;
    const version = wanted.get(messageId);
    if (version === undefined || row.userId !== userId || id !== rowId(userId, messageId)) return;
    if (!belongsTo(row, version.wire, version.revision) || !isFrom(row, version.message)) return;
    try {
      const text = isLegacyRow(row) ? row.text : await openText(row);
      texts.set(messageId, text);
      cacheText(id, { wire: version.wire, text, dialogId, senderId }, startedIn);
    } catch {
      // One damaged row hides one message, not the whole page.
    }
  };
  const worker = async () => {
    for (let row = rows.pop(); row !== undefined; row = rows.pop()) await open(row);
  };
  await Promise.all(Array.from({ length: BATCH_WORKERS }, worker));
  return texts;
}

/** Seals a text without storing it, for a transaction that writes more than the text. */
export async function prepareStoredPlaintext(
  userId: number,
  dialogId: number,
  messageId: number,
  text: string,
  content: string,
  revision = 1,
  senderId?: number,
): Promise<StoredPlaintextRow> {
  const id = rowId(userId, messageId);
  const fields = { id, userId, dialogId, messageId, storedAt: Date.now() };
  return sealText(fields, text, { wire: await wireOf(content), revision, senderId });
}

/**
 * Puts a prepared row, unless the store holds a later revision: a tab that has not heard of an edit yet
 * must not take its text away, since the edit cannot be decrypted a second time.
 */
export function putPlaintextRow(transaction: IDBTransaction, row: StoredPlaintextRow): void {
  const store = transaction.objectStore(STORE);
  const request: IDBRequest<StoredPlaintextRow | undefined> = store.get(row.id);
  request.onsuccess = () => {
    if ((request.result?.revision ?? 1) <= (row.revision ?? 1)) store.put(row);
  };
}

/** Rows that are still being sealed count as on their way: whoever deletes them waits. */
const writes = new SharedWrites<Promise<StoredPlaintextRow>>(async (sealing) => {
  const rows = (await Promise.allSettled(sealing)).flatMap((row) =>
    row.status === 'fulfilled' ? [row.value] : [],
  );
  await vaultTransaction([STORE], 'readwrite', (transaction) => {
    for (const row of rows) putPlaintextRow(transaction, row);
    return () => undefined;
  });
});

export async function writePlaintext(
  userId: number,
  dialogId: number,
  messageId: number,
  text: string,
  content: string,
  revision = 1,
  senderId?: number,
): Promise<void> {
  const startedIn = generation;
  const sealing = prepareStoredPlaintext(
    userId,
    dialogId,
    messageId,
    text,
    content,
    revision,
    senderId,
  );
  await writes.add(sealing);
  const { id, wire } = await sealing;
  if (wire !== undefined) cacheText(id, { wire, text, dialogId, senderId }, startedIn);
}

export async function deletePlaintexts(
  userId: number,
  messageIds: readonly number[],
): Promise<void> {
  await writes.settled();
  await vaultTransaction([STORE], 'readwrite', (transaction) => {
    const store = transaction.objectStore(STORE);
    for (const messageId of messageIds) store.delete(rowId(userId, messageId));
    return resetCache;
  });
}

export async function clearDialogPlaintext(userId: number, dialogId: number): Promise<void> {
  await writes.settled();
  await vaultTransaction([STORE], 'readwrite', (transaction) => {
    const store = transaction.objectStore(STORE);
    const request = store.index('dialogId').getAllKeys(dialogId);
    request.onsuccess = () => {
      for (const key of request.result) {
        if (String(key).startsWith(`${userId}:`)) store.delete(key);
      }
    };
    return resetCache;
  });
}

/** Seals the texts that earlier versions left readable, and answers how many there were. */
export function protectLegacyPlaintextRows(): Promise<number> {
  return sealAllLegacyRows(legacyRows);
}
