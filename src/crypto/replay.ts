import { base64Decode, base64Encode } from '@/lib/bytes';
import { isRecord } from '@/lib/isRecord';
import { whenAccountLeaves } from '@/session/accounts';
import { addRows } from '@/storage/addRows';
import { vaultRequest, vaultStores, vaultTransaction } from '@/storage/localVault';
import { SharedWrites } from '@/storage/sharedWrites';

/*
 * The server keeps what people have sealed, and could send it once more as something that they say today. So this
 * device notes, beside the texts, for which message it has opened what.
 */

const STORE = vaultStores.messagePlaintext;
const TAG_BYTES = 16;
/** So many notes at once share a row: one each takes as long to write as the text. */
const MANY = 16;

interface Opened {
  id: string;
  userId: number;
  /** Goes with the texts of the conversation. Earlier versions left it out. */
  dialogId?: number;
  messageId: number;
  senderId: number;
  revision: number;
}

/** The message, in one of its revisions, that something was opened for. */
export interface OpenedFor extends Omit<Opened, 'id' | 'revision'> {
  dialogId: number;
  revision?: number;
}

/** Of one sender in one conversation, where many messages had waited. Such a row never changes. */
interface OpenedTogether {
  id: string;
  userId: number;
  dialogId: number | undefined;
  opened: Opened[];
}

interface Note {
  opened: Opened;
  isFirst: boolean;
}

function belongsTogether(before: Opened, opened: Opened): boolean {
  const { dialogId, messageId, senderId, revision } = opened;
  // What an edit has replaced must not come back as a later one.
  const isReplaced = before.revision < revision;
  return (
    (before.dialogId ?? dialogId) === dialogId &&
    before.messageId === messageId &&
    before.senderId === senderId &&
    !isReplaced
  );
}

/** What was noted before in the places of these, by their index. */
function findNoted(rows: readonly Opened[]): Promise<Map<number, Opened>> {
  return vaultTransaction([STORE], 'readonly', (transaction) => {
    const store = transaction.objectStore(STORE);
    const requests = rows.map(({ id }): IDBRequest<Opened | undefined> => store.get(id));
    return () =>
      new Map(requests.flatMap(({ result }, i) => (result === undefined ? [] : [[i, result]])));
  });
}

async function addNotes(added: readonly Note[]): Promise<void> {
  const rows = added.map(({ opened }) => opened);
  // Where nothing more can be stored, what was noted before still counts.
  const taken = await addRows({ store: STORE, rows }).catch(() => findNoted(rows));
  for (const [i, note] of added.entries()) {
    const before = taken.get(i);
    note.isFirst = before === undefined || belongsTogether(before, note.opened);
  }
}

const notes = new SharedWrites<Note>(addNotes);

/** False when one of these was opened for another message, or for an earlier revision. */
async function note(opened: readonly Opened[]): Promise<boolean> {
  const added = opened.map((each): Note => ({ opened: each, isFirst: true }));
  // A full disk must not hide what has been read.
  await Promise.all(added.map((each) => notes.add(each))).catch(() => undefined);
  return added.every(({ isFirst }) => isFirst);
}

const togetherId = (userId: number, senderId: number) => `${userId}:together:${senderId}:`;

const openedBySessions = new SharedWrites<Opened>(async (opened) => {
  if (opened.length < MANY) {
    await addNotes(opened.map((each) => ({ opened: each, isFirst: true })));
    return;
  }
  const rows = new Map<string, OpenedTogether>();
  for (const each of opened) {
    const { userId, senderId, dialogId } = each;
    const place = `${togetherId(userId, senderId)}${dialogId}`;
    const row = rows.get(place);
    if (row) row.opened.push(each);
    else {
      rows.set(place, { id: `${place}:${crypto.randomUUID()}`, userId, dialogId, opened: [each] });
    }
  }
  await addRows({ store: STORE, rows: [...rows.values()] });
});

/** By row. Whoever reads old history asks with each message, and a year of nights holds thousands of notes. */
const idsTogether = new Map<string, ReadonlySet<string>>();
whenAccountLeaves(() => idsTogether.clear());

async function findInRow(key: string, ids: readonly string[]): Promise<Opened[]> {
  const known = idsTogether.get(key);
  if (known && !ids.some((id) => known.has(id))) return [];
  const row: OpenedTogether | undefined = await vaultRequest(STORE, 'readonly', (store) =>
    store.get(key),
  );
  const opened = row?.opened ?? [];
  idsTogether.set(key, new Set(opened.map(({ id }) => id)));
  return opened.filter(({ id }) => ids.includes(id));
}

/** What was noted before in the rows of many. */
async function findTogether(
  { userId, senderId }: OpenedFor,
  ids: readonly string[],
): Promise<Opened[]> {
  await openedBySessions.settled();
  const start = togetherId(userId, senderId);
  const keys = await vaultRequest(STORE, 'readonly', (store) =>
    store.getAllKeys(IDBKeyRange.bound(start, `${start}\uffff`)),
  );
  return (await Promise.all(keys.map((key) => findInRow(String(key), ids)))).flat();
}

/** Nobody can write the authentication tag of a ciphertext differently. */
function sealedId(userId: number, ciphertextB64: string): string {
  return `${userId}:sealed:${base64Encode(base64Decode(ciphertextB64).slice(-TAG_BYTES))}`;
}

/** Whether a ciphertext may be shown as this message. */
export function noteOpenedText(
  { revision = 1, ...message }: OpenedFor,
  ciphertextB64: string,
): Promise<boolean> {
  return note([{ ...message, revision, id: sealedId(message.userId, ciphertextB64) }]);
}

/** Who has written what this device has opened of a conversation; undefined where it has only kept the text. */
export async function findSenders(
  userId: number,
  dialogId: number,
): Promise<(number | undefined)[]> {
  const rows: Partial<Opened & OpenedTogether>[] = await vaultRequest(STORE, 'readonly', (store) =>
    store.index('dialogId').getAll(dialogId),
  );
  const own = rows.filter((row) => row.userId === userId);
  return [...new Set(own.map(({ senderId, opened }) => senderId ?? opened?.[0]?.senderId))];
}

/** With a conversation goes what is known of its messages. */
export async function forgetOpened(userId: number, dialogId: number): Promise<void> {
  await vaultTransaction([STORE], 'readwrite', (transaction) => {
    const store = transaction.objectStore(STORE);
    const request = store.index('dialogId').getAllKeys(dialogId);
    request.onsuccess = () => {
      for (const key of request.result) {
        if (String(key).startsWith(`${userId}:`)) store.delete(key);
      }
    };
    return () => undefined;
  });
}

function contentOfCopy(copy: string): string | null {
  try {
    const value: unknown = JSON.parse(copy);
    return isRecord(value) && typeof value.content === 'string' ? value.content : null;
  } catch {
    return null;
  }
}

/** What comes along with a direct message, as the server says. */
interface SentAlong {
  copy: string | null | undefined;
  operationId: string | null | undefined;
}

function notesOf(
  { revision = 1, ...message }: OpenedFor,
  { copy, operationId }: SentAlong,
): Opened[] {
  const { userId, senderId } = message;
  const opened: Opened[] = [];
  if (operationId) {
    // An edit keeps the operation.
    const id = `${userId}:operation:${senderId}:${operationId}`;
    opened.push({ ...message, revision: 0, id });
  }
  const content = copy ? contentOfCopy(copy) : null;
  if (content !== null) opened.push({ ...message, revision, id: sealedId(userId, content) });
  return opened;
}

/** For a message that a session has opened, which it does once: its copy must open no other one. */
export function noteOpenedMessage(message: OpenedFor, along: SentAlong): void {
  // A full disk must not hide what has been read.
  for (const each of notesOf(message, along)) openedBySessions.add(each).catch(() => undefined);
}

/** Whether the copy of a direct message, and the operation that it is bound to, may be shown as this message. */
export async function noteOpenedCopy(message: OpenedFor, along: SentAlong): Promise<boolean> {
  const opened = notesOf(message, along);
  const before = await findTogether(
    message,
    opened.map(({ id }) => id),
  );
  const isHere = (each: Opened) =>
    before.every((other) => other.id !== each.id || belongsTogether(other, each));
  return opened.every(isHere) && note(opened);
}

/**
 * Keys of groups and attachments and the signals of calls are encrypted like messages. Sent once more as a text, they
 * would be shown, and read to the assistant, from where the server has them.
 */
export function isProtocolData(text: string): boolean {
  if (!text.startsWith('{')) return false;
  try {
    const { v, version = v } = JSON.parse(text);
    return typeof version === 'number';
  } catch {
    return false;
  }
}
