import type { DialogType } from '@/contract/dialogs';
import { utf8Encode } from '@/lib/bytes';
import { isPositiveId } from '@/lib/ids';
import { vaultRequest, vaultStores, vaultTransaction } from '@/storage/localVault';
import { sealedStore } from '@/storage/sealedStore';

/** What is typed: each pause seals the whole text. */
const MAX_DRAFT_BYTES = 32_000;
/** What is stored: articles, messages that have come back to the field together, and drafts of earlier versions. */
const MAX_STORED_BYTES = 1_000_000;
const MAX_LOADED = 500;

interface DraftRow {
  userId: number;
  dialogId: number;
  updatedAt: number;
}

const isStorable = (text: unknown): text is string =>
  typeof text === 'string' && utf8Encode(text).length <= MAX_STORED_BYTES;

const drafts = sealedStore<DraftRow, string, 'dialogId'>({
  store: vaultStores.composerDrafts,
  purpose: 'composer-draft',
  id: ({ userId, dialogId }) => `${userId}:${dialogId}`,
  context: ({ dialogId }) => `dialog:${dialogId}`,
  isText: true,
  isValid: isStorable,
});

/** For whom a text was written that somebody has sent, and what it answers. */
export interface SentTo {
  dialogType: DialogType;
  peerUserId?: number | null;
  replyToMessageId?: number;
}

/** A text that has left its field, and is not in the outbox yet. */
export interface LeavingText {
  dialogId: number;
  /** Of the message that it becomes. */
  operationId: string;
  /** Null when it is back in the field. */
  text: string | null;
  leftAt: number;
  /** Whoever finds it sends it; without this, it comes back to the field. */
  sentTo?: SentTo;
}

type LeavingRow = Omit<LeavingText, 'text'> & { userId: number };

const leavingTexts = sealedStore<LeavingRow, string, 'operationId'>({
  store: vaultStores.composerDrafts,
  purpose: 'leaving-text',
  id: ({ userId, operationId }) => `${userId}:leaving:${operationId}`,
  // Nobody can make one for a channel, which travels in the clear, of a text for somebody else.
  context: ({ dialogId, operationId, sentTo }) =>
    `dialog:${dialogId}:${operationId}${sentTo ? `:${JSON.stringify(sentTo)}` : ''}`,
  isText: true,
  isValid: isStorable,
});

export class DraftTooLargeError extends Error {}

function requireId(id: number, name: 'account' | 'dialog'): void {
  if (!isPositiveId(id)) throw new Error(`Invalid draft ${name}`);
}

/** Null leaves the draft as it is. */
export async function persistComposerDraft(
  userId: number,
  dialogId: number,
  text: string | null,
  { leaving = [], at = Date.now() }: { leaving?: readonly LeavingText[]; at?: number } = {},
): Promise<void> {
  requireId(userId, 'account');
  requireId(dialogId, 'dialog');
  if (text === null) return writeLeavingTexts(userId, leaving);
  // A text that comes back leaves its place beside the draft with this write, and would be nowhere.
  const hasReturned = leaving.some((each) => each.text === null);
  const limit = hasReturned ? MAX_STORED_BYTES : MAX_DRAFT_BYTES;
  if (utf8Encode(text).length > limit) throw new DraftTooLargeError('Draft is too large');
  const place = { userId, dialogId };
  const draft = text === '' ? null : await drafts.seal({ ...place, updatedAt: at }, text);
  await writeLeavingTexts(userId, leaving, (transaction) => {
    if (draft === null) drafts.remove(transaction, place);
    else drafts.put(transaction, draft);
  });
}

async function writeLeavingTexts(
  userId: number,
  leaving: readonly LeavingText[],
  writeDraft: (transaction: IDBTransaction) => void = () => undefined,
): Promise<void> {
  const left: LeavingRow[] = [];
  for (const { text, ...place } of leaving) {
    if (text !== null) left.push(await leavingTexts.seal({ userId, ...place }, text));
  }
  await vaultTransaction([vaultStores.composerDrafts], 'readwrite', (transaction) => {
    writeDraft(transaction);
    for (const row of left) leavingTexts.put(transaction, row);
    for (const { operationId, text } of leaving) {
      if (text === null) removeLeavingText(transaction, userId, operationId);
    }
    transaction.commit();
    return () => undefined;
  });
}

/** For whoever stores the message in the same transaction: from then on it is sent. */
export function removeLeavingText(
  transaction: IDBTransaction,
  userId: number,
  operationId: string,
): void {
  leavingTexts.remove(transaction, { userId, operationId });
}

/** In the order in which they were written. */
export async function loadLeavingTexts(
  userId: number,
): Promise<(LeavingText & { text: string })[]> {
  const texts = await leavingTexts.readAll(userId, {
    choose: (rows) => rows.sort((a, b) => a.leftAt - b.leftAt),
  });
  return texts.map(({ row, value }) => ({ ...row, text: value }));
}

/** Leaves a draft that somebody has written since `at`. Answers what it has written; null for nothing. */
export async function updateComposerDraft(
  userId: number,
  dialogId: number,
  text: string | null,
  at: number,
  leaving: readonly LeavingText[] = [],
): Promise<string | null> {
  const row = text === null ? undefined : await drafts.readRow({ userId, dialogId });
  const draft = row === undefined || row.updatedAt <= at ? text : null;
  // What would be back in the field keeps its own place otherwise.
  const left = draft === text ? leaving : leaving.filter((each) => each.text !== null);
  await persistComposerDraft(userId, dialogId, draft, { leaving: left, at });
  return draft;
}

export async function loadComposerDrafts(userId: number): Promise<Map<number, string>> {
  requireId(userId, 'account');
  const newest = await drafts.readAll(userId, {
    choose: (rows) => rows.sort((a, b) => b.updatedAt - a.updatedAt).slice(0, MAX_LOADED),
  });
  return new Map(newest.map(({ row, value }) => [row.dialogId, value]));
}

async function clearRows(userId: number, from: string, to: string): Promise<void> {
  requireId(userId, 'account');
  const rows = IDBKeyRange.bound(`${userId}:${from}`, `${userId}:${to}`);
  await vaultRequest(vaultStores.composerDrafts, 'readwrite', (store) => store.delete(rows));
}

/** All but what is on its way. */
export const clearComposerDrafts = (userId: number) => clearRows(userId, '0', ':');
export const clearLeavingTexts = (userId: number) => clearRows(userId, 'leaving:', 'leaving;');
