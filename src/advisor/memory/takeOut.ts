import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { timeOf } from '@/lib/timeOf';
import { cancelBuild } from './buildMap';
import { dropMemory, installMemory } from './installMap';
import { mayKeep, noteRemoval, useMapState } from './mapState';
import { openMemoryGraphCache, serializeMemoryGraphCache } from './record/memoryCache';
import { type Removal, withoutForgotten } from './record/withoutForgotten';
import { changeStoredMap, deleteStoredMap, persistWithin, storedMapTime } from './storeMap';
import { cancelSync } from './syncMap';

/** What goes within this time is taken out in one write: each one seals all that is remembered. */
const GATHER = 3000;
/** Clocks of server and device differ. */
const CLOCKS_APART = 3_600_000;

/** By account. */
const pending = new Map<number, Removal[]>();
let timer: ReturnType<typeof setTimeout> | undefined;

/** The stored text without what was taken away; null when it holds what may no longer be read. */
function withoutRemoved(stored: string, removals: readonly Removal[], at: number): string | null {
  const cache = openMemoryGraphCache(stored);
  if (!cache?.conversations.every(({ dialogId }) => hasAiConsentForDialog(dialogId))) return null;
  const { conversations, voiceMemories = [] } = cache;
  const kept = { conversations, voiceMemories };
  const left = withoutForgotten(kept, removals);
  return left === kept ? stored : serializeMemoryGraphCache({ ...cache, ...left }, at);
}

async function takeOutOfStored(userId: number, removals: readonly Removal[]): Promise<void> {
  const writtenAt = await storedMapTime(userId);
  if (writtenAt === null) return;
  // Each reading of the list tells of all histories that were ever cleared.
  const news = removals.filter(
    (removal) => !('until' in removal) || timeOf(removal.until) > writtenAt - CLOCKS_APART,
  );
  if (news.length === 0 && removals.length > 0) return;
  const at = Date.now();
  await changeStoredMap(userId, (stored) => withoutRemoved(stored, news, at));
}

function takeOutPending(): void {
  clearTimeout(timer);
  timer = undefined;
  for (const [userId, removals] of pending) {
    takeOutOfStored(userId, removals).catch(() => undefined);
  }
  pending.clear();
}

document.addEventListener('visibilitychange', () => {
  if (document.hidden) takeOutPending();
});

function takeOutLater(userId: number, ...removals: Removal[]): void {
  pending.set(userId, [...(pending.get(userId) ?? []), ...removals]);
  timer ??= setTimeout(takeOutPending, GATHER);
}

/** Takes deleted messages off the map, and out of what is stored, whether or not an advisor is open. */
export function takeOut(userId: number, removal: Removal): void {
  noteRemoval(removal);
  const { inputs } = useMapState.getState();
  if (inputs?.userId !== userId) {
    takeOutLater(userId, removal);
    return;
  }
  const left = withoutForgotten(inputs, [removal]);
  if (left !== inputs) persistWithin(GATHER, installMemory(left, true));
}

/** Nothing stays of conversations that AI may no longer read. */
export function takeOutUnpermitted(userId: number): void {
  const { inputs } = useMapState.getState();
  if (inputs === null || mayKeep(inputs)) {
    takeOutLater(userId);
    return;
  }
  cancelBuild();
  cancelSync();
  dropMemory();
  void deleteStoredMap(userId);
}
