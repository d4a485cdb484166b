import { inTime } from '@/api/inTime';
import type { JournalEvent } from '@/contract/journal';
import { runInBatches } from '@/lib/batches';
import { isPositiveId } from '@/lib/ids';
import { repeatable } from '@/lib/repeatable';
import { TaskChains } from '@/lib/taskChains';
import { refreshDialogList } from '@/messaging/api/dialogChanged';
import { getMessages } from '@/messaging/api/messages';
import { withoutGivingWay } from '@/messaging/api/readFirst';
import { noticeOwnMessage } from '@/messaging/send/overtakenKeys';
import { useMessageStore } from '@/messaging/store/messageStore';
import { cachesRestored } from '@/messaging/store/persistedCaches';
import { readSyncCursor } from '@/messaging/store/syncCursor';
import { currentSession, requireSession, type Session } from '@/session/session';
import { applySyncEvents, showReadAtOnce } from './applySyncEvents';
import { applyLiveSyncEvent, drainSyncJournal, ensureSyncCursor } from './syncJournal';

/** What is loaded may be older than a cursor that the server has just given. */
async function reloadConversations(userId: number): Promise<void> {
  refreshDialogList();
  const { byDialog, setInitial } = useMessageStore.getState();
  const loaded = Object.keys(byDialog).map(Number).filter(isPositiveId);
  await runInBatches(loaded, 4, async (dialogId) => {
    const page = await getMessages(dialogId, { limit: 100 }, inTime());
    requireSession(userId);
    // The journal before the new cursor is not read.
    for (const message of page.messages) await noticeOwnMessage(userId, message);
    requireSession(userId);
    setInitial(dialogId, page);
  });
}

/** The session that knows of everything that happened before this page was there. */
let caughtUp: Session | null = null;

async function catchUp(userId: number): Promise<void> {
  const session = currentSession(userId);
  const isFirstSync = readSyncCursor(userId) === null;
  await ensureSyncCursor(userId);
  if (isFirstSync) await reloadConversations(userId);
  await drainSyncJournal(userId, applySyncEvents);
  caughtUp = session;
}

const turns = new TaskChains<number>();

/**
 * Nothing of the journal of an account is applied at the same time as another part of it, nor before the
 * conversations that it changes have been read from the device.
 */
function takeTurn(userId: number, task: () => Promise<unknown>): Promise<unknown> {
  return turns.run(userId, async () => {
    await cachesRestored();
    await task();
  });
}

/** Applies what has happened while this page was not told of it. */
export const catchUpSync = repeatable(async () => {
  const userId = currentSession()?.userId;
  if (userId !== undefined) await takeTurn(userId, () => catchUp(userId));
});

/** Resolves when this page has once caught up since the account came in. What somebody sends waits for it. */
export async function whenCaughtUp(userId: number): Promise<void> {
  const isDone = () => caughtUp !== null && caughtUp === currentSession(userId);
  if (isDone()) return;
  const turn = takeTurn(userId, async () => {
    if (!isDone()) await catchUp(userId);
  });
  await withoutGivingWay(turn);
}

/** An event that fails stays behind the cursor, where the next catch-up finds it. */
export function receiveSyncEvent(event: JournalEvent): void {
  const userId = currentSession()?.userId;
  if (userId === undefined) return;
  showReadAtOnce(userId, event);
  const applied = takeTurn(userId, () => applyLiveSyncEvent(userId, event, applySyncEvents));
  applied.catch(() => undefined);
}
