import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSummary } from '@/contract/dialogs';
import { deleteCacheEntry, readOwnCaches, saveCacheEntry } from '@/storage/cacheEntries';
import { sortDialogs } from './sortDialogs';

const DIALOG_CACHE = 'dialogs';
/**
 * Each part has an entry of its own. The whole list weighs megabytes: to write that with every new message would stop
 * the page for a moment each time.
 */
const PARTS = 250;
const partKey = (part: number) => `${DIALOG_CACHE}:${part}`;
const allParts = () => IDBKeyRange.bound(`${DIALOG_CACHE}:`, `${DIALOG_CACHE}:\uffff`);

/** As last saved; what has not changed since is not written again. */
const savedParts = new Map<number, readonly DialogSummary[]>();

function partsOf(dialogs: readonly DialogSummary[]): Map<number, DialogSummary[]> {
  const parts = new Map<number, DialogSummary[]>();
  // In the order of their ids: a new message changes places in the list, and no part but its own.
  for (const dialog of dialogs.toSorted((a, b) => a.dialogId - b.dialogId)) {
    const part = dialog.dialogId % PARTS;
    const rows = parts.get(part);
    if (rows === undefined) parts.set(part, [dialog]);
    else rows.push(dialog);
  }
  return parts;
}

const isSame = (a: readonly DialogSummary[], b: readonly DialogSummary[] | undefined) =>
  a.length === b?.length && a.every((dialog, place) => dialog === b[place]);

export async function restoreDialogs(userId: number): Promise<void> {
  const saved = await readOwnCaches(allParts(), userId);
  const dialogs = saved.flatMap((part) => part.dialogs as DialogSummary[]);
  for (const [part, rows] of partsOf(dialogs)) savedParts.set(part, rows);
  // A slow device may have the server's list by now.
  if (dialogs.length === 0 || queryClient.getQueryData(queryKeys.dialogs)) return;
  // As old as they are, the server is asked as soon as they are shown.
  queryClient.setQueryData(queryKeys.dialogs, sortDialogs(dialogs), { updatedAt: 0 });
}

export async function saveDialogs(): Promise<void> {
  const dialogs = queryClient.getQueryData(queryKeys.dialogs);
  if (dialogs === undefined) return;
  const parts = partsOf(dialogs);
  const writes: Promise<void>[] = [];
  for (const part of savedParts.keys()) {
    if (parts.has(part)) continue;
    savedParts.delete(part);
    writes.push(deleteCacheEntry(partKey(part)));
  }
  for (const [part, rows] of parts) {
    if (isSame(rows, savedParts.get(part))) continue;
    savedParts.set(part, rows);
    writes.push(saveCacheEntry(partKey(part), () => ({ dialogs: rows })));
  }
  await Promise.all(writes);
}

export function clearSavedDialogs(): Promise<void> {
  savedParts.clear();
  return deleteCacheEntry(allParts());
}
