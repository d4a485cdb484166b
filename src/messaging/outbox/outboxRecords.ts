/*
 * Keeps queued messages in the local vault as sealed rows, one for each account and operation id.
 * Writing and deleting check both ids, then go through one shared step that also removes the text
 * waiting beside the draft, first in the vault and then in memory. Reading hands back JSON texts
 * that are not parsed here, so the caller checks what they hold. Clearing an account takes its
 * leaving texts and sealed files along with its rows.
 */
import { utf8Encode } from '@/lib/bytes';
import { isPositiveId } from '@/lib/ids';
import {
  forgetLeavingText,
  forgetLeavingTexts,
  leavingTextIsStored,
} from '@/messaging/drafts/composerDrafts';
import { removeLeavingText } from '@/messaging/drafts/draftRecords';
import { takeOut } from '@/messaging/drafts/unsavedTexts';
import { vaultRequest, vaultStores, vaultTransaction } from '@/storage/localVault';
import { accountsWithSealedFiles, deleteSealedFiles } from '@/storage/sealedFiles';
import { sealedStore } from '@/storage/sealedStore';
import { isOperationId } from './outboxItem';

/**
 * `storedAt` is the time of the latest write, not of queueing, and decides which rows count as
 * newest.
 */
interface OutboxRow {
  userId: number;
  tempId: string;
  storedAt: number;
}

/**
 * Measured in UTF-8 bytes over the whole JSON: 400,000 characters of three bytes each make
 * 1,200,000 and are refused.
 */
const MAX_BYTES = 1_000_000;
const MAX_RECORDS = 1000;

/**
 * The account comes first, so the part before the first colon names the owner even though
 * operation ids may hold colons: `7:a:b` belongs to account 7.
 */
const recordId = ({ userId, tempId }: Pick<OutboxRow, 'userId' | 'tempId'>) =>
  `${userId}:${tempId}`;

const isOperation = (json: unknown): json is string =>
  typeof json === 'string' && utf8Encode(json).length <= MAX_BYTES;

const operations = sealedStore<OutboxRow, string, 'tempId'>({
  store: vaultStores.messageOutbox,
  purpose: 'message-outbox',
  id: recordId,
  context: ({ tempId }) => `operation:${tempId}`,
  isText: true,
  isValid: isOperation,
});

function requireAccount(userId: number): void {
  if (!isPositiveId(userId)) throw new Error('Invalid outbox account');
}

function requireOperation(userId: number, tempId: string): void {
  requireAccount(userId);
  if (!isOperationId(tempId)) throw new Error('Invalid outbox operation ID');
}

/**
 * In one transaction with the text that waited beside the draft for it: a page that closes now leaves it in one of both
 * places.
 */
async function change(
  userId: number,
  tempId: string,
  issue: (transaction: IDBTransaction) => void,
): Promise<void> {
  // Awaited before the transaction opens, since an IndexedDB transaction does not stay open while
  // other work is awaited.
  await leavingTextIsStored();
  const stores = [vaultStores.messageOutbox, vaultStores.composerDrafts];
  await vaultTransaction(stores, 'readwrite', (transaction) => {
    issue(transaction);
    removeLeavingText(transaction, userId, tempId);
    // No request can be placed after this, so it has to follow both changes.
    transaction.commit();
    return () => undefined;
  });
  // Reached only when the transaction went through; if it fails, the copies in memory stay.
  forgetLeavingText(tempId);
  takeOut(tempId)?.letGo();
}

export async function writeOutboxRecord(
  userId: number,
  tempId: string,
  json: string,
): Promise<void> {
  requireOperation(userId, tempId);
  if (!isOperation(json)) throw new Error('Outbox operation is too large');
  // Sealing is asynchronous and therefore done before the transaction.
  const row = await operations.seal({ userId, tempId, storedAt: Date.now() }, json);
  await change(userId, tempId, (transaction) => operations.put(transaction, row));
}

export async function hasOutboxRecord(userId: number, tempId: string): Promise<boolean> {
  // Counts by key, so nothing has to be unsealed.
  const count = await vaultRequest(vaultStores.messageOutbox, 'readonly', (store) =>
    store.count(recordId({ userId, tempId })),
  );
  return count > 0;
}

export async function deleteOutboxRecord(userId: number, tempId: string): Promise<void> {
  requireOperation(userId, tempId);
  await change(userId, tempId, (transaction) => operations.remove(transaction, { userId, tempId }));
}

/** The JSON texts by operation id, of the newest records when there are too many. */
export async function readOutboxRecords(userId: number): Promise<Map<string, string>> {
  requireAccount(userId);
  const newest = await operations.readAll(userId, {
    // Of 1,200 rows the 200 stored first are left out; the rest run from oldest to newest.
    choose: (rows) => rows.sort((a, b) => a.storedAt - b.storedAt).slice(-MAX_RECORDS),
    subject: 'Outbox read',
  });
  return new Map(newest.map(({ row, value }) => [row.tempId, value]));
}

/** Also those of whom only words or files are left that were not queued yet. */
export async function accountsWithRecords(): Promise<Set<number>> {
  const stores = [vaultStores.messageOutbox, vaultStores.composerDrafts];
  const ids = await Promise.all(
    stores.map((name) => vaultRequest(name, 'readonly', (store) => store.getAllKeys())),
  );
  const owners = ids.flat().map((id) => Number(String(id).split(':', 1)[0]));
  return new Set([...owners, ...(await accountsWithSealedFiles())]);
}

/** With all that was still to be queued. */
export async function clearOutboxStore(userId: number): Promise<void> {
  requireAccount(userId);
  // Rejects on the first failure while the other deletions go on, so an error does not mean that
  // everything is still there.
  await Promise.all([
    operations.deleteAll(userId),
    forgetLeavingTexts(userId),
    deleteSealedFiles(userId),
  ]);
}
