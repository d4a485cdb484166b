import '@/app/liveFeatures';
import { QueryObserver } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { disconnectSocket, getSocket, isSocketConnected } from '@/api/socket';
import type { ChatMessage } from '@/contract/messages';
import { type CurrentUser, toCurrentUser } from '@/contract/users';
import { noteOpenedText } from '@/crypto/replay';
import { readPlaintext, writePlaintext } from '@/crypto/vault/plaintextStore';
import { deleteDialog } from '@/messaging/api/dialogs';
import { removeGroupMember } from '@/messaging/api/groups';
import {
  deleteMessageRest,
  editMessageRest,
  getMessages,
  setMessageReaction,
} from '@/messaging/api/messages';
import { readFirst } from '@/messaging/api/readFirst';
import { readDialogsNow } from '@/messaging/dialogs/dialogsQuery';
import { ownMessagesKnown } from '@/messaging/send/overtakenKeys';
import { useMessageStore } from '@/messaging/store/messageStore';
import { restorePersistedCaches } from '@/messaging/store/persistedCaches';
import { saveMessageCache } from '@/messaging/store/savedMessages';
import { useAuthStore } from '@/session/authStore';
import { vaultRequest, vaultStores } from '@/storage/localVault';
import { addTestMessages, createTestChannel, createTestGroup } from '@/testing/conversations';
import { hearFromServer } from '@/testing/device';
import { whenQuiet } from '@/testing/network';
import { type OtherTab, openOtherTab } from '@/testing/otherTab';
import { registerTestAccount } from '@/testing/people';
import { chooseSeed, seededRandom } from '@/testing/random';
import { controlServer } from '@/testing/world';
import { catchUpSync } from './catchUpSync';
import { followServer } from './useRealtimeSync';

const seed = chooseSeed();
const tabs: OtherTab[] = [];
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

let user: CurrentUser;
let frame: AbortController;

function openFrame() {
  frame = new AbortController();
  followServer(frame.signal);
}

function closeFrame() {
  frame.abort();
  disconnectSocket();
}

beforeEach(async () => {
  user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  openFrame();
  // A test that adds another account before would have its news instead.
  await expect.poll(isSocketConnected).toBe(true);
});

afterEach(async () => {
  closeFrame();
  for (const tab of tabs.splice(0)) tab.close();
  await controlServer({ clear: true });
});

const visible = ({ id, content, isDeleted, revision, reactions }: ChatMessage) => ({
  id,
  content,
  isDeleted,
  revision,
  reactions,
});
const shown = (dialogId: number) =>
  useMessageStore.getState().byDialog[dialogId]?.items.map(visible);
const onServer = async (dialogId: number) =>
  (await getMessages(dialogId, { limit: 500 })).messages.map(visible);

test('after a lost connection, what the server tells no news of is read at once; a return to the window reads nothing', async () => {
  const reads = { polled: 0, told: 0 };
  const watch = (name: keyof typeof reads, refetchInterval: number | false) => {
    const queryFn = () => ++reads[name];
    const observer = new QueryObserver(queryClient, { queryKey: [name], queryFn, refetchInterval });
    return observer.subscribe(() => undefined);
  };
  const leaves = [watch('polled', 600_000), watch('told', false)];
  await expect.poll(() => reads).toEqual({ polled: 1, told: 1 });
  getSocket().disconnect().connect();
  await expect.poll(() => reads).toEqual({ polled: 2, told: 1 });
  document.dispatchEvent(new Event('visibilitychange'));
  await whenQuiet();
  expect(reads).toEqual({ polled: 2, told: 1 });
  for (const leave of leaves) leave();
});

test(`whatever gets lost on the way, the page ends with what the server has (VITE_SEED=${seed})`, {
  timeout: 120_000,
}, async () => {
  const random = seededRandom(seed);
  const channel = await createTestChannel([user.id]);
  const pick = async () => {
    const own = (await getMessages(channel, { limit: 500 })).messages.filter((m) => !m.isDeleted);
    return own[Math.floor(random() * own.length)];
  };
  await addTestMessages(channel, user.id, ['one', 'two', 'three']);
  useMessageStore.getState().setInitial(channel, await getMessages(channel));

  const happenings = [
    () => addTestMessages(channel, user.id, [`at ${random()}`, `and ${random()}`]),
    async () => {
      const message = await pick();
      if (!message) return;
      const change = { content: `edited ${random()}`, expectedRevision: message.revision ?? 1 };
      await editMessageRest(message.id, change);
    },
    async () => {
      const message = await pick();
      if (message) await deleteMessageRest(message.id);
    },
    async () => {
      const message = await pick();
      if (message) await setMessageReaction(message.id, '👍', random() < 0.6);
    },
    () => controlServer({ dropSockets: true }),
    ...['new_message', 'sync_event', 'message_edited', 'message_deleted'].map(
      (event) => () =>
        controlServer({ fault: { path: `socket:${event}`, times: 1, kind: 'lose-answer' } }),
    ),
    () =>
      controlServer({
        fault: { path: '/api/sync/events', times: 2, kind: 'refuse', status: 503 },
      }),
  ];
  for (let i = 0; i < 120; i += 1) {
    await happenings[Math.floor(random() * happenings.length)]?.();
    if (random() < 0.3) await wait(random() * 60);
  }
  await controlServer({ clear: true });
  await controlServer({ dropSockets: true });
  await expect.poll(() => shown(channel), { timeout: 20_000 }).toEqual(await onServer(channel));
});

/** Loads the conversation into this page, as a visit does. */
async function visit(dialogId: number) {
  useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId));
}
const texts = (dialogId: number) => shown(dialogId)?.map(({ content }) => content);

/** The app in another tab of this browser, with a conversation as the server has it. */
async function openBeside(dialogId: number) {
  const tab = openOtherTab();
  tabs.push(tab);
  const [device, sync, { useMessageStore: store }, messages] = await Promise.all([
    tab.load<typeof import('@/testing/device')>('/src/testing/device.ts'),
    tab.load<typeof import('./useRealtimeSync')>('/src/messaging/sync/useRealtimeSync.ts'),
    tab.load<typeof import('@/messaging/store/messageStore')>(
      '/src/messaging/store/messageStore.ts',
    ),
    tab.load<typeof import('./loadMessages')>('/src/messaging/sync/loadMessages.ts'),
  ]);
  device.signIn(user);
  const { signal } = new AbortController();
  await messages.openConversation(messages.beginVisit(user.id, dialogId, signal));
  return {
    follow: () => sync.followServer(new AbortController().signal),
    texts: () => store.getState().byDialog[dialogId]?.items.map(({ content }) => content),
  };
}
const storedCursor = () => localStorage.getItem(`osmire.sync.cursor.v1.${user.id}`);

test('a tab that was away is not taken for as far as another one has come', async () => {
  const channel = await createTestChannel([user.id]);
  const [first = 0] = await addTestMessages(channel, user.id, ['first', 'second']);
  await visit(channel);
  await expect.poll(storedCursor).not.toBeNull();
  closeFrame();

  const other = await openBeside(channel);
  other.follow();
  await editMessageRest(first, { content: 'changed', expectedRevision: 1 });
  await addTestMessages(channel, user.id, ['third']);
  await expect.poll(other.texts).toEqual(['changed', 'second', 'third']);

  openFrame();
  await expect.poll(() => texts(channel)).toEqual(['changed', 'second', 'third']);
});

/** Lets nobody read the saved caches until the returned function is called. */
async function holdCaches(): Promise<() => void> {
  const database = await new Promise<IDBDatabase>((resolve) => {
    const request = indexedDB.open('osmire-cache');
    request.onsuccess = () => resolve(request.result);
  });
  const store = database.transaction('state', 'readwrite').objectStore('state');
  let isHeld = true;
  const keepOpen = () => {
    if (isHeld) store.count().onsuccess = keepOpen;
    else database.close();
  };
  keepOpen();
  return () => {
    isHeld = false;
  };
}

test('what changed while the app was closed reaches conversations that a slow device is still reading', async () => {
  const channel = await createTestChannel([user.id]);
  const [first = 0] = await addTestMessages(channel, user.id, ['first', 'second']);
  await visit(channel);
  await expect.poll(() => localStorage.getItem(`osmire.sync.cursor.v1.${user.id}`)).not.toBeNull();
  closeFrame();
  await saveMessageCache();
  useMessageStore.getState().clearAll();
  await deleteMessageRest(first);

  const release = await holdCaches();
  const restored = restorePersistedCaches();
  openFrame();
  await wait(500);
  release();
  await restored;
  await expect.poll(() => texts(channel)).toEqual(['', 'second']);
});

test('a tab that is still starting is not taken for as far as another one has come meanwhile', async () => {
  const channel = await createTestChannel([user.id]);
  const [first = 0] = await addTestMessages(channel, user.id, ['first']);
  await expect.poll(storedCursor).not.toBeNull();
  const other = await openBeside(channel);
  const before = storedCursor();
  await editMessageRest(first, { content: 'changed', expectedRevision: 1 });
  await catchUpSync();
  await expect.poll(storedCursor).not.toBe(before);
  other.follow();
  await expect.poll(other.texts).toEqual(['changed']);
});

test('the list of a tab that is still starting learns what another one has heard meanwhile', async () => {
  const channel = await createTestChannel([user.id]);
  await addTestMessages(channel, user.id, ['first']);
  await expect.poll(storedCursor).not.toBeNull();
  const tab = openOtherTab();
  tabs.push(tab);
  const [device, sync, { queryClient: queries }, { dialogsQuery }] = await Promise.all([
    tab.load<typeof import('@/testing/device')>('/src/testing/device.ts'),
    tab.load<typeof import('./useRealtimeSync')>('/src/messaging/sync/useRealtimeSync.ts'),
    tab.load<typeof import('@/api/queryClient')>('/src/api/queryClient.ts'),
    tab.load<typeof import('@/messaging/dialogs/dialogsQuery')>(
      '/src/messaging/dialogs/dialogsQuery.ts',
    ),
  ]);
  device.signIn(user);
  await queries.fetchQuery(dialogsQuery());
  const before = storedCursor();
  await addTestMessages(channel, user.id, ['second']);
  await catchUpSync();
  await expect.poll(storedCursor).not.toBe(before);
  sync.followServer(new AbortController().signal);
  const listed = () => queries.getQueryData(dialogsQuery().queryKey);
  await expect
    .poll(() => listed()?.find(({ dialogId }) => dialogId === channel)?.lastMessage?.content)
    .toBe('second');
});

test('the messages of a night leave the line to what somebody waits for', async () => {
  const channel = await createTestChannel([user.id]);
  await visit(channel);
  await expect.poll(storedCursor).not.toBeNull();
  closeFrame();
  await addTestMessages(channel, user.id, ['one', 'two']);

  let arrive: () => void = () => undefined;
  void readFirst(new Promise<void>((resolve) => (arrive = resolve)));
  openFrame();
  await expect.poll(isSocketConnected).toBe(true);
  await wait(500);
  expect(texts(channel)).toEqual([]);
  arrive();
  await expect.poll(() => texts(channel)).toEqual(['one', 'two']);
});

test('whoever sends waits for no download, though nothing leaves before the messages of a night are known', async () => {
  const channel = await createTestChannel([user.id]);
  await visit(channel);
  await expect.poll(storedCursor).not.toBeNull();
  closeFrame();
  await addTestMessages(channel, user.id, ['one', 'two']);
  useAuthStore.getState().invalidateSession();
  useAuthStore.getState().setAuthenticated(user);

  let end: () => void = () => undefined;
  void readFirst(new Promise<void>((resolve) => (end = resolve)));
  openFrame();
  await expect.poll(isSocketConnected).toBe(true);
  await wait(500);
  const begun = performance.now();
  await ownMessagesKnown(user.id);
  expect(performance.now() - begun).toBeLessThan(5000);
  expect(texts(channel)).toEqual(['one', 'two']);
  end();
});

test('what an account may no longer read does not hold up the rest', async () => {
  const owner = toCurrentUser(await registerTestAccount());
  const group = await createTestGroup([owner.id, user.id]);
  const channel = await createTestChannel([user.id]);
  await controlServer({ actAs: user.id });
  await visit(channel);
  closeFrame();

  await addTestMessages(group, owner.id, ['unreadable']);
  await controlServer({ actAs: owner.id });
  await removeGroupMember(group, user.id);
  await addTestMessages(channel, user.id, ['readable']);
  await controlServer({ actAs: user.id });
  openFrame();
  await expect.poll(() => texts(channel)).toEqual(['readable']);
});

test('a message that the server cannot read itself does not hold up the rest', async () => {
  const channel = await createTestChannel([user.id]);
  const [broken = 0, sound = 0] = await addTestMessages(channel, user.id, ['a', 'b']);
  await visit(channel);
  closeFrame();
  const path = `/api/chat/messages/${broken}`;
  await editMessageRest(broken, { content: 'A', expectedRevision: 1 });
  await editMessageRest(sound, { content: 'B', expectedRevision: 1 });
  await controlServer({ fault: { path, times: 1000, kind: 'refuse', status: 500 } });
  // Nor does it the page that holds the message.
  const page = `/api/chat/dialogs/${channel}/messages`;
  await controlServer({ fault: { path: page, times: 1000, kind: 'refuse', status: 500 } });
  for (let tries = 0; tries < 3; tries += 1) await catchUpSync();
  expect(texts(channel)).toEqual(['a', 'B']);
});

test('when a member is purged, the texts of the others stay', async () => {
  const [leaver, other] = [await registerTestAccount(), await registerTestAccount()];
  const group = await createTestGroup([user.id, leaver.id, other.id]);
  const [purged = 0] = await addTestMessages(group, leaver.id, ['a']);
  const [kept = 0] = await addTestMessages(group, other.id, ['b']);
  await controlServer({ actAs: user.id });
  await visit(group);
  await writePlaintext(user.id, group, purged, 'of the leaver', 'a');
  await writePlaintext(user.id, group, kept, 'of the other', 'b');

  await controlServer({ deleteAccount: leaver.id });
  await expect.poll(() => texts(group)).toEqual(['b']);
  await expect.poll(() => readPlaintext(user.id, purged, 'a')).toBeUndefined();
  expect(await readPlaintext(user.id, kept, 'b')).toBe('of the other');
});

test.each([
  ['at once', () => undefined, () => undefined],
  ['while this device was away', closeFrame, openFrame],
])(
  'a conversation that is deleted %s takes its texts along, and the notes of them',
  async (_, leave, comeBack) => {
    const channel = await createTestChannel([user.id]);
    await visit(channel);
    await writePlaintext(user.id, channel, 7, 'read here', 'a');
    const message = { userId: user.id, dialogId: channel, messageId: 7, senderId: user.id };
    await noteOpenedText(message, btoa('a ciphertext'));
    const rows = () =>
      vaultRequest(vaultStores.messagePlaintext, 'readonly', (store) =>
        store.index('dialogId').count(channel),
      );
    expect(await rows()).toBe(2);
    leave();
    await deleteDialog(channel, 'everyone');
    comeBack();
    await expect.poll(rows).toBe(0);
    expect(await readPlaintext(user.id, 7, 'a')).toBeUndefined();
  },
);

test('what came while the line was down is told to whoever works in another window, once', async () => {
  const bea = await registerTestAccount();
  const channel = await createTestChannel([bea.id, user.id], 'News');
  // What is said in the clear is told only of conversations that this device knows.
  await readDialogsNow();
  const told = vi.fn();
  vi.stubGlobal(
    'Notification',
    class {
      static permission = 'granted';
      constructor(title: string, { body }: NotificationOptions) {
        told(title, body);
      }
    },
  );
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  closeFrame();
  await addTestMessages(channel, bea.id, ['Tea is ready', 'It gets cold']);
  await addTestMessages(channel, user.id, ['Written on the phone']);
  openFrame();
  await expect.poll(() => told.mock.calls).toEqual([[bea.username, 'It gets cold']]);
  closeFrame();
  openFrame();
  await wait(1500);
  expect(told).toHaveBeenCalledTimes(1);
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('an edit made here keeps its text, one from elsewhere is read anew', async () => {
  const channel = await createTestChannel([user.id]);
  const [here = 0, elsewhere = 0] = await addTestMessages(channel, user.id, ['a', 'b']);
  await visit(channel);
  const { patchMessage } = useMessageStore.getState();
  patchMessage(channel, elsewhere, { _plaintext: 'b, read before' });
  patchMessage(channel, here, { content: 'A', revision: 2, _plaintext: 'A, as written' });
  await editMessageRest(here, { content: 'A', expectedRevision: 1 });
  await editMessageRest(elsewhere, { content: 'B', expectedRevision: 1 });
  const rows = () =>
    useMessageStore
      .getState()
      .byDialog[channel]?.items.map(({ content, revision, _plaintext }) => [
        content,
        revision,
        _plaintext,
      ]);
  await expect.poll(rows).toEqual([
    ['A', 2, 'A, as written'],
    ['B', 2, undefined],
  ]);
});

test('what stands on a screen as failed is read again behind a tunnel, and with a new connection', async () => {
  const answers = [new ApiError(0), new ApiError(503), null];
  const observer = new QueryObserver(queryClient, {
    queryKey: ['boards'],
    retry: false,
    queryFn: async () => {
      const failure = answers.shift();
      if (failure) throw failure;
      return 'here';
    },
  });
  const stop = observer.subscribe(() => undefined);
  const error = () => observer.getCurrentResult().error;
  await expect.poll(error).toMatchObject({ code: 'OFFLINE' });
  hearFromServer();
  await expect.poll(error).toMatchObject({ code: 'SERVER' });
  // The server itself refuses: it is not asked with every sign of life.
  hearFromServer();
  expect(observer.getCurrentResult().isFetching).toBe(false);
  await controlServer({ dropSockets: true });
  await expect.poll(() => observer.getCurrentResult().data).toBe('here');
  stop();
});

test('a page that has a network again does not wait for the next attempt', async () => {
  const { io: manager } = getSocket();
  const longest = manager.reconnectionDelayMax();
  manager.reconnectionDelayMax(60_000).reconnectionDelay(60_000);
  manager.engine.close();
  await expect.poll(isSocketConnected).toBe(false);
  window.dispatchEvent(new Event('online'));
  await expect.poll(isSocketConnected, { timeout: 3000 }).toBe(true);
  manager.reconnectionDelayMax(longest).reconnectionDelay(200);
});
