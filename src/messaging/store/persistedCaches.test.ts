/*
 * Checks that the query cache and the message cache survive a restart of the app: changes are
 * saved to the device after a delay or when the page closes, and restored from there. Most tests
 * change the shared `queryClient` and `useMessageStore`, wait for the device entries, empty the
 * memory and restore. Since saving and restoring both run in the background, their order matters:
 * a test stops persistence before it clears the memory, and polls for entries that are written
 * later.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { queryClient } from '@/api/queryClient';
import type { ChatMessage } from '@/contract/messages';
import type { CurrentUser } from '@/contract/users';
import { type DialogMessages, useMessageStore } from '@/messaging/store/messageStore';
import { useAuthStore } from '@/session/authStore';
import { leaveAccount } from '@/session/leaveAccount';
import { readCacheEntry, writeCacheEntry } from '@/storage/cacheEntries';
import { openOtherTab } from '@/testing/otherTab';
import {
  clearPersistedCaches,
  restorePersistedCaches,
  startCachePersistence,
} from './persistedCaches';
import { saveMessageCache, trimMessageCacheForPersist } from './savedMessages';

const me: CurrentUser = {
  id: 6,
  username: 'mina',
  displayName: null,
  avatarUrl: null,
  email: null,
  emailVerified: false,
  platformRole: 'user',
};

/**
 * The time follows from the size of the id, so a higher id is a later message. An unsent one with
 * a negative id gets a valid time as well: -4 lies four seconds after the base, just as 4 does.
 */
function message(id: number, fields: Partial<ChatMessage> = {}): ChatMessage {
  const createdAt = new Date(1_700_000_000_000 + Math.abs(id) * 1000).toISOString();
  return { id, dialogId: 1, senderId: 6, createdAt, ...fields } as ChatMessage;
}

/**
 * `syncedAt` is 5 and not 0, so that a test can tell whether restoring has reset it.
 */
function dialog(items: ChatMessage[], fields: Partial<DialogMessages> = {}): DialogMessages {
  return { items, hasMore: false, nextBeforeId: null, loaded: true, syncedAt: 5, ...fields };
}

const range = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, i) => from + i);

// The stores and the device database are shared by the tests, so both are emptied before each one.
// The account is id 6 again afterwards, the same id that the entries written by hand carry.
beforeEach(async () => {
  useAuthStore.getState().setAuthenticated(me);
  await clearPersistedCaches();
  useAuthStore.getState().setAuthenticated(me);
});

test('what was on the screen is there again at the next start, without its secrets', async () => {
  const stop = startCachePersistence();
  queryClient.setQueryData(['contacts'], [{ dialogId: 1 }]);
  queryClient.setQueryData(['e2ee', 'status'], 'secret');
  // Everything that must stay off the device contains the word "secret": the key status, the file
  // name, the payload and the decrypted text. One search through each entry therefore covers them
  // all.
  const file = { fileName: 'secret.jpg', payload: '{"secret":1}' };
  const waiting = message(-4, { content: 'x', e2eeEncrypted: true, ...file });
  const items = [message(3, { _plaintext: 'secret' }), waiting];
  useMessageStore.getState().hydrateCache({ 1: dialog(items) });
  // Saving waits 450 or 500 ms after the last change. Both entries must have arrived before
  // `stop()`, which cancels the timers that are still pending.
  await expect.poll(() => readCacheEntry('message-cache:1')).toBeDefined();
  await expect.poll(() => readCacheEntry('query-cache')).toBeDefined();
  stop();
  for (const key of ['query-cache', 'message-cache:1']) {
    expect(JSON.stringify(await readCacheEntry(key))).not.toContain('secret');
  }

  // Persistence has been stopped by now; otherwise this clearing would count as a change and could
  // replace the saved entries with empty ones.
  queryClient.clear();
  useMessageStore.getState().clearAll();
  await restorePersistedCaches();
  expect(queryClient.getQueryData(['contacts'])).toEqual([{ dialogId: 1 }]);
  expect(useMessageStore.getState().byDialog[1]).toMatchObject({
    items: [{ id: 3 }, { id: -4 }],
    syncedAt: 0,
  });
});

// Each row spoils a single field of an entry that would otherwise be accepted, so only that field
// can be the reason for ignoring it.
test.each([
  ['of another account', { userId: 5 }],
  ['older than 30 days', { savedAt: Date.now() - 31 * 86_400_000 }],
  ['of another version', { version: 1 }],
])('a saved cache %s is ignored', async (_, fields) => {
  const entry = { version: 2, userId: 6, savedAt: Date.now(), value: { 1: dialog([message(3)]) } };
  await writeCacheEntry('message-cache:1', { ...entry, ...fields });
  await restorePersistedCaches();
  expect(useMessageStore.getState().byDialog).toEqual({});
});

test('a new message writes its conversation only, and a lost conversation goes', async () => {
  const { hydrateCache, upsertIncoming, clearDialog } = useMessageStore.getState();
  // Returns when each of the two entries was last written. A time that has not moved shows that
  // the entry was left alone.
  const saved = async () => {
    await saveMessageCache();
    const entries = await Promise.all([1, 2].map((id) => readCacheEntry(`message-cache:${id}`)));
    return entries.map((entry) => (entry as { savedAt: number } | undefined)?.savedAt);
  };
  // Only the clock is faked. The timers stay real, so the database work that `saved` awaits can go
  // on.
  vi.useFakeTimers({ now: 1000, toFake: ['Date'] });
  hydrateCache({ 1: dialog([message(3)]), 2: dialog([message(4)]) });
  expect(await saved()).toEqual([1000, 1000]);
  vi.setSystemTime(2000);
  upsertIncoming(2, message(5, { dialogId: 2 }));
  expect(await saved()).toEqual([1000, 2000]);
  // A restart in between: what has just been restored must count as saved already. That is why
  // conversation 2 keeps 2000 in the save at 3000, while the entry of conversation 1 is deleted.
  useMessageStore.getState().clearAll();
  await restorePersistedCaches();
  vi.setSystemTime(3000);
  clearDialog(1);
  expect(await saved()).toEqual([undefined, 2000]);
  vi.useRealTimers();
});

// The entry without a conversation number in its key holds both conversations. The next save
// divides it into one entry for each and deletes the old one.
test('what an earlier version saved in one entry is there as well', async () => {
  const value = { 1: dialog([message(3)]), 2: dialog([message(4)]) };
  await writeCacheEntry('message-cache', { version: 2, userId: 6, savedAt: Date.now(), value });
  await restorePersistedCaches();
  expect(Object.keys(useMessageStore.getState().byDialog)).toEqual(['1', '2']);
  await saveMessageCache();
  expect(await readCacheEntry('message-cache')).toBeUndefined();
  expect(await readCacheEntry('message-cache:2')).toBeDefined();
});

test('nothing is saved once another tab has signed in as somebody else', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const stop = startCachePersistence();
  useMessageStore.getState().hydrateCache({ 1: dialog([message(3)]) });
  // Only the storage that tabs share is changed. The auth store of this page still holds id 6, as
  // it would if the sign-in had happened elsewhere.
  localStorage.setItem('osmire.user', JSON.stringify({ ...me, id: 7 }));
  vi.runAllTimers();
  vi.useRealTimers();
  stop();
  expect(await readCacheEntry('message-cache:1')).toBeUndefined();
});

test('a page that closes saves what has only just changed', async () => {
  // The other tab loads its own instances of the modules, so its query client and auth store are
  // separate from those of this test. What the two share is the device storage.
  const tab = openOtherTab();
  const [{ queryClient: queries }, { useAuthStore: auth }, { startCachePersistence: start }] =
    await Promise.all([
      tab.load<typeof import('@/api/queryClient')>('/src/api/queryClient.ts'),
      tab.load<typeof import('@/session/authStore')>('/src/session/authStore.ts'),
      tab.load<typeof import('./persistedCaches')>('/src/messaging/store/persistedCaches.ts'),
    ]);
  auth.getState().setAuthenticated(me);
  start();
  queries.setQueryData(['contacts'], ['first']);
  const saved = async () => JSON.stringify(await readCacheEntry('query-cache'));
  await expect.poll(saved).toContain('first');
  // The page is left at once, long before the 450 ms are over, so only the save on `pagehide` can
  // bring "last" to the device.
  queries.setQueryData(['contacts'], ['last']);
  // Unlike the removal of its frame, this ends the page as a reload does.
  tab.window.location.replace('about:blank');
  await expect.poll(saved).toContain('last');
  tab.close();
});

test('a slow start does not save over what it has not read yet', async () => {
  let stop = startCachePersistence();
  queryClient.setQueryData(['contacts'], ['all my conversations']);
  // `pagehide` saves without the delay. The `stop()` behind it cancels timers only, not a save
  // that has already begun.
  window.dispatchEvent(new Event('pagehide'));
  stop();
  await expect.poll(() => readCacheEntry('query-cache')).toBeDefined();
  queryClient.clear();

  // Deliberately not awaited: persistence starts while the old entry is still being read. The save
  // has to wait for the restoration, or the entry would hold the folders alone and the contacts
  // would be lost.
  const restored = restorePersistedCaches();
  stop = startCachePersistence();
  queryClient.setQueryData(['folders'], ['new']);
  window.dispatchEvent(new Event('pagehide'));
  stop();
  await restored;
  const saved = async () => JSON.stringify(await readCacheEntry('query-cache'));
  await expect.poll(saved).toContain('new');
  expect(await saved()).toContain('all my conversations');
});

test('a page where something changes all the time saves as well', async () => {
  // The longest delay is measured with `Date.now()`, so the clock has to move together with the
  // timers.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const stop = startCachePersistence();
  // Ten seconds of changes, 100 ms apart, never leave the 450 ms of quiet. The limit of 5000 ms
  // shortens the wait: at 4900 ms only 100 ms are left, and the save runs at 5000.
  for (let i = 0; i < 100; i += 1) {
    queryClient.setQueryData(['contacts'], [i]);
    vi.advanceTimersByTime(100);
  }
  stop();
  vi.useRealTimers();
  await expect.poll(() => readCacheEntry('query-cache')).toBeDefined();
});

test('after a sign-out nothing comes back, also not from a query that was still running', async () => {
  const stop = startCachePersistence();
  queryClient.setQueryData(['contacts'], ['before']);
  await leaveAccount('signed-out');
  // Stands for an answer that arrives after the sign-out. It changes the cache while persistence
  // is still running, and `pagehide` then asks for an immediate save.
  queryClient.setQueryData(['contacts'], ['late']);
  window.dispatchEvent(new Event('pagehide'));
  stop();
  expect(await readCacheEntry('query-cache')).toBeUndefined();
});

test('signing out empties the device also after the browser has closed the database', async () => {
  queryClient.setQueryData(['contacts'], ['private']);
  await writeCacheEntry('query-cache', 'private');
  // The real method is taken before the spy replaces it. The first call closes the connection and
  // then fails on it, as a transaction on a closed database throws; later calls reach the real
  // method again. Both the deletion and the write after it have to get through.
  const { transaction } = IDBDatabase.prototype;
  vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementationOnce(function (
    this: IDBDatabase,
    ...names
  ) {
    this.close();
    return transaction.apply(this, names);
  });
  await clearPersistedCaches();
  expect(await readCacheEntry('query-cache')).toBeUndefined();
  await writeCacheEntry('query-cache', 'next');
  expect(await readCacheEntry('query-cache')).toBe('next');
});

test('of each conversation the newest 180 messages are kept, and where to go on reading', () => {
  const unsent = range(1, 180).map((i) => message(-1000 - i));
  const foundBySearch = range(50, 59);
  // Conversation 1 has 200 messages, so 21 to 200 stay. In 2 the last 180 are all unsent, which
  // would leave no server id to read on from; message 2 therefore takes the place of the oldest
  // unsent one. Conversation 3 was never loaded and is left out. In 4 the cut falls at 55, inside
  // the messages found by search, but `nextBeforeId` stays 301: reading on from 55 would skip 60
  // to 300.
  const trimmed = trimMessageCacheForPersist({
    1: dialog(range(1, 200).map((id) => message(id))),
    2: dialog([message(1), message(2), ...unsent], { nextBeforeId: 1 }),
    3: dialog([message(9)], { loaded: false }),
    4: dialog(
      [...foundBySearch, ...range(301, 475)].map((id) => message(id)),
      {
        nextBeforeId: 301,
      },
    ),
  });
  expect(trimmed[1]).toMatchObject({ hasMore: true, nextBeforeId: 21 });
  expect(trimmed[1]?.items.map(({ id }) => id)).toEqual(range(21, 200));
  expect(trimmed[2]).toMatchObject({ hasMore: true, nextBeforeId: 2 });
  expect(trimmed[2]?.items.map(({ id }) => id)).toEqual([
    2,
    ...range(2, 180).map((i) => -1000 - i),
  ]);
  expect(trimmed[3]).toBeUndefined();
  expect(trimmed[4]).toMatchObject({ hasMore: true, nextBeforeId: 301 });
});

test('of 50 conversations the 40 most recent ones are kept', () => {
  // Each conversation has one message whose id is its own number, so the highest numbers are the
  // most recent: 11 to 50 stay and 1 to 10 go.
  const conversations = Object.fromEntries(range(1, 50).map((id) => [id, dialog([message(id)])]));
  expect(Object.keys(trimMessageCacheForPersist(conversations)).map(Number)).toEqual(range(11, 50));
});
