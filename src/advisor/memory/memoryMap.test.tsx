/*
 * Runs the memory map as a page does, with a mounted hook, a test server, the encrypted store and
 * the request log, and checks what is shown, stored and asked for. Before each test a new account
 * gets three conversations with known texts. Importing the live feature sets up its subscriptions,
 * so deletions and withdrawn consent work here even with no advisor mounted. Many tests wait for
 * `savedAt` before they unmount, because what follows depends on a stored map.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { getAppSecret } from '@/crypto/vault/appSecrets';
import { sendPageEvent } from '@/lib/pageEvents';
import { deleteDialog } from '@/messaging/api/dialogs';
import { getMessages } from '@/messaging/api/messages';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { forgetTexts } from '@/messaging/store/forgetMessages';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { vaultStores } from '@/storage/localVault';
import { addTestMessages, createTestChannel, createTestDialog } from '@/testing/conversations';
import { withUnreadable } from '@/testing/disk';
import { requestLog } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { boardsApi } from '@/tools/boards/boardsApi';
import { noteRemoval, readNotes } from './forget/notedRemovals';
import { takeOutOfStored } from './forget/takeOutOfStored';
import type { MemoryGraph } from './graph/memoryGraph';
import './liveFeature';
import { dialogListChanged } from '@/messaging/api/dialogChanged';
import type { MemoryGraphCache } from './record/memoryCache';
import { type MemoryMap, type MemoryMapSettings, useMemoryMap } from './useMemoryMap';

let userId = 0;
let savedDialogId = 0;
let home = 0;
let hike = 0;
let hikeIds: number[] = [];
/**
 * Replaced with each render of `Advisor`, so it has to be read anew inside every poll; a copy
 * would stay as it was.
 */
let map: MemoryMap;

function Advisor(settings: Partial<MemoryMapSettings>) {
  map = useMemoryMap({
    savedDialogId,
    sourceId: 'all',
    includeBoards: true,
    facts: '',
    reminders: [],
    isActive: true,
    isReady: true,
    isShown: true,
    ...settings,
  });
  return null;
}

const shown = (settings: Partial<MemoryMapSettings> = {}) => (
  <QueryClientProvider client={queryClient}>
    <Advisor {...settings} />
  </QueryClientProvider>
);

/**
 * Comes back as soon as a graph stands, which may be before it is stored.
 */
const open = async (settings?: Partial<MemoryMapSettings>) => {
  const screen = await render(shown(settings));
  await expect.poll(() => map.graph).not.toBeNull();
  return screen;
};

const texts = (graph: MemoryGraph | null) => graph?.evidence.map(({ text }) => text) ?? [];
const shows = (text: string) => texts(map.graph).includes(text);
/**
 * Null when nothing is stored, since the missing secret is parsed as 'null'.
 */
const stored = async (): Promise<MemoryGraphCache | null> =>
  JSON.parse((await getAppSecret(userId, 'advisor-memory-graph-v1')) ?? 'null');
const storedText = async () => JSON.stringify(await stored());
/**
 * Counts since the log was last emptied, which the tests do by setting its length to 0.
 */
const messageRequests = () => requestLog.filter((each) => each.endsWith('/messages')).length;

// The conversations are made first and the caches emptied after, so that the map has to fetch what
// it knows. Consent for single conversations is revoked as well: access then rests on
// `setAllowAllDialogs` alone.
beforeEach(async () => {
  ({ id: userId } = await signInNewAccount());
  savedDialogId = await createTestDialog(userId);
  home = await createTestChannel([userId], 'Home');
  hike = await createTestChannel([userId], 'Weekend hike');
  await addTestMessages(home, userId, ['Buy a map']);
  hikeIds = await addTestMessages(hike, userId, ['We decided on the upper trail', 'Bring tea']);
  queryClient.clear();
  useMessageStore.getState().clearAll();
  useAiSettingsStore.getState().revokeAllE2eeConsent();
  useAiSettingsStore.getState().setEnabled(true);
  useAiSettingsStore.getState().setAllowAllDialogs(true);
});

test('a map is read once, and stands again from what is stored', async () => {
  await boardsApi.create('Trip', 'teal', 'simple');
  const screen = await open();
  expect(texts(map.graph)).toEqual([
    'Buy a map',
    'We decided on the upper trail',
    'Bring tea',
    'Trip',
  ]);
  expect(map.permittedDialogIds).toEqual([savedDialogId, home, hike]);
  // Unmounting earlier could leave nothing stored for the second opening to stand on.
  await expect.poll(() => map.savedAt).not.toBeNull();
  await screen.unmount();

  requestLog.length = 0;
  const again = await open();
  expect(shows('Bring tea')).toBe(true);
  // The messages are there without one request for them, so they can only have come from the
  // store.
  expect(messageRequests()).toBe(0);

  await again.rerender(shown({ includeBoards: false }));
  // The old graph goes with the very render that changes the setting; boards that are no longer
  // wanted are not shown until the new one is made.
  expect(map.graph).toBeNull();
  await expect.poll(() => map.graph).not.toBeNull();
  expect(shows('Trip')).toBe(false);
});

test.each([
  ['a moment', 1],
  ['as long as the advisor was open', 1000],
])('a conversation that the server did not give for %s is remembered whole', async (_, times) => {
  // Of what is read beside it, each fails once.
  await boardsApi.create('Trip', 'teal', 'simple');
  for (const path of ['/api/boards', '/api/voice/memory-index']) {
    await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 500 } });
  }
  // Puts 71 later messages behind the decision, 'Bring tea' and these 70. Remembering only the
  // latest few would not bring it back.
  const chatter = Array.from({ length: 70 }, (_, n) => `Step ${n}`);
  await addTestMessages(hike, userId, chatter);
  const path = `/api/chat/dialogs/${hike}/messages`;
  await controlServer({ fault: { path, times, kind: 'refuse', status: 500 } });
  const screen = await open();
  // The map is stored although a conversation may be missing from it. The second opening has to
  // notice that gap and not take the stored map for complete.
  await expect.poll(() => map.savedAt).not.toBeNull();
  await controlServer({ clear: true });
  await screen.unmount();
  await open();
  await vi.waitFor(() => expect(shows('We decided on the upper trail')).toBe(true), 4000);
});

test('what arrives is remembered from the messages that the page has, and what is deleted goes', async () => {
  await open();
  const page = await getMessages(hike);
  // Only conversations in the message store are watched, so the page has to be loaded before the
  // news arrives.
  useMessageStore.getState().setInitial(hike, page);
  await addTestMessages(hike, userId, ['Leave at nine']);
  requestLog.length = 0;
  const [news] = (await getMessages(hike)).messages.slice(-1);
  if (news) useMessageStore.getState().upsertIncoming(hike, news);
  await vi.waitFor(() => expect(shows('Leave at nine')).toBe(true), 4000);
  // The one request is the test's own, three lines up; the fold itself made none.
  expect(messageRequests()).toBe(1);

  const [decision = 0, tea = 0] = hikeIds;
  // Two ways out of sight, forgetting and hiding, have to end in the same removal.
  forgetTexts([decision]);
  useHiddenMessagesStore.getState().hide(tea);
  await vi.waitFor(() => expect(shows('Bring tea')).toBe(false), 4000);
  expect(texts(map.graph)).toEqual(['Buy a map', 'Leave at nine']);
  // The stored copy follows later than the screen, hence the longer wait.
  await vi.waitFor(async () => expect(await storedText()).not.toContain('tea'), 6000);
});

test('what is deleted while no advisor is open leaves what is stored, in one write', async () => {
  const screen = await open();
  await expect.poll(() => map.savedAt).not.toBeNull();
  await screen.unmount();
  const before = await storedText();
  expect(before).toContain('upper trail');
  // Catches writes to every object store, so they are sorted by name further down.
  const written = vi.spyOn(IDBObjectStore.prototype, 'put');

  const [decision = 0, tea = 0] = hikeIds;
  forgetTexts([decision]);
  await deleteDialog(home, 'self');
  // The stale time of 0 forces a real request, so that the page reads a list made after the
  // deletion.
  await queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
  await vi.waitFor(async () => expect(await storedText()).not.toContain('upper trail'), 6000);
  const left = await stored();
  expect(left?.conversations.flatMap((each) => each.memoryRecords.map(({ text }) => text))).toEqual(
    ['Bring tea'],
  );
  // `contexts` holds the `this` of each call, here the object store that was written to.
  const secrets = written.mock.contexts.filter(
    (store) => (store as IDBObjectStore).name === 'app-secrets',
  );
  // Both removals belong to one account and were gathered in `pending`, so the secret is rewritten
  // once and not once for each.
  expect(secrets).toHaveLength(1);
  written.mockRestore();

  // What cannot be read holds what was deleted for all that: it is not done, and stays noted.
  const takeOut = () => takeOutOfStored(userId, [{ messageIds: new Set([tea]) }]);
  // The failure has to reach the caller: in the live feature it skips `dropNotes`, and so the
  // removal is tried again later.
  await expect(withUnreadable(vaultStores.appSecrets, takeOut)).rejects.toThrow('is lost');

  forgetTexts([tea]);
  // Opened without waiting for the store to be rewritten, so the map itself has to leave out the
  // tea.
  await open();
  expect(texts(map.graph)).toEqual([]);
});

test('what was deleted just before the page was closed does not come back', async () => {
  const screen = await open();
  await expect.poll(() => map.savedAt).not.toBeNull();
  await screen.unmount();
  // All that such a page has left behind.
  noteRemoval(userId, { messageIds: new Set(hikeIds.slice(0, 1)) });
  // Noted without being told, so no timer runs. The message in Home still exists on the server and
  // is expected on the map, whereas the noted decision stays away.
  noteRemoval(userId, { dialogId: home });
  await open();
  expect(texts(map.graph)).toEqual(['Buy a map', 'Bring tea']);
  await vi.waitFor(async () => expect(await storedText()).not.toContain('upper trail'));
  // Any new removal also takes along the notes that are still there; they are dropped once the
  // store has been rewritten.
  forgetTexts(hikeIds);
  await vi.waitFor(() => expect(readNotes(userId)).toEqual([]), 6000);
});

test('nothing stays of a conversation that AI may no longer read', async () => {
  const { setAllowAllDialogs, grantE2eeConsent, revokeE2eeConsent } = useAiSettingsStore.getState();
  // With the general permission off, each conversation needs its own consent, Saved Messages
  // included, or no map would be allowed.
  for (const id of [savedDialogId, home, hike]) grantE2eeConsent(id);
  setAllowAllDialogs(false);
  const screen = await open();
  await expect.poll(() => map.savedAt).not.toBeNull();
  revokeE2eeConsent(hike);
  // `mayKeep` asks for consent to every conversation, so losing one takes the whole graph away and
  // not just its part.
  await vi.waitFor(() => expect(map.graph).toBeNull());
  await vi.waitFor(async () => expect(await stored()).toBeNull());

  grantE2eeConsent(hike);
  // Builds and stores a map again, as the second half needs something that can be removed.
  await map.ensureMemoryGraph();
  await expect.poll(() => map.savedAt).not.toBeNull();
  await screen.unmount();
  // The same withdrawal with nothing mounted: now only the subscription of the live feature can
  // empty the store.
  revokeE2eeConsent(hike);
  await vi.waitFor(async () => expect(await stored()).toBeNull(), 6000);
});

test('the order of the list is no other selection; a new conversation is, and is read alone', async () => {
  await open();
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) => dialogs?.toReversed());
  // Gives a mistaken rebuild time to begin; checked at once, `building` would be false in any
  // case.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(map.building).toBe(false);
  const added = await createTestChannel([userId], 'Choir');
  await addTestMessages(added, userId, ['Sing louder']);
  requestLog.length = 0;
  await dialogListChanged();
  await vi.waitFor(() => expect(shows('Sing louder')).toBe(true), 4000);
  // One request for the choir; the other three conversations are kept as they were remembered.
  expect(messageRequests()).toBe(1);
});

test('a purge empties the memory, and it is read anew', async () => {
  await open();
  requestLog.length = 0;
  sendPageEvent('osmire:memory-graph-invalidated');
  // One request each for Saved Messages, Home and the hike: nothing was taken over from the store.
  await vi.waitFor(() => expect(messageRequests()).toBe(3), 4000);
  await vi.waitFor(() => expect(shows('Bring tea')).toBe(true), 4000);
});
