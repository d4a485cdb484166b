/*
 * Checks that the list of conversations is saved in parts and restored whole. Each test starts
 * with a newly registered account and 600 saved conversations, changes the list in the query
 * cache, saves it, and then looks at the entries or restores them into an emptied cache.
 */
import { beforeEach, expect, test } from 'vitest';
import '@/messaging/dialogs/dialogsQuery';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogSummary } from '@/contract/dialogs';
import { toCurrentUser } from '@/contract/users';
import { applyMessageToDialogList } from '@/messaging/dialogs/dialogList';
import { useAuthStore } from '@/session/authStore';
import { readCacheEntry } from '@/storage/cacheEntries';
import { testMessage } from '@/testing/messages';
import { registerTestAccount } from '@/testing/people';
import { clearSavedDialogs, restoreDialogs, saveDialogs } from './savedDialogs';

const listed = () => queryClient.getQueryData(queryKeys.dialogs) ?? [];
/**
 * An entry holds the conversations whose ids leave the same remainder when divided by 250: 2, 252
 * and 502 share one.
 */
const savedAt = async (dialogId: number) =>
  ((await readCacheEntry(`dialogs:${dialogId % 250}`)) as { savedAt: number } | undefined)?.savedAt;

let userId: number;
beforeEach(async () => {
  // Also forgets which parts count as saved, so that the save below writes every part anew.
  await clearSavedDialogs();
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  userId = user.id;
  const createdAt = new Date(0).toISOString();
  const dialogs = Array.from(
    { length: 600 },
    (_, i) => ({ dialogId: i + 1, createdAt, lastMessage: null, unreadCount: 0 }) as DialogSummary,
  );
  queryClient.setQueryData(queryKeys.dialogs, dialogs);
  await saveDialogs();
});

test('a new message makes the device write its own part of the list only', async () => {
  const before = [await savedAt(2), await savedAt(3)];
  // Lets the clock move on, as two saves within the same millisecond would have equal times.
  await new Promise((resolve) => setTimeout(resolve, 5));
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) =>
    applyMessageToDialogList(dialogs, testMessage({ dialogId: 252 })),
  );
  await saveDialogs();
  // Conversation 252 belongs to the part of 2, which is written again; the part of 3 keeps its
  // time.
  expect(await savedAt(2)).toBeGreaterThan(before[0] ?? 0);
  expect(await savedAt(3)).toBe(before[1]);

  queryClient.clear();
  await restoreDialogs(userId);
  expect(listed()).toHaveLength(600);
  expect(listed()[0]).toMatchObject({ dialogId: 252, lastMessage: { content: 'hello' } });
});

test('conversations that are gone do not come back at the next start', async () => {
  // Covers both ways of losing rows. Part 0 loses 250 and 500 and is empty, so its entry must be
  // deleted; parts 1 to 4 keep one row each, 501 to 504, and must be rewritten.
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) =>
    dialogs?.filter(({ dialogId }) => dialogId > 500 || dialogId % 250 > 4),
  );
  await saveDialogs();
  const left = listed().length;
  queryClient.clear();
  await restoreDialogs(userId);
  expect(listed()).toHaveLength(left);
});
