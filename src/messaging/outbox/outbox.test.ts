/*
 * Runs the outbox against a real test server, with further tabs opened as separate windows that
 * load their own copy of the modules. A test typically queues text through `device`, then compares
 * three views: what the server has, what the queue holds and what the message store shows. Long
 * waits are not sat out: recorded timers are called by hand and the clock is moved. Such recording
 * has to begin before the step that sets the timer. Each test gets a new account and channel, and
 * the tabs, connection, queue and server faults are cleared after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { connectSocket, getSocket } from '@/api/socket';
import { type CurrentUser, toCurrentUser } from '@/contract/users';
import { getMessages } from '@/messaging/api/messages';
import { sendTextMessage } from '@/messaging/send/sendText';
import { createLocalMessage } from '@/messaging/store/localMessage';
import { emptyDialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { useAuthStore } from '@/session/authStore';
import { vaultStores } from '@/storage/localVault';
import { createTestChannel } from '@/testing/conversations';
import * as device from '@/testing/device';
import { type OtherTab, openOtherTab } from '@/testing/otherTab';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import {
  cancelOutboxItem,
  clearOutbox,
  enqueueOutgoingMessage,
  failOutboxItem,
  flushOutbox,
  pendingOutboxMessages,
  retryOutboxItem,
} from './outbox';

let user: CurrentUser;
let channel: number;
const tabs: OtherTab[] = [];

/**
 * The returned functions come from the module instance of the other window, so they work on that
 * tab's memory and connection, while both tabs are signed in to the same account. The tab is
 * signed in but not connected: what it queues stays stored until somebody connects.
 */
async function openTab() {
  const tab = openOtherTab();
  tabs.push(tab);
  const there = await tab.load<typeof device>('/src/testing/device.ts');
  there.signIn(user);
  return { ...there, window: tab.window, close: tab.close };
}

const delivered = async () => (await getMessages(channel)).messages.map(({ content }) => content);
const queued = async () => (await pendingOutboxMessages(channel)).map(({ content }) => content);
/**
 * Gives undefined as long as the store has no entry for the channel, and otherwise rows such as
 * "one sending".
 */
const shown = () =>
  useMessageStore
    .getState()
    .byDialog[channel]?.items.map(({ content, _status }) => `${content} ${_status}`);

/** Runs what was to happen after twelve seconds without an answer. */
function patienceTimers() {
  // The spy still sets the real timers. Its record is never emptied, so each run also calls timers
  // that were cleared or have been run before; `showFailure` ignores those whose message is no
  // longer queued. The extra values matter for the timer of `followOtherTabs`, which gets its
  // account and former queue that way.
  const timers = vi.spyOn(window, 'setTimeout');
  return () => {
    for (const [callback, delay, ...values] of timers.mock.calls) {
      if (delay === 12_000 && typeof callback === 'function') callback(...values);
    }
  };
}

beforeEach(async () => {
  user = toCurrentUser(await registerTestAccount());
  channel = await createTestChannel([user.id]);
  device.signIn(user);
});

afterEach(async () => {
  // Comes first, so that the cleanup below runs with the real clock, timers and socket.
  vi.restoreAllMocks();
  // Splicing empties the shared list, so the next test does not close these tabs again.
  for (const tab of tabs.splice(0)) tab.close();
  device.disconnect();
  await clearOutbox();
  await controlServer({ clear: true });
});

test('what is written without a connection goes out in its order with the next one', async () => {
  // Not awaited, so the three are under way at once and the order has to come from the calls
  // themselves.
  for (const text of ['one', 'two', 'three']) void device.queueText(channel, text);
  await expect.poll(queued).toEqual(['one', 'two', 'three']);
  expect(shown()).toEqual(['one sending', 'two sending', 'three sending']);
  await device.connect();
  await expect.poll(queued).toEqual([]);
  expect(shown()).toEqual(['one sent', 'two sent', 'three sent']);
  expect(await delivered()).toEqual(['one', 'two', 'three']);
});

test('a message without an answer gets one new connection, then waits for its author', async () => {
  await device.connect();
  const runOut = patienceTimers();
  const emit = vi.spyOn(getSocket(), 'emit');
  const tries = () => emit.mock.calls.filter(([event]) => event === 'send_message').length;
  // Both the first try and the one on the renewed connection are refused; a third would get
  // through.
  await controlServer({ fault: { path: 'socket:send_message', times: 2, kind: 'refuse' } });
  const tempId = await device.queueText(channel, 'hello');
  // The first timeout marks the message as failed and renews the connection, which sends the queue
  // again: two tries.
  runOut();
  await expect.poll(tries).toBe(2);
  // `renewedFor` holds the operation by now, so this timeout leaves it failed without another
  // connection.
  runOut();
  await expect.poll(shown).toEqual(['hello failed']);
  expect(await queued()).toEqual(['hello']);

  // The old connection may have taken the second try along before the server could refuse it.
  await controlServer({ clear: true });
  expect(await retryOutboxItem(tempId)).toBe(true);
  await expect.poll(shown).toEqual(['hello sent']);
  await expect.poll(queued).toEqual([]);
  // Once acknowledged, the message is neither queued nor among the refused, so there is nothing to
  // retry and the count stays at three.
  expect(await retryOutboxItem(tempId)).toBe(false);
  expect(tries()).toBe(3);
});

test('a message whose answers were lost is stored once', async () => {
  await device.connect();
  const runOut = patienceTimers();
  await device.loseNextAnswer();
  await device.queueText(channel, 'hello');
  // The server has the text although this page heard nothing, so the timeout below leads to a
  // second try under the same operation id.
  await expect.poll(delivered).toEqual(['hello']);
  runOut();
  await expect.poll(shown).toEqual(['hello sent']);
  await expect.poll(queued).toEqual([]);
  expect(await delivered()).toEqual(['hello']);
});

test('a refused message stays only where another try makes sense', async () => {
  const stranger = toCurrentUser(await registerTestAccount());
  const foreign = await createTestChannel([stranger.id]);
  await controlServer({ actAs: user.id });
  await device.connect();
  await device.queueText(foreign, 'let me in');
  const status = () => useMessageStore.getState().byDialog[foreign]?.items[0]?._status;
  await expect.poll(status).toBe('failed');
  // A final refusal takes the message out of the queue, so no later connection sends it again;
  // only the failed row remains.
  expect(await pendingOutboxMessages(foreign)).toEqual([]);
});

test('nobody takes care any more of refused words that were sent again', async () => {
  const tempId = crypto.randomUUID();
  const target = { dialogId: channel, dialogType: 'channel' } as const;
  await sendTextMessage({ ...target, text: 'let me in', operationId: tempId });
  const isKept = async () =>
    (await navigator.locks.query()).held?.some(({ name }) => name?.includes(tempId));
  // False means not retryable: the item moves from the queue to `refusedItems`, and the retry
  // below has to store it anew.
  await failOutboxItem(tempId, false);
  await expect.poll(isKept).toBe(true);
  // True before there is a connection: the retry counts once the message is in the queue again.
  expect(await retryOutboxItem(tempId)).toBe(true);
  await device.connect();
  await expect.poll(delivered).toEqual(['let me in']);
  await expect.poll(isKept).toBe(false);
});

test('what this device cannot store fails in words', async () => {
  const notices = vi.fn();
  setNoticeDisplay(notices);
  await device.connect();
  // Storing fails before anything is dispatched, so the server gets nothing even though the
  // connection is up.
  await device.queueText(channel, 'a'.repeat(1_000_001));
  expect(notices).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ title: 'Message not delivered' }),
  );
  expect(useMessageStore.getState().byDialog[channel]?.items).toMatchObject([
    { _status: 'failed' },
  ]);
  expect(await delivered()).toEqual([]);
});

test('a cancelled message is neither written nor sent, at whatever moment', async () => {
  await device.connect();
  // Left unawaited so that the cancellation arrives while the message is still being stored. Its
  // row is already in the message store, which is where the id is read from.
  const sent = device.queueText(channel, 'no');
  const [{ _tempId = '' } = {}] = useMessageStore.getState().byDialog[channel]?.items ?? [];
  expect(await cancelOutboxItem(_tempId)).toBe(true);
  await sent;

  device.disconnect();
  const waiting = await device.queueText(channel, 'neither');
  await device.connect();
  // The flush has begun but not finished, so this cancellation falls between reading the queue and
  // sending.
  const flushed = flushOutbox();
  expect(await cancelOutboxItem(waiting)).toBe(true);
  expect(await cancelOutboxItem(waiting)).toBe(false);
  await flushed;
  // Messages of one conversation leave in turn, so once this later one has arrived, an earlier one
  // that had slipped through would show as well.
  await device.queueText(channel, 'yes');
  await expect.poll(delivered).toEqual(['yes']);
});

test('a tab sends what another one left behind when it was closed', async () => {
  const runOut = patienceTimers();
  await device.connect();
  const other = await openTab();
  await other.queueText(channel, 'left behind');
  other.close();
  await expect.poll(queued).toEqual(['left behind']);
  // `tidyAfterOtherTabs` leaves a message alone until it is 12_000 ms away from the present, since
  // its own tab may still be sending it. Moving the clock by that much makes it due.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 12_000);
  runOut();
  await expect.poll(delivered).toEqual(['left behind']);
  await expect.poll(queued).toEqual([]);
});

test('what waits goes first, though the clock was ahead when it was written', async () => {
  const other = await openTab();
  // A day ahead: by the wall clock, "first" is written long after "second", yet it must leave
  // before it.
  other.window.Date.now = () => Date.now() + 86_400_000;
  await other.queueText(channel, 'first');
  other.close();
  await expect.poll(queued).toEqual(['first']);
  await device.queueText(channel, 'second');
  await device.connect();
  await expect.poll(delivered).toEqual(['first', 'second']);
});

test('what a broken line has swallowed goes first on the next one, however soon somebody writes there', async () => {
  await device.connect();
  const socket = getSocket();
  // The message counts as sent on this connection although nothing went out. `sentOn` keeps the
  // connection's id, and only another id makes it due again.
  const emit = vi.spyOn(socket, 'emit').mockReturnValue(socket);
  await device.queueText(channel, 'first');
  expect(emit).toHaveBeenCalledWith('send_message', expect.anything());
  emit.mockRestore();
  device.disconnect();
  connectSocket();
  // Waits for the bare connection and not for its flush, so "second" may be written before the
  // flush has got to "first". `storeAndSend` therefore has to send along whatever has not left on
  // this connection.
  await expect.poll(() => socket.connected).toBe(true);
  await device.queueText(channel, 'second');
  await expect.poll(delivered).toEqual(['first', 'second']);
});

test('what waits in another tab goes first, also when this one has not heard of it', async () => {
  await device.connect();
  // Loads the queue into memory while it is empty; the message of the other tab must be found by
  // reading the records again.
  expect(await queued()).toEqual([]);
  const other = await openTab();
  // Keeps the other tab from writing to web storage, so that no storage event tells this one of
  // the change.
  other.window.Storage.prototype.setItem = () => undefined;
  await other.queueText(channel, 'first');
  await device.queueText(channel, 'second');
  await expect.poll(delivered).toEqual(['first', 'second']);
});

/** Writes in a tab that is closed as soon as its message is stored. */
async function writeLastWords(): Promise<void> {
  const other = await openTab();
  // Its clock is ahead, and set right before long.
  const { now } = other.window.Date;
  other.window.Date.now = () => now() + 3_600_000;
  const { prototype } = other.window.IDBTransaction;
  const { commit } = prototype;
  // The tab closes right after the commit that covers the outbox: the record is stored, but the
  // code that would send it hardly gets to run.
  prototype.commit = function () {
    commit.call(this);
    if (this.objectStoreNames.contains(vaultStores.messageOutbox)) queueMicrotask(other.close);
  };
  // Not awaited, because a closed tab may never settle the promise.
  void other.queueText(channel, 'last words');
  await expect.poll(() => other.window.closed).toBe(true);
}

test('what a tab has stored in its last moment leaves from another one', async () => {
  await device.connect();
  expect(await queued()).toEqual([]);
  const runOut = patienceTimers();
  await writeLastWords();
  expect(await delivered()).toEqual([]);
  // A stamp one hour ahead is still some 3_588_000 ms in the future after this move. The age is
  // negative, and only its absolute value passes the limit of 12_000.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 12_000);
  await expect
    .poll(() => {
      // Run at each poll, because the timer is set only when the news of the other tab gets here,
      // which may be after the first look.
      runOut();
      return delivered();
    })
    .toEqual(['last words']);
});

test.each(['with', 'without'])(
  '%s a connection, it shows there a moment after its tab was closed',
  async (way) => {
    if (way === 'with') await device.connect();
    // Rows from other tabs are added only to conversations that the store already has, so an empty
    // entry has to be there.
    useMessageStore.getState().hydrateCache({ [channel]: emptyDialogEntry });
    await writeLastWords();
    // With a connection, the row comes only after the 1500 ms of `MOMENT`, which is longer than a
    // poll waits by default.
    await expect.poll(shown, { timeout: 3000 }).toEqual(['last words sending']);
  },
);

test('what one tab cancels or delivers, no other tab sends again', async () => {
  const other = await openTab();
  const cancelled = await other.queueText(channel, 'cancelled');
  await other.queueText(channel, 'delivered');
  await expect.poll(queued).toEqual(['cancelled', 'delivered']);
  await other.cancelOutboxItem(cancelled);
  await device.connect();
  await other.connect();
  await expect.poll(queued).toEqual([]);
  // Waits until a whole flush of the other tab is over, so that a second sending from there would
  // show in the next line.
  await expect.poll(other.flushOutbox).toBeUndefined();
  expect(await delivered()).toEqual(['delivered']);
});

test('without a connection, what is written in one tab shows in the others, and is there when it is closed', async () => {
  useMessageStore.getState().hydrateCache({ [channel]: emptyDialogEntry });
  const tab = await openTab();
  await tab.queueText(channel, 'one');
  await tab.queueText(channel, 'two');
  tab.close();
  await expect.poll(shown).toEqual(['one sending', 'two sending']);
  await device.connect();
  await expect.poll(shown).toEqual(['one sent', 'two sent']);
});

test('what one tab takes back does not wait in another one for ever', async () => {
  const runOut = patienceTimers();
  const other = await openTab();
  const cancelled = await other.queueText(channel, 'cancelled');
  await other.queueText(channel, 'waiting');
  await expect.poll(queued).toEqual(['cancelled', 'waiting']);
  // Puts the rows on show as an open conversation would, so that there is something to take away.
  for (const message of await pendingOutboxMessages(channel)) {
    useMessageStore.getState().addOptimistic(channel, message);
  }
  await other.cancelOutboxItem(cancelled);
  await expect.poll(queued).toEqual(['waiting']);
  // Calls the tidying with the queue as it was before the change: "cancelled" was in it and is
  // gone, so its row goes, while "waiting" is still queued and stays.
  runOut();
  await expect.poll(shown).toEqual(['waiting sending']);
});

test('a queue whose key could not be read for a moment is not taken for empty', async () => {
  await device.queueText(channel, 'waiting');
  // Opened by hand instead of with `openTab`, because the key store has to fail before the
  // sign-in.
  const tab = openOtherTab();
  tabs.push(tab);
  const there = await tab.load<typeof device>('/src/testing/device.ts');
  const store = tab.window.IDBObjectStore.prototype;
  const { get } = store;
  store.get = function (key) {
    if (this.name === vaultStores.localVaultKeys) throw new Error('The disk is busy');
    return get.call(this, key);
  };
  there.signIn(user);
  // Whether this first read rejects does not matter; what counts is that it leaves no empty queue
  // behind in memory.
  await there.pendingOutboxMessages(channel).catch(() => undefined);
  store.get = get;
  expect(await there.pendingOutboxMessages(channel)).toHaveLength(1);
});

test('the queue follows its account, and leaves with it', async () => {
  await device.queueText(channel, 'mine');
  const { sessionVersion } = useAuthStore.getState();
  const item = { userId: user.id, dialogId: channel, dialogType: 'channel', tempId: 'a' } as const;
  const late = {
    ...item,
    sessionVersion: sessionVersion - 1,
    payload: { dialogId: channel, content: 'late', type: 'text', tempId: 'a' },
    optimistic: createLocalMessage(user, 'a', { dialogId: channel, type: 'text' }),
  } as const;
  await enqueueOutgoingMessage(late);
  expect(await queued()).toEqual(['mine']);

  device.signIn(toCurrentUser(await registerTestAccount()));
  expect(await queued()).toEqual([]);
  device.signIn(user);
  expect(await queued()).toEqual(['mine']);
  await clearOutbox(user.id);
  expect(await queued()).toEqual([]);
  // A new tab has nothing in memory, so this shows that the stored records are gone, too.
  expect(await (await openTab()).pendingOutboxMessages(channel)).toEqual([]);
});

test('a private message never leaves without its encryption', async () => {
  // Needed for the check to be reached: without a connection, `sendQueued` returns earlier and the
  // message stays queued.
  await device.connect();
  const tempId = crypto.randomUUID();
  const optimistic = createLocalMessage(user, tempId, { dialogId: channel, type: 'text' });
  useMessageStore.getState().addOptimistic(channel, optimistic);
  const request = {
    userId: user.id,
    sessionVersion: useAuthStore.getState().sessionVersion,
    tempId,
    dialogId: channel,
    payload: { dialogId: channel, content: 'secret', type: 'text', tempId } as const,
    optimistic,
  };
  // The payload names no protocol, while a direct conversation asks for OMR1 and a group for OGS1.
  // So it is marked as failed and dropped before anything is emitted.
  for (const dialogType of ['direct', 'group'] as const) {
    await enqueueOutgoingMessage({ ...request, dialogType });
    // No polling, since enqueueing waits for the dispatch. The row starts with a space because the
    // local message was made without content.
    expect([shown(), await queued()]).toEqual([[' failed'], []]);
  }
  expect(await delivered()).toEqual([]);
});
