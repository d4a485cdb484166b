import { utf8DecodeStrict, utf8Encode, wipe } from '@/lib/bytes';
import { isPositiveId, isRecord } from '@/lib/ids';
import { deleteAccountRows } from '@/storage/deleteAccountRows';
import {
  isSealedRecord,
  openLocal,
  requireVaultKey,
  sealLocal,
  type VaultSealedRecord,
  vaultRequest,
  vaultStores,
  vaultTransaction,
} from '@/storage/localVault';
import { isOperationId } from './outboxItem';

interface OutboxRecord extends VaultSealedRecord {
  id: string;
  userId: number;
  tempId: string;
  storedAt: number;
}

const STORE = vaultStores.messageOutbox;
const PURPOSE = 'message-outbox';
const MAX_BYTES = 1_000_000;
const MAX_RECORDS = 1000;

const recordId = (userId: number, tempId: string) => `${userId}:${tempId}`;
const sealContext = (tempId: string) => `operation:${tempId}`;

function requireAccount(userId: number): void {
  if (!isPositiveId(userId)) throw new Error('Invalid outbox account');
}

function requireOperation(userId: number, tempId: string): void {
  requireAccount(userId);
  if (!isOperationId(tempId)) throw new Error('Invalid outbox operation ID');
}

function isValidOutboxRecord(record: unknown, userId: number): record is OutboxRecord {
  return (
    isSealedRecord(record) &&
    isRecord(record) &&
    record.userId === userId &&
    isOperationId(record.tempId) &&
    record.id === recordId(userId, record.tempId) &&
    Number.isSafeInteger(record.storedAt)
  );
}

export async function writeOutboxRecord(
  userId: number,
  tempId: string,
  json: string,
): Promise<void> {
  requireOperation(userId, tempId);
  const bytes = utf8Encode(json);
  try {
    if (bytes.length > MAX_BYTES) throw new Error('Outbox operation is too large');
    const sealed = await sealLocal(userId, PURPOSE, sealContext(tempId), bytes);
    const record: OutboxRecord = {
      id: recordId(userId, tempId),
      userId,
      tempId,
      storedAt: Date.now(),
      ...sealed,
    };
    await vaultRequest(STORE, 'readwrite', (store) => store.put(record));
  } finally {
    wipe(bytes);
  }
}

export async function hasOutboxRecord(userId: number, tempId: string): Promise<boolean> {
  const count = await vaultRequest(STORE, 'readonly', (store) =>
    store.count(recordId(userId, tempId)),
  );
  return count > 0;
}

export async function deleteOutboxRecord(userId: number, tempId: string): Promise<void> {
  requireOperation(userId, tempId);
  await vaultRequest(STORE, 'readwrite', (store) => store.delete(recordId(userId, tempId)));
}

async function openRecord(record: OutboxRecord): Promise<string | null> {
  try {
    const { userId, tempId } = record;
    const bytes = await openLocal(userId, PURPOSE, sealContext(tempId), record);
    try {
      return bytes.length > MAX_BYTES ? null : utf8DecodeStrict(bytes);
    } finally {
      wipe(bytes);
    }
  } catch {
    // One damaged record must not hold up the others.
    return null;
  }
}

/** The JSON texts by operation id, of the newest records when there are too many. */
export async function readOutboxRecords(userId: number): Promise<Map<string, string>> {
  requireAccount(userId);
  const rows = await vaultTransaction(
    [STORE],
    'readonly',
    (transaction) => {
      const request: IDBRequest<unknown[]> = transaction
        .objectStore(STORE)
        .index('userId')
        .getAll(userId);
      return () => request.result;
    },
    'Outbox read',
  );
  // Without it every record would pass for a damaged one, and nothing that waits would ever leave.
  await requireVaultKey(userId);
  const records = rows
    .filter((row) => isValidOutboxRecord(row, userId))
    .sort((a, b) => a.storedAt - b.storedAt)
    .slice(-MAX_RECORDS);
  const texts = await Promise.all(records.map(openRecord));
  const opened = new Map<string, string>();
  for (const [i, { tempId }] of records.entries()) {
    const text = texts[i];
    if (typeof text === 'string') opened.set(tempId, text);
  }
  return opened;
}

export async function clearOutboxStore(userId: number): Promise<void> {
  requireAccount(userId);
  await deleteAccountRows(STORE, userId);
}
