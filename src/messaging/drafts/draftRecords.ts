import { utf8DecodeStrict, utf8Encode } from '@/lib/bytes';
import { isPositiveId, isRecord } from '@/lib/ids';
import { deleteAccountRows } from '@/storage/deleteAccountRows';
import {
  isSealedRecord,
  openLocal,
  sealLocal,
  type VaultSealedRecord,
  vaultRequest,
  vaultStores,
} from '@/storage/localVault';

const STORE = vaultStores.composerDrafts;
const PURPOSE = 'composer-draft';
const MAX_DRAFT_BYTES = 32_000;
const MAX_LOADED = 500;

interface DraftRecord extends VaultSealedRecord {
  id: string;
  userId: number;
  dialogId: number;
  updatedAt: number;
}

const recordId = (userId: number, dialogId: number) => `${userId}:${dialogId}`;
const sealContext = (dialogId: number) => `dialog:${dialogId}`;

function requireId(id: number, name: 'account' | 'dialog'): void {
  if (!isPositiveId(id)) throw new Error(`Invalid draft ${name}`);
}

function isDraftRecord(value: unknown, userId: number): value is DraftRecord {
  return (
    isSealedRecord(value) &&
    isRecord(value) &&
    value.userId === userId &&
    isPositiveId(value.dialogId) &&
    value.id === recordId(userId, value.dialogId) &&
    Number.isSafeInteger(value.updatedAt)
  );
}

export async function persistComposerDraft(
  userId: number,
  dialogId: number,
  text: string,
): Promise<void> {
  requireId(userId, 'account');
  requireId(dialogId, 'dialog');
  if (text === '') return deleteComposerDraft(userId, dialogId);
  const bytes = utf8Encode(text);
  if (bytes.length > MAX_DRAFT_BYTES) throw new Error('Draft is too large to persist');
  const sealed = await sealLocal(userId, PURPOSE, sealContext(dialogId), bytes);
  const record: DraftRecord = {
    id: recordId(userId, dialogId),
    userId,
    dialogId,
    updatedAt: Date.now(),
    ...sealed,
  };
  await vaultRequest(STORE, 'readwrite', (store) => store.put(record));
}

export async function deleteComposerDraft(userId: number, dialogId: number): Promise<void> {
  requireId(userId, 'account');
  requireId(dialogId, 'dialog');
  await vaultRequest(STORE, 'readwrite', (store) => store.delete(recordId(userId, dialogId)));
}

async function openDraft(record: DraftRecord): Promise<string | null> {
  try {
    const context = sealContext(record.dialogId);
    const bytes = await openLocal(record.userId, PURPOSE, context, record);
    return bytes.length > MAX_DRAFT_BYTES ? null : utf8DecodeStrict(bytes);
  } catch {
    return null;
  }
}

export async function loadComposerDrafts(userId: number): Promise<Map<number, string>> {
  requireId(userId, 'account');
  const rows: unknown[] = await vaultRequest(STORE, 'readonly', (store) =>
    store.index('userId').getAll(userId),
  );
  const records = rows
    .filter((row) => isDraftRecord(row, userId))
    .sort((a, b) => b.updatedAt - a.updatedAt)
    .slice(0, MAX_LOADED);
  const texts = await Promise.all(records.map(openDraft));
  const drafts = new Map<number, string>();
  records.forEach(({ dialogId }, i) => {
    const text = texts[i];
    if (typeof text === 'string') drafts.set(dialogId, text);
  });
  return drafts;
}

export async function clearComposerDrafts(userId: number): Promise<void> {
  requireId(userId, 'account');
  await deleteAccountRows(STORE, userId);
}
