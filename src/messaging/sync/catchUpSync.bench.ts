/*
 * Times how long drainSyncJournal takes to bring waiting events into conversations that are
 * already in the store. Accounts, channels and messages are made before the clock starts, and a
 * final check rejects a run that did not apply everything.
 */
import '@/app/liveFeatures';
import { toCurrentUser } from '@/contract/users';
import { getMessages } from '@/messaging/api/messages';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAuthStore } from '@/session/authStore';
import type { BenchmarkRow } from '@/testing/benchmark';
import { addTestMessages, createTestChannel } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { applySyncEvents } from './applySyncEvents';
import { drainSyncJournal, ensureSyncCursor } from './syncJournal';

const CONVERSATIONS = 40;

/** Somebody comes back after a day: 2,000 events of 40 conversations, all of them loaded. */
export async function benchCatchUp(): Promise<BenchmarkRow[]> {
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  const dialogIds: number[] = [];
  while (dialogIds.length < CONVERSATIONS) {
    const dialogId = await createTestChannel([user.id], `Channel ${dialogIds.length}`);
    useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId));
    dialogIds.push(dialogId);
  }
  // Taken after the channels are made and before the messages, so that the difference at the end
  // counts only the messages.
  const before = await ensureSyncCursor(user.id);
  // 500 rounds of 4 make 2,000. The remainder moves to another channel each round, so 20 channels
  // get 52 messages and 20 get 48.
  for (let i = 0; i < 500; i += 1) {
    await addTestMessages(dialogIds[i % CONVERSATIONS] ?? 0, user.id, ['a', 'b', 'c', 'd']);
  }
  const start = performance.now();
  const after = await drainSyncJournal(user.id, applySyncEvents);
  const time = performance.now() - start;
  const items = Object.values(useMessageStore.getState().byDialog).flatMap((each) => each.items);
  if (after - before !== 2000 || items.length !== 2000) throw new Error('Events are missing.');
  return [{ name: 'Catching up 2,000 events of a day', value: time, unit: 'ms', limit: 10_000 }];
}
