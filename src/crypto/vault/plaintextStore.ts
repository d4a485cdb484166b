import { askWorker } from '@/lib/askWorker';
import { isPositiveId } from '@/lib/ids';
import { onPageEvent } from '@/lib/pageEvents';
import { isSealedRecord, vaultRequest, vaultTransaction } from '@/storage/localVault';
import { SharedWrites } from '@/storage/sharedWrites';
import {
  type DecryptedText,
  isLegacyRow,
  PLAINTEXT_STORE,
  rowId,
  type StoredPlaintextRow,
  storedTexts,
  storePlaintexts,
  wireOf,
} from './plaintextRows';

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

const BATCH_WORKERS = 4;
const DIALOG_BATCH = 400;
const CACHED_TEXTS = 1024;
const CACHED_CHARACTERS = 4_194_304;
/** As after a night away: so many take longer than the start of a worker. */
const MANY = 64;
/** A worker that the browser has ended never answers. */
const PATIENCE = 30_000;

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

onPageEvent('osmire:e2ee-epoch-changed', resetCache);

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
  const row = await storedTexts.readRow({ userId, messageId });
  if (row === undefined || !belongsTo(row, wire, revision)) return undefined;
  if (!isLegacyRow(row) && !isSealedRecord(row)) {
    throw new Error('Local message history is corrupt');
  }
  const text = await storedTexts.open(row);
  await storedTexts.protect(row);
  const { dialogId, senderId } = row;
  return { wire, text, dialogId, senderId };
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

/** Whether it was read after all edits that this device has heard of. */
const isLatest = ({ revision = 1, editedTo = 1 }: StoredPlaintextRow) => revision >= editedTo;

/**
 * Notes of which revision these messages are by now, and gives those that were last read in an earlier one. Whoever shows
 * a text without its message gets no outdated one from here on; for the message as it was, it stays.
 */
export function noteRevisions<Message extends MessageWire>(
  userId: number,
  messages: readonly Message[],
): Promise<Message[]> {
  return vaultTransaction([PLAINTEXT_STORE], 'readwrite', (transaction) => {
    const store = transaction.objectStore(PLAINTEXT_STORE);
    const outdated: Message[] = [];
    for (const message of messages) {
      const { id, revision = 1 } = message;
      const reading: IDBRequest<StoredPlaintextRow | undefined> = store.get(rowId(userId, id));
      reading.onsuccess = () => {
        const row = reading.result;
        if (!row || !isFrom(row, message) || (row.revision ?? 1) >= revision) return;
        outdated.push(message);
        store.put({ ...row, editedTo: revision });
      };
    }
    return () => outdated;
  });
}

/** The latest text of a message of which only the id is known, if it was read in this conversation. */
export async function readStoredText(
  userId: number,
  dialogId: number,
  messageId: number,
): Promise<string | undefined> {
  const row = await storedTexts.readRow({ userId, messageId });
  return row?.dialogId === dialogId && isLatest(row) ? storedTexts.open(row) : undefined;
}

/** The texts of all messages that have one here. A row that cannot be read is left out. */
export async function readPlaintextBatch(
  userId: number,
  messages: readonly MessageWire[],
): Promise<Map<number, string>> {
  const startedIn = generation;
  const found = new Map<number, string>();
  const wanted = new Map<number, MessageWire>();
  await Promise.all(
    messages.map(async (message) => {
      const { id, content } = message;
      if (!isPositiveId(id)) return;
      const key = rowId(userId, id);
      const cached = cachedTexts.has(key)
        ? readCached(key, await wireOf(content), message)
        : undefined;
      if (cached === undefined) wanted.set(id, message);
      else found.set(id, cached);
    }),
  );
  if (wanted.size === 0) return found;

  const rows = await storedTexts.readRows(
    [...wanted.keys()].map((messageId) => ({ userId, messageId })),
    {
      subject: 'Plaintext batch read',
    },
  );

  const open = async (row: StoredPlaintextRow) => {
    const { messageId, dialogId, senderId } = row;
    const message = wanted.get(messageId);
    if (message === undefined || !isFrom(row, message)) return;
    const wire = await wireOf(message.content);
    if (!belongsTo(row, wire, message.revision ?? 1)) return;
    try {
      const text = await storedTexts.open(row);
      found.set(messageId, text);
      cacheText(rowId(userId, messageId), { wire, text, dialogId, senderId }, startedIn);
    } catch {
      // One damaged row hides one message, not the whole page.
    }
  };
  const worker = async () => {
    for (let row = rows.pop(); row !== undefined; row = rows.pop()) await open(row);
  };
  await Promise.all(Array.from({ length: BATCH_WORKERS }, worker));
  return found;
}

interface TextToStore extends DecryptedText {
  startedIn: number;
}

async function storeBesideThePage(texts: readonly DecryptedText[]) {
  const worker = new Worker(new URL('./storePlaintexts.worker.ts', import.meta.url), {
    type: 'module',
  });
  return askWorker<(string | undefined)[] | null>(worker, texts, AbortSignal.timeout(PATIENCE));
}

/** What is still being sealed counts as on its way: whoever deletes it waits. */
const writes = new SharedWrites<TextToStore>(async (texts) => {
  const aside = texts.length >= MANY ? await storeBesideThePage(texts).catch(() => null) : null;
  // To store a text twice does no harm.
  const wires = aside ?? (await storePlaintexts(texts));
  for (const [i, { userId, messageId, dialogId, senderId, text, startedIn }] of texts.entries()) {
    const wire = wires[i];
    if (wire === undefined) continue;
    cacheText(rowId(userId, messageId), { wire, text, dialogId, senderId }, startedIn);
  }
});

export function writePlaintext(
  userId: number,
  dialogId: number,
  messageId: number,
  text: string,
  content: string,
  revision = 1,
  senderId?: number,
): Promise<void> {
  const place = { userId, dialogId, messageId, senderId };
  return writes.add({ ...place, text, content, revision, startedIn: generation });
}

/** Resolves when all texts that have been read until now are stored, or cannot be. */
export const whenTextsAreStored = () => writes.settled();

/** The messages of a conversation that have a text here, the newest first. */
async function storedMessageIds(userId: number, dialogId: number): Promise<number[]> {
  const keys = await vaultRequest(PLAINTEXT_STORE, 'readonly', (store) =>
    store.index('dialogId').getAllKeys(dialogId),
  );
  const start = rowId(userId, 0).slice(0, -1);
  const own = keys.map(String).filter((key) => key.startsWith(start));
  // Beside the texts stand notes of what was opened.
  const ids = own.map((key) => Number(key.slice(start.length))).filter(isPositiveId);
  return ids.sort((a, b) => b - a);
}

export interface StoredText {
  messageId: number;
  revision: number;
  text: string;
}

/** Every text of a conversation, the newest first, some hundred at a time. */
export async function* readDialogPlaintexts(
  userId: number,
  dialogId: number,
): AsyncGenerator<StoredText[]> {
  const messageIds = await storedMessageIds(userId, dialogId);
  for (let start = 0; start < messageIds.length; start += DIALOG_BATCH) {
    const batch = messageIds.slice(start, start + DIALOG_BATCH);
    const rows = await storedTexts.readRows(batch.map((messageId) => ({ userId, messageId })));
    const opened = await Promise.allSettled(
      rows.map(async (row) => {
        const { messageId, revision = 1 } = row;
        return { messageId, revision, text: await storedTexts.open(row) };
      }),
    );
    yield opened.flatMap((each) => (each.status === 'fulfilled' ? [each.value] : []));
  }
}

export async function deletePlaintexts(
  userId: number,
  messageIds: readonly number[],
): Promise<void> {
  await writes.settled();
  await vaultTransaction([PLAINTEXT_STORE], 'readwrite', (transaction) => {
    const store = transaction.objectStore(PLAINTEXT_STORE);
    for (const messageId of messageIds) store.delete(rowId(userId, messageId));
    return () => {
      // What is being read at this moment must not be kept.
      generation += 1;
      readsInFlight.clear();
      for (const messageId of messageIds) dropCached(rowId(userId, messageId));
    };
  });
}

/** Up to this message, or all. */
export async function clearDialogPlaintext(
  userId: number,
  dialogId: number,
  until = Number.POSITIVE_INFINITY,
): Promise<void> {
  await writes.settled();
  const messageIds = (await storedMessageIds(userId, dialogId)).filter((id) => id <= until);
  if (messageIds.length > 0) await deletePlaintexts(userId, messageIds);
}

/** Seals the texts that earlier versions left readable, and answers how many there were. */
export function protectLegacyPlaintextRows(): Promise<number> {
  return storedTexts.protectAll();
}
