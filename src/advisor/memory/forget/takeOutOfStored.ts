import { useMapState } from '@/advisor/memory/mapState';
import {
  openMemoryGraphCache,
  serializeMemoryGraphCache,
} from '@/advisor/memory/record/memoryCache';
import { changeStoredMap, storedMapTime, storeWaiting } from '@/advisor/memory/storeMap';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { timeOf } from '@/lib/timeOf';
import { type Removal, withoutForgotten } from './withoutForgotten';

/** Clocks of server and device differ. */
const CLOCKS_APART = 3_600_000;

/** The stored text without what was taken away; null when it holds what may no longer be read. */
function withoutRemoved(stored: string, removals: readonly Removal[], at: number): string | null {
  const cache = openMemoryGraphCache(stored);
  if (!cache?.conversations.every(({ dialogId }) => hasAiConsentForDialog(dialogId))) return null;
  const { conversations, voiceMemories = [] } = cache;
  const kept = { conversations, voiceMemories };
  const left = withoutForgotten(kept, removals);
  return left === kept ? stored : serializeMemoryGraphCache({ ...cache, ...left }, at);
}

/** Takes deleted messages out of what is stored, and all of it away when AI may no longer read a part. */
export async function takeOutOfStored(
  userId: number,
  removals: readonly (Removal | null)[],
): Promise<void> {
  // An open map has taken them out itself, and writes all that is stored.
  if (useMapState.getState().inputs?.userId === userId) return storeWaiting(userId);
  const writtenAt = await storedMapTime(userId);
  if (writtenAt === null) return;
  // Each reading of the list tells of all histories that were ever cleared.
  const news = removals.filter(
    (removal) =>
      removal === null || !('until' in removal) || timeOf(removal.until) > writtenAt - CLOCKS_APART,
  );
  if (news.length === 0) return;
  const at = Date.now();
  const gone = news.filter((removal) => removal !== null);
  await changeStoredMap(userId, (stored) => withoutRemoved(stored, gone, at));
}
