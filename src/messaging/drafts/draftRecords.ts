import { utf8Encode } from '@/lib/bytes';
import { isPositiveId } from '@/lib/ids';
import { vaultStores } from '@/storage/localVault';
import { sealedStore } from '@/storage/sealedStore';

const MAX_DRAFT_BYTES = 32_000;
const MAX_LOADED = 500;

interface DraftRow {
  userId: number;
  dialogId: number;
  updatedAt: number;
}

const isDraft = (text: unknown): text is string =>
  typeof text === 'string' && utf8Encode(text).length <= MAX_DRAFT_BYTES;

const drafts = sealedStore<DraftRow, string, 'dialogId'>({
  store: vaultStores.composerDrafts,
  purpose: 'composer-draft',
  id: ({ userId, dialogId }) => `${userId}:${dialogId}`,
  context: ({ dialogId }) => `dialog:${dialogId}`,
  isText: true,
  isValid: isDraft,
});

function requireId(id: number, name: 'account' | 'dialog'): void {
  if (!isPositiveId(id)) throw new Error(`Invalid draft ${name}`);
}

export async function persistComposerDraft(
  userId: number,
  dialogId: number,
  text: string,
): Promise<void> {
  requireId(userId, 'account');
  requireId(dialogId, 'dialog');
  if (text === '') return drafts.delete({ userId, dialogId });
  if (!isDraft(text)) throw new Error('Draft is too large to persist');
  await drafts.write({ userId, dialogId, updatedAt: Date.now() }, text);
}

/** Leaves a draft that somebody has written since `at`. */
export async function updateComposerDraft(
  userId: number,
  dialogId: number,
  text: string,
  at: number,
): Promise<void> {
  const row = await drafts.readRow({ userId, dialogId });
  if (row === undefined || row.updatedAt <= at) await persistComposerDraft(userId, dialogId, text);
}

export async function deleteComposerDraft(userId: number, dialogId: number): Promise<void> {
  requireId(userId, 'account');
  requireId(dialogId, 'dialog');
  await drafts.delete({ userId, dialogId });
}

export async function loadComposerDrafts(userId: number): Promise<Map<number, string>> {
  requireId(userId, 'account');
  const newest = await drafts.readAll(userId, {
    choose: (rows) => rows.sort((a, b) => b.updatedAt - a.updatedAt).slice(0, MAX_LOADED),
  });
  return new Map(newest.map(({ row, value }) => [row.dialogId, value]));
}

export async function clearComposerDrafts(userId: number): Promise<void> {
  requireId(userId, 'account');
  await drafts.deleteAll(userId);
}
