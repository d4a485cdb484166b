import { base64Decode, base64Encode } from '@/lib/bytes';
import { isRecord } from '@/lib/ids';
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
/** So many notes at once share a row: one each takes as long to write as their text. */
const MANY = 16;

interface Opened {
  id: string;
  userId: number;
  /** Goes with the texts of the conversation. Earlier versions left it out. */
  dialogId?: number;
  messageId: number;
  senderId: number;
  revision: number;
  /** The copy that an operation first came with, in this revision. Earlier versions gave it a row of its own. */
  copy?: string;
}

/** The message, in one of its revisions, that something was opened for. */
export interface OpenedFor extends Omit<Opened, 'id' | 'revision' | 'copy'> {
  dialogId: number;
  revision?: number;
}

/** What sessions have opened of one sender in one conversation, where many messages had waited. */
interface OpenedTogether {
  id: string;
  userId: number;
  dialogId: number | undefined;
  opened: Opened[];
}

/** Nobody can write the authentication tag of a ciphertext differently. */
const tagOf = (ciphertextB64: string) =>
  base64Encode(base64Decode(ciphertextB64).slice(-TAG_BYTES));

const sealedId = (userId: number, tag: string) => `${userId}:sealed:${tag}`;

interface Note {
  opened: Opened;
  isFirst: boolean;
}

function belongsTogether(before: Opened, opened: Opened): boolean {
  const { dialogId, messageId, senderId, revision, copy } = opened;
  // What an edit has replaced must not come back as a later one.
  const isReplaced = before.copy === copy && before.revision < revision;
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
  const withOtherCopy: Note[] = [];
  for (const [i, note] of added.entries()) {
    const before = taken.get(i);
    if (before === undefined) continue;
    const { copy, ...opened } = note.opened;
    note.isFirst &&= belongsTogether(before, note.opened);
    if (copy === undefined || copy === before.copy) continue;
    note.opened = { ...opened, id: sealedId(opened.userId, copy) };
    withOtherCopy.push(note);
  }
  if (withOtherCopy.length > 0) await addNotes(withOtherCopy);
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

/**
 * The operations in each row of many, which never changes. Whoever reads old history asks with each message, and a year
 * of nights holds thousands of notes.
 */
const operationsIn = new Map<string, ReadonlySet<string>>();
whenAccountLeaves(() => operationsIn.clear());

async function findInRow(key: string, operation: string): Promise<Opened[]> {
  if (operationsIn.get(key)?.has(operation) === false) return [];
  const row: OpenedTogether | undefined = await vaultRequest(STORE, 'readonly', (store) =>
    store.get(key),
  );
  const opened = row?.opened ?? [];
  operationsIn.set(key, new Set(opened.map(({ id }) => id)));
  return opened.filter(({ id }) => id === operation);
}

/** What sessions have opened of an operation, as far as many messages were opened then. */
async function findTogether({ userId, senderId, id }: Opened): Promise<Opened[]> {
  await openedBySessions.settled();
  const start = togetherId(userId, senderId);
  const keys = await vaultRequest(STORE, 'readonly', (store) =>
    store.getAllKeys(IDBKeyRange.bound(start, `${start}\uffff`)),
  );
  return (await Promise.all(keys.map((key) => findInRow(String(key), id)))).flat();
}

/** Whether a ciphertext may be shown as this message. */
export function noteOpenedText(
  { revision = 1, ...message }: OpenedFor,
  ciphertextB64: string,
): Promise<boolean> {
  return note([{ ...message, revision, id: sealedId(message.userId, tagOf(ciphertextB64)) }]);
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

function tagOfCopy(copy: string): string | undefined {
  try {
    const value: unknown = JSON.parse(copy);
    return isRecord(value) && typeof value.content === 'string' ? tagOf(value.content) : undefined;
  } catch {
    return undefined;
  }
}

type Optional = string | null | undefined;

/** Such a copy opens with its own operation alone, so that one note tells of both. */
function receivedCopy(
  { revision = 1, ...message }: OpenedFor,
  copy: Optional,
  operationId: Optional,
): Opened | null {
  const tag = copy ? tagOfCopy(copy) : undefined;
  if (!operationId || tag === undefined) return null;
  const id = `${message.userId}:operation:${message.senderId}:${operationId}`;
  return { ...message, revision, id, copy: tag };
}

/** For a message that a session has opened: the copy that it came with must open no other one. */
export function noteReceived(message: OpenedFor, copy: Optional, operationId: Optional): void {
  const opened = receivedCopy(message, copy, operationId);
  // A full disk must not hide what has been read.
  if (opened !== null) openedBySessions.add(opened).catch(() => undefined);
}

/** Whether the copy of a message that somebody else has sent may be shown as this one. */
export async function noteReceivedCopy(
  message: OpenedFor,
  copy: Optional,
  operationId: Optional,
): Promise<boolean> {
  const opened = receivedCopy(message, copy, operationId);
  if (opened === null) return false;
  const before = await findTogether(opened);
  if (!before.every((each) => belongsTogether(each, opened))) return false;
  return before.some((each) => each.copy === opened.copy) || note([opened]);
}

/** Whether the copy of an own message, and the operation that it was sent with, may be shown as this one. */
export function noteOwnCopy(
  { revision = 1, ...message }: OpenedFor,
  copy: Optional,
  operationId: Optional,
): Promise<boolean> {
  const { userId, senderId } = message;
  const opened: Opened[] = [];
  if (operationId) {
    // An edit keeps the operation.
    const id = `${userId}:operation:${senderId}:${operationId}`;
    opened.push({ ...message, revision: 0, id });
  }
  const tag = copy ? tagOfCopy(copy) : undefined;
  if (tag !== undefined) opened.push({ ...message, revision, id: sealedId(userId, tag) });
  return note(opened);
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
