import { apiGet } from '@/api/client';
import { inTime } from '@/api/inTime';
import type { JournalEvent, JournalPage } from '@/contract/journal';
import { isPositiveId } from '@/lib/ids';
import { readSyncCursor, writeSyncCursor } from '@/messaging/store/syncCursor';
import { requireSession } from '@/session/session';

const PAGE_SIZE = 200;

/** Applies events in their order and reports each one that is done. */
export type ApplyEvents = (
  events: readonly JournalEvent[],
  onApplied: (event: JournalEvent) => void,
) => Promise<void>;

class SyncError extends Error {
  override readonly name = 'SyncError';
}

async function read<T>(userId: number, path: string): Promise<T> {
  const answer = await apiGet<T>(`/api/sync/${path}`, { signal: inTime() });
  // The server answers for whoever is signed in by then, also through another tab.
  requireSession(userId);
  return answer;
}

export async function ensureSyncCursor(userId: number): Promise<number> {
  const known = readSyncCursor(userId);
  if (known !== null) return known;
  const answer = await read<{ userId: number; cursor: number }>(userId, 'bootstrap');
  if (answer.userId !== userId) throw new SyncError('Synchronization identity mismatch');
  writeSyncCursor(userId, answer.cursor);
  return answer.cursor;
}

/** Applies everything that has happened since the cursor, and gives the cursor after it. */
export async function drainSyncJournal(userId: number, apply: ApplyEvents): Promise<number> {
  let cursor = await ensureSyncCursor(userId);
  for (;;) {
    const before = cursor;
    const { events, hasMore } = await read<JournalPage>(
      userId,
      `events?after=${cursor}&limit=${PAGE_SIZE}`,
    );
    const isNew = ({ sequence }: JournalEvent) =>
      Number.isSafeInteger(sequence) && sequence > before;
    await apply(events.filter(isNew), ({ sequence }) => {
      cursor = sequence;
      writeSyncCursor(userId, cursor);
    });
    if (!hasMore) return cursor;
    if (cursor === before) throw new SyncError('Synchronization cursor made no progress');
  }
}

/** Takes an event that the server pushes. One that does not follow the cursor shows that others are missing. */
export async function applyLiveSyncEvent(
  userId: number,
  event: JournalEvent,
  apply: ApplyEvents,
): Promise<number> {
  const { sequence } = event;
  if (!isPositiveId(sequence)) throw new SyncError('Invalid synchronization event sequence');
  const cursor = readSyncCursor(userId) ?? sequence - 1;
  writeSyncCursor(userId, cursor);
  if (sequence <= cursor) return cursor;
  if (sequence > cursor + 1) return drainSyncJournal(userId, apply);
  await apply([event], () => writeSyncCursor(userId, sequence));
  return sequence;
}
