import { safeStorage } from '@/lib/storage';

const storageKey = (userId: number) => `osmire.sync.cursor.v1.${userId}`;

/** How far this tab has come, by account. Another one may be ahead, but not with the messages of this one. */
const cursors = new Map<number, number>();

function storedCursor(userId: number): number | null {
  const stored = safeStorage.get(storageKey(userId)) ?? '';
  const cursor = Number(stored);
  return /^\d+$/.test(stored) && Number.isSafeInteger(cursor) ? cursor : null;
}

/** The number of the last journal event that was applied; null before the first synchronisation. */
export function readSyncCursor(userId: number): number | null {
  const cursor = cursors.get(userId) ?? storedCursor(userId);
  if (cursor !== null) cursors.set(userId, cursor);
  return cursor;
}

export function writeSyncCursor(userId: number, cursor: number): void {
  cursors.set(userId, cursor);
  if (cursor > (storedCursor(userId) ?? -1)) safeStorage.set(storageKey(userId), String(cursor));
}
