/*
 * Measures how long saving the message cache takes after a single message has arrived in a store
 * of 40 conversations with 180 heavy messages each, 7,200 in all. The store is filled and saved
 * once beforehand, then ten conversations get one message each and every save is timed on its own.
 * The fastest save is reported, and the saved caches are cleared at the end.
 */
import { emptyDialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { useAuthStore } from '@/session/authStore';
import type { BenchmarkRow } from '@/testing/benchmark';
import { testMessage } from '@/testing/messages';
import { clearPersistedCaches } from './persistedCaches';
import { saveMessageCache } from './savedMessages';

const CONVERSATIONS = 40;
const MESSAGES = 180;
const me = {
  id: 1,
  username: 'ada',
  displayName: null,
  avatarUrl: null,
  email: null,
  emailVerified: false,
  platformRole: 'user',
} as const;

/** As heavy as an encrypted message with its copies. */
function heavyConversation(dialogId: number) {
  const items = Array.from({ length: MESSAGES }, (_, i) => {
    // With 180 messages per conversation the ranges do not overlap, and the highest id, 40,179,
    // stays below the 1,000,000 used for arrivals.
    const id = dialogId * 1000 + i;
    return testMessage({ id, dialogId, content: `${id}`.padEnd(14_000, 'abcdefgh') });
  });
  return { ...emptyDialogEntry, items, loaded: true };
}

/** What a message costs 500 ms after it has arrived, when everything that may be saved is there. */
export async function benchPersistedCaches(): Promise<BenchmarkRow[]> {
  useAuthStore.getState().setAuthenticated(me);
  const { hydrateCache, upsertIncoming } = useMessageStore.getState();
  const dialogIds = Array.from({ length: CONVERSATIONS }, (_, i) => i + 1);
  hydrateCache(Object.fromEntries(dialogIds.map((id) => [id, heavyConversation(id)])));
  // The first save of the whole store happens here so that its cost stays out of the measured
  // times.
  await saveMessageCache();
  const times: number[] = [];
  for (const dialogId of dialogIds.slice(0, 10)) {
    upsertIncoming(dialogId, testMessage({ id: 1_000_000, dialogId }));
    const start = performance.now();
    await saveMessageCache();
    times.push(performance.now() - start);
  }
  await clearPersistedCaches();
  return [
    {
      name: 'Saved messages: one arrives, with 7,200 encrypted ones saved',
      value: Math.min(...times),
      unit: 'ms',
      limit: 200,
    },
  ];
}
