import { base64Encode, sha256, utf8Encode } from '@/lib/bytes';
import { isRecord } from '@/lib/isRecord';
import { addRows, addRowsIn } from '@/storage/addRows';
import { vaultStores } from '@/storage/localVault';
import { sealedStore } from '@/storage/sealedStore';

export const PLAINTEXT_STORE = vaultStores.messagePlaintext;

export interface StoredPlaintextRow {
  id?: string;
  userId: number;
  dialogId: number;
  messageId: number;
  storedAt: number;
  /** Names the `content` that the text came in. Rows of earlier versions hold neither this nor what follows. */
  wire?: string;
  revision?: number;
  senderId?: number;
  /** Where the message has been edited since: the revision that this device has heard of. */
  editedTo?: number;
}

/** What is stored of a message that has been decrypted. */
export interface DecryptedText {
  userId: number;
  dialogId: number;
  messageId: number;
  text: string;
  /** As it came, encrypted. */
  content: string;
  revision?: number;
  senderId?: number;
}

type LegacyRow = StoredPlaintextRow & { text: string };

export function isLegacyRow(row: unknown): row is LegacyRow {
  return isRecord(row) && typeof row.text === 'string' && row.ciphertext === undefined;
}

export const rowId = (userId: number, messageId: number) => `${userId}:${messageId}`;

export const storedTexts = sealedStore<StoredPlaintextRow, string, 'messageId', LegacyRow>({
  store: PLAINTEXT_STORE,
  purpose: 'message-plaintext',
  id: ({ userId, messageId }) => rowId(userId, messageId),
  context: ({ dialogId, messageId }) => `dialog:${dialogId}\0message:${messageId}`,
  isText: true,
  isValid: (text) => typeof text === 'string',
  legacy: {
    subject: 'Legacy history',
    isLegacy: isLegacyRow,
    read: ({ userId, dialogId, messageId, storedAt, text }) => ({
      row: { userId, dialogId, messageId, storedAt },
      value: text,
    }),
  },
  errors: { misplaced: 'Local message-history binding is invalid' },
});

export async function wireOf(content: string): Promise<string> {
  return base64Encode((await sha256(utf8Encode(content))).subarray(0, 16));
}

/** Seals a text without storing it, for a transaction that writes more than the text. */
export async function prepareStoredPlaintext({
  userId,
  dialogId,
  messageId,
  text,
  content,
  revision = 1,
  senderId,
}: DecryptedText): Promise<StoredPlaintextRow> {
  const place = { userId, dialogId, messageId, storedAt: Date.now() };
  return storedTexts.seal({ ...place, wire: await wireOf(content), revision, senderId }, text);
}

/**
 * Puts prepared rows, except where the store holds a later revision: a tab that has not heard of an edit yet must
 * not take its text away, since the edit cannot be decrypted a second time. Nothing may follow in the transaction.
 */
export function putPlaintextRows(
  transaction: IDBTransaction,
  rows: readonly StoredPlaintextRow[],
): void {
  addRowsIn(transaction, { store: PLAINTEXT_STORE, rows, replacesOlder: true });
}

/** Seals and stores, and answers the name of what each came in. */
export async function storePlaintexts(
  texts: readonly DecryptedText[],
): Promise<(string | undefined)[]> {
  const rows = await Promise.all(texts.map(prepareStoredPlaintext));
  await addRows({ store: PLAINTEXT_STORE, rows, replacesOlder: true });
  return rows.map(({ wire }) => wire);
}
