import { base64Decode, base64Encode } from '@/lib/bytes';
import { isRecord } from '@/lib/ids';
import { addRows } from '@/storage/addRows';
import { vaultStores, vaultTransaction } from '@/storage/localVault';
import { SharedWrites } from '@/storage/sharedWrites';

/*
 * The server keeps what people have sealed, and could send it once more as something that they say today. So this
 * device notes, beside the texts, for which message it has opened what.
 */

const STORE = vaultStores.messagePlaintext;
const TAG_BYTES = 16;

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

/** Whether the copy of a direct message, and the operation that it is bound to, may be shown as this message. */
export function noteOpenedCopy(
  { revision = 1, ...message }: OpenedFor,
  copy: string | null | undefined,
  operationId: string | null | undefined,
): Promise<boolean> {
  const { userId, senderId } = message;
  const tag = copy ? tagOfCopy(copy) : undefined;
  const operation = operationId && `${userId}:operation:${senderId}:${operationId}`;
  // What others send opens with its own operation alone, so that one row tells of both.
  if (operation && tag !== undefined && senderId !== userId) {
    return note([{ ...message, revision, id: operation, copy: tag }]);
  }
  const opened: Opened[] = [];
  // An edit keeps the operation.
  if (operation) opened.push({ ...message, revision: 0, id: operation });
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
