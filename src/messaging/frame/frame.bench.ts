/*
 * Measures how long the frame takes to catch up with missed events and to open with full caches.
 * Both benchmarks register an account of their own and fill conversations through the same helper,
 * then work on the stores of this page. They run one after the other, because they share the
 * signed-in user and the message store. The rows returned pair each time with the limit it must
 * keep.
 */
import { useAuthStore } from '@/account/authStore';
import { toCurrentUser } from '@/account/currentUser';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { saveMessageCache, startCachePersistence } from '@/app/persistedCaches';
import { resolveKeyState } from '@/crypto/identity/keyService';
import { confirmPendingRecovery } from '@/crypto/identity/recovery';
import { registerTestAccount } from '@/testing/accounts';
import { addTestMessages, createTestChannel } from '@/testing/conversations';
import { getDialogs, getMessages } from '../chatApi';
import { useMessageStore } from '../messageStore';
import { applySyncEvents } from './applySyncEvents';
import { drainSyncJournal, ensureSyncCursor } from './syncJournal';

interface BenchmarkRow {
  name: string;
  value: number;
  unit: string;
  /** The value must not be above it. */
  limit?: number;
}

const CONVERSATIONS = 40;

/** Fills conversations, and takes them into the memory of this page. */
async function loadConversations(userId: number, messagesEach: number): Promise<number[]> {
  const dialogIds: number[] = [];
  for (let i = 0; i < CONVERSATIONS; i += 1) {
    const dialogId = await createTestChannel([userId], `Channel ${i}`);
    const texts = Array.from({ length: messagesEach }, (_, n) => `Message ${n} of ${i}`);
    if (messagesEach > 0) await addTestMessages(dialogId, userId, texts);
    // The limit equals the largest number of messages asked for in this file, so one page holds a
    // whole conversation. With none, the empty page still marks the conversation as loaded.
    const page = await getMessages(dialogId, { limit: 180 });
    useMessageStore.getState().setInitial(dialogId, page);
    dialogIds.push(dialogId);
  }
  return dialogIds;
}

/** Somebody comes back after a day: 2,000 events of 40 conversations, all of them loaded. */
async function benchCatchUp(): Promise<number> {
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  const dialogIds = await loadConversations(user.id, 0);
  // Taken once the channels exist and before the messages are added, so the difference at the end
  // counts the messages alone.
  const before = await ensureSyncCursor(user.id);
  for (let i = 0; i < 500; i += 1) {
    // 500 rounds of 4 messages make the 2,000 events. Round 41 starts again at the first
    // conversation, so the first 20 get 52 messages and the others 48.
    const dialogId = dialogIds[i % CONVERSATIONS] ?? 0;
    await addTestMessages(dialogId, user.id, ['a', 'b', 'c', 'd']);
  }
  const start = performance.now();
  const after = await drainSyncJournal(user.id, applySyncEvents);
  const time = performance.now() - start;
  const items = Object.values(useMessageStore.getState().byDialog).flatMap((each) => each.items);
  // A run that skipped events would look fast, so both the cursor and the loaded messages must
  // account for all 2,000.
  if (after - before !== 2000 || items.length !== 2000) throw new Error('Events are missing.');
  useMessageStore.getState().clearAll();
  return time;
}

/** Opens the app in a page of its own, and waits until people see and can use it. */
async function openApp(): Promise<number> {
  const page = document.createElement('iframe');
  page.style.cssText = 'position: fixed; inset: 0; width: 1280px; height: 800px';
  const start = performance.now();
  page.src = '/chat';
  document.body.append(page);
  try {
    for (;;) {
      // Looks once per frame, so the time is exact to about one frame. The page has the same
      // origin, which lets its document be read.
      await new Promise(requestAnimationFrame);
      if (page.contentDocument?.querySelector('header button')) return performance.now() - start;
      if (performance.now() - start > 60_000) throw new Error('The app did not open.');
    }
  } finally {
    // Runs after a timeout too, so no page stays behind to slow the next round.
    page.remove();
  }
}

/** An account with its caches full: 40 conversations of 180 messages. */
async function fillCaches(): Promise<void> {
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  await resolveKeyState(user.id);
  await confirmPendingRecovery();
  const stop = startCachePersistence();
  await loadConversations(user.id, 180);
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  await saveMessageCache();
  await new Promise((resolve) => setTimeout(resolve, 1000));
  stop();
}

async function benchOpening(): Promise<number> {
  await fillCaches();
  const times: number[] = [];
  for (let round = 0; round < 8; round += 1) times.push(await openApp());
  // The fastest of eight rounds is the one least disturbed by other work.
  return Math.min(...times);
}

export async function benchFrame(): Promise<BenchmarkRow[]> {
  const catchUp = await benchCatchUp();
  const opening = await benchOpening();
  // The development server sends the app in hundreds of files, which takes longer than all the rest.
  const limit = import.meta.env.PROD ? 500 : undefined;
  return [
    { name: 'Frame: from opening the app until it can be used', value: opening, unit: 'ms', limit },
    { name: 'Frame: catching up 2,000 journal events', value: catchUp, unit: 'ms', limit: 10_000 },
  ];
}
