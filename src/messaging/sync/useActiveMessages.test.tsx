/*
 * Runs useActiveMessages in a browser against a test server and checks what a conversation shows
 * while pages load, fail or arrive late, and while messages change elsewhere. A test usually
 * writes messages through the API, may place rows in the message store with restoreCache as a
 * saved cache would, then opens the hook and polls its result until it matches. Faults and delays
 * come from controlServer, and requestLog tells how often pages were asked for. The message store,
 * query client and outbox outlive an unmounted hook, so they are emptied after each test.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { getSocket } from '@/api/socket';
import type { ChatMessage } from '@/contract/messages';
import { type CurrentUser, toCurrentUser } from '@/contract/users';
import { sendPageEvent } from '@/lib/pageEvents';
import { deleteDialog } from '@/messaging/api/dialogs';
import {
  deleteMessageRest,
  editMessageRest,
  getMessage,
  getMessages,
} from '@/messaging/api/messages';
import { readFirst } from '@/messaging/api/readFirst';
import { useDialogs } from '@/messaging/dialogs/dialogHooks';
import { clearOutbox, enqueueOutgoingMessage } from '@/messaging/outbox/outbox';
import { createLocalMessage } from '@/messaging/store/localMessage';
import { useMessageStore } from '@/messaging/store/messageStore';
import { ensureSyncCursor } from '@/messaging/sync/syncJournal';
import { useAuthStore } from '@/session/authStore';
import { addTestMessages, createTestChannel } from '@/testing/conversations';
import * as device from '@/testing/device';
import { testMessage } from '@/testing/messages';
import { requestLog } from '@/testing/network';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { whenCaughtUp } from './catchUpSync';
import { useActiveMessages } from './useActiveMessages';

let user: CurrentUser;
let channel: number;
let notices: string[];

/**
 * Only useDialogs is rendered inside this provider; useActiveMessages is opened without one. It
 * hands out the same queryClient that is cleared after each test.
 */
const wrapper = ({ children }: { children: React.ReactNode }) => (
  <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
);

beforeEach(async () => {
  user = toCurrentUser(await registerTestAccount());
  channel = await createTestChannel([user.id], 'News');
  device.signIn(user);
  notices = [];
  setNoticeDisplay(({ title }) => notices.push(title));
});

// Mocks go first, so that the clean-up below runs with the real clock and the real fetch. The line
// is cut before the stores are emptied, since a late event could otherwise fill them again.
afterEach(async () => {
  vi.restoreAllMocks();
  device.disconnect();
  await clearOutbox();
  useMessageStore.getState().clearAll();
  queryClient.clear();
  await controlServer({ clear: true });
});

/**
 * The default is evaluated at the call, so it is the channel of the running test. A rerender with
 * another dialogId moves the same hook instance to that conversation, while a second open() mounts
 * a new one.
 */
const open = (dialogId = channel) =>
  renderHook((props?: { dialogId: number }) => useActiveMessages(props?.dialogId ?? dialogId), {
    initialProps: { dialogId },
  });
const post = (texts: string[], dialogId = channel) => addTestMessages(dialogId, user.id, texts);
/**
 * Both ends are included: numbered(71, 120) gives the fifty texts '71' to '120'.
 */
const numbered = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, i) => `${from + i}`);
const contents = (items: ChatMessage[]) => items.map(({ content }) => content);
/**
 * The log keeps growing, so tests note the length at one moment and compare with it later. A
 * length noted after the test's own getMessages calls leaves those out of the difference.
 */
const pagesFetched = () => requestLog.filter((line) => line.endsWith(`/${channel}/messages`));
/**
 * Nine refusals instead of one keep the fault in place if a request is repeated. A test that wants
 * the next request to succeed has to clear the fault first.
 */
const breakMessages = (status: number) =>
  controlServer({
    fault: { path: `/api/chat/dialogs/${channel}/messages`, status, kind: 'refuse', times: 9 },
  });

test('older pages come one at a time, and a failed one can be asked for again', async () => {
  await post(numbered(1, 120));
  const { result } = await open();
  expect(result.current).toMatchObject({ items: [], loading: true, error: null });
  // A page holds 50 messages, newest first in line: of 120 the first visit brings 71 to 120, the
  // next page 21 to 70 and the last one the remaining 20, after which hasMore is false.
  await expect.poll(() => contents(result.current.items)).toEqual(numbered(71, 120));
  expect(result.current).toMatchObject({ loading: false, hasMore: true });

  await breakMessages(500);
  // This await does not throw, because loadOlder catches the failure and tells it in a notice. The
  // position for the next page stays as it was, so the same page can be asked for again.
  await result.current.loadOlder();
  expect(notices).toEqual(['Could not load earlier messages']);
  await controlServer({ clear: true });
  const before = pagesFetched().length;
  // The first call stores its request in a ref before it awaits anything, so the second call in
  // the same tick finds it and returns. That is why the log grows by one line and not by two.
  result.current.loadOlder();
  result.current.loadOlder();
  await expect.poll(() => contents(result.current.items)).toEqual(numbered(21, 120));
  // The items can appear before loadOlder has let go of its request, and a call made in between
  // would be ignored. loadingOlder turns false only after the request is released.
  await expect.poll(() => result.current.loadingOlder).toBe(false);
  expect(pagesFetched().length - before).toBe(1);
  result.current.loadOlder();
  await expect.poll(() => contents(result.current.items)).toEqual(numbered(1, 120));
  expect(result.current.hasMore).toBe(false);
});

test('a conversation whose messages new keys have taken away is read again while it is open', async () => {
  await post(numbered(1, 3));
  const { result } = await open();
  await expect.poll(() => contents(result.current.items)).toEqual(numbered(1, 3));
  // An entry that is gone is not enough for loading to be true again: the hook must also set
  // isOpened back to false, as its retry does. Otherwise the emptied conversation would look like
  // one without messages.
  useMessageStore.getState().clearDialog(channel);
  sendPageEvent('osmire:e2ee-epoch-changed');
  await expect.poll(() => result.current).toMatchObject({ items: [], loading: true });
  await expect.poll(() => contents(result.current.items)).toEqual(numbered(1, 3));
});

test('a conversation that was just read is not fetched again, and a missed message comes with the connection', async () => {
  await post(numbered(1, 60));
  const first = await open();
  await expect.poll(() => first.result.current.items).toHaveLength(50);
  await first.unmount();
  const fetched = pagesFetched().length;
  const { result } = await open();
  // The store entry has outlived the first hook, so the very first result already counts as
  // loaded, with 11 to 60 in it and ten older messages still to fetch.
  expect(result.current).toMatchObject({ loading: false, hasMore: true });
  await post(['missed']);
  expect(pagesFetched()).toHaveLength(fetched);
  await device.connect();
  await expect.poll(() => result.current.items.at(-1)?.content).toBe('missed');
  result.current.loadOlder();
  await expect.poll(() => contents(result.current.items)).toEqual([...numbered(1, 60), 'missed']);
});

test('what waits to be sent is readable after a reload without network', async () => {
  const tempId = crypto.randomUUID();
  const row = {
    ...createLocalMessage(user, tempId, { dialogId: channel, type: 'text', content: 'waiting' }),
    _plaintext: 'waiting',
  };
  await enqueueOutgoingMessage({
    userId: user.id,
    sessionVersion: useAuthStore.getState().sessionVersion,
    tempId,
    dialogId: channel,
    dialogType: 'channel',
    payload: { dialogId: channel, content: 'waiting', type: 'text', tempId },
    optimistic: row,
  });
  // The restored row goes without _plaintext, yet the result must have it again. The outbox entry
  // queued above still holds the text.
  const { _plaintext, ...saved } = { ...row, _status: 'failed' as const };
  const entry = { hasMore: false, nextBeforeId: null, loaded: true, syncedAt: 0 };
  const sent = testMessage({ id: 4, dialogId: channel, content: 'sent' });
  useMessageStore.getState().restoreCache({ [channel]: { ...entry, items: [sent, saved] } });
  await breakMessages(503);
  const { result, unmount } = await open();
  const waiting = { content: 'waiting', _plaintext, _status: 'failed' };
  await expect.poll(() => result.current.items).toMatchObject([{ content: 'sent' }, waiting]);
  // The server refuses every page here, but an error is shown only for a conversation that has no
  // loaded entry. Saved messages therefore stay on screen without one.
  expect(result.current).toMatchObject({ loading: false, error: null });
  await unmount();

  await controlServer({ clear: true });
  await post(['from the server']);
  const again = await open();
  // The page from the server must join the waiting row, not replace it. The check is loose on
  // purpose: it does not settle what becomes of the row with id 4, which the server never had.
  await expect.poll(() => contents(again.result.current.items)).toContain('from the server');
  expect(again.result.current.items).toContainEqual(expect.objectContaining(waiting));
});

test('what nobody will send any more is failed, or gone where its text is lost', async () => {
  const left = (id: number, fields: Partial<ChatMessage>) =>
    testMessage({ id, dialogId: channel, _status: 'sending', operationId: `${id}`, ...fields });
  // None of these rows has an outbox entry, so nothing will send them. The first is encrypted text
  // without a _plaintext and disappears; the image and the plain text remain as failed, ordered by
  // id with -3 before -2.
  const items = [
    left(-1, { content: 'refused', e2eeEncrypted: true }),
    left(-2, { type: 'image', e2eeEncrypted: true }),
    left(-3, { content: 'plain' }),
  ];
  const entry = { items, hasMore: false, nextBeforeId: null, loaded: true, syncedAt: 0 };
  useMessageStore.getState().restoreCache({ [channel]: entry });
  const { result } = await open();
  await expect
    .poll(() => result.current.items.map(({ id, _status }) => [id, _status]))
    .toEqual([
      [-3, 'failed'],
      [-2, 'failed'],
    ]);
});

test('a history that was cleared on another device goes here too', async () => {
  await post(['one', 'two']);
  const { result, unmount } = await open();
  await expect.poll(() => contents(result.current.items)).toEqual(['one', 'two']);
  await unmount();
  await deleteDialog(channel, 'self');
  // A spy without an implementation calls through, so the argument still reads the real time. From
  // then on the clock stands still one minute ahead, and the second visit no longer counts as one
  // that was just read.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  const again = await open();
  await expect.poll(() => again.result.current.items).toEqual([]);
});

test('what was saved before an edit, a deletion or another message follows it, however far up', async () => {
  const [edited = 0, deleted = 0] = await post(numbered(1, 120));
  const saved = await getMessages(channel, { limit: 120 });
  await editMessageRest(edited, { content: 'edited', expectedRevision: 1 });
  await deleteMessageRest(deleted);
  // The saved copy predates the edit and the deletion, and now lacks two messages as well. '70'
  // lies just above the newest page of 71 to 120 and '4' one page further up, so comparing the
  // newest page alone would miss both, along with the changes to the first two messages.
  const items = saved.messages.filter(({ content }) => content !== '70' && content !== '4');
  const entry = { items, hasMore: false, nextBeforeId: null, loaded: true };
  useMessageStore.getState().restoreCache({ [channel]: { ...entry, syncedAt: Date.now() } });
  const { result } = await open();
  const now = ['edited', '', ...numbered(3, 120)];
  await expect.poll(() => contents(result.current.items)).toEqual(now);
});

test('what has come since the last start shows before anything else travels', async () => {
  await post(numbered(1, 60));
  const { messages } = await getMessages(channel, { limit: 60 });
  const saved = { items: messages, hasMore: false, nextBeforeId: null, loaded: true, syncedAt: 0 };
  useMessageStore.getState().restoreCache({ [channel]: saved });
  await post(['new']);
  const fetched = pagesFetched().length;
  let endList = () => {};
  // The promise stays open until endList is called, which keeps the lower-ranking reads waiting.
  // Its executor runs at once, so endList is already the real resolver when the hook opens. Until
  // then exactly one page may be fetched, and that one must bring 'new'.
  void readFirst(new Promise<void>((resolve) => (endList = resolve)));
  const { result } = await open();
  await expect.poll(() => result.current.items.at(-1)?.content).toBe('new');
  await expect.poll(() => result.current.isChecked).toBe(true);
  expect(pagesFetched()).toHaveLength(fetched + 1);
  endList();
  // The two pages that were saved are compared with the server all the same.
  await expect.poll(pagesFetched).toHaveLength(fetched + 3);
});

test('what was read on another device meanwhile does not count as unread at the next start', async () => {
  const reader = toCurrentUser(await registerTestAccount());
  device.signIn(reader);
  const dialogId = await createTestChannel([user.id, reader.id]);
  await post(['one'], dialogId);
  await getMessages(dialogId);
  await post(['two'], dialogId);
  const { messages } = await getMessages(dialogId);
  await device.connect();
  await whenCaughtUp(reader.id);
  // With receipts switched off, nothing of the messages themselves changes by it.
  getSocket().emit('mark_read', { dialogId });
  await expect.poll(async () => (await getMessages(dialogId)).messages.at(-1)?.isRead).toBe(true);
  // These messages were read before mark_read, so the restored copy is older than what the server
  // now knows about them.
  const saved = { items: messages, hasMore: false, nextBeforeId: null, loaded: true, syncedAt: 0 };
  useMessageStore.getState().restoreCache({ [dialogId]: saved });
  // Takes one entry for each render in which isChecked is true. The test looks at the first of
  // them, because a correction in a later render would already have shown the messages as unread
  // for a moment.
  const read: boolean[] = [];
  await renderHook(() => {
    const { isChecked, items } = useActiveMessages(dialogId);
    if (isChecked) read.push(items.every(({ isRead }) => isRead));
  });
  await expect.poll(() => read.length).toBeGreaterThan(0);
  expect(read[0]).toBe(true);
});

test('a change that overtakes the first page on its way is not undone by it', async () => {
  const [edited = 0] = await post(['before', 'other']);
  const send = window.fetch.bind(window);
  // Holds the first answer back until the store has the edited message, then delivers the outdated
  // page. Only one call is replaced, so the edit and the getMessage inside it use the real fetch
  // and do not end up here again.
  vi.spyOn(window, 'fetch').mockImplementationOnce(async (...request) => {
    const answer = await send(...request);
    await editMessageRest(edited, { content: 'after', expectedRevision: 1 });
    useMessageStore.getState().upsertIncoming(channel, await getMessage(edited));
    return answer;
  });
  const { result } = await open();
  await expect.poll(() => contents(result.current.items)).toEqual(['after', 'other']);
});

test('saved messages that a slow device reads late are compared with the server too', async () => {
  await post(numbered(1, 60));
  const { messages } = await getMessages(channel, { limit: 60 });
  await editMessageRest(messages[0]?.id ?? 0, { content: 'edited', expectedRevision: 1 });
  const saved = { items: messages, hasMore: false, nextBeforeId: null, loaded: true, syncedAt: 0 };
  const send = window.fetch.bind(window);
  // The cache arrives when the first page has been answered but not yet handed over. That page
  // covers 11 to 60, while the edit is in message 1, so it shows only if the restored older
  // messages are compared too.
  vi.spyOn(window, 'fetch').mockImplementationOnce(async (...request) => {
    const answer = await send(...request);
    useMessageStore.getState().restoreCache({ [channel]: saved });
    return answer;
  });
  const { result } = await open();
  await expect.poll(() => contents(result.current.items)).toEqual(['edited', ...numbered(2, 60)]);
});

test('a history that is cleared elsewhere goes from an open conversation with the next list', async () => {
  await post(['before']);
  const { result } = await open();
  await expect.poll(() => contents(result.current.items)).toEqual(['before']);
  await deleteDialog(channel, 'self');
  await post(['after']);
  await device.connect();
  // Connecting brings the new message but does not remove the cleared one. 'before' goes only once
  // useDialogs has read the list.
  await expect.poll(() => contents(result.current.items)).toEqual(['before', 'after']);
  await renderHook(() => useDialogs(), { wrapper });
  await expect.poll(() => contents(result.current.items)).toEqual(['after']);
});

test('a conversation that could not be loaded comes with the connection', async () => {
  await post(['hello']);
  await breakMessages(503);
  const { result } = await open();
  await expect.poll(() => result.current.error).not.toBeNull();
  await controlServer({ clear: true });
  await device.connect();
  await expect.poll(() => contents(result.current.items)).toEqual(['hello']);
  expect(result.current.error).toBeNull();
});

test('on a slow line, a first page that takes longer than to connect is asked for once', async () => {
  await ensureSyncCursor(user.id);
  await post(['hello']);
  const path = `/api/chat/dialogs/${channel}/messages`;
  // Only the first request is delayed. After the wait of 3100 ms it is still under way for about
  // half a second, and a second request would be answered without delay, so the text alone would
  // not reveal it; the count does.
  await controlServer({ fault: { path, kind: 'delay', ms: 3600, times: 1 } });
  const fetched = pagesFetched().length;
  const { result } = await open();
  await new Promise((resolve) => setTimeout(resolve, 3100));
  await device.connect();
  await expect.poll(() => contents(result.current.items)).toEqual(['hello']);
  expect(pagesFetched()).toHaveLength(fetched + 1);
});

test('a conversation that hangs on a lost line comes with the next one', async () => {
  await post(['hello']);
  await device.connect();
  const path = `/api/chat/dialogs/${channel}/messages`;
  // The wait of 3200 ms and the polling of at most 6000 ms end well before these 12 seconds are
  // over. 'hello' can therefore only come from a new request, which the single delay no longer
  // affects.
  await controlServer({ fault: { path, kind: 'delay', ms: 12_000, times: 1 } });
  const { result } = await open();
  await new Promise((resolve) => setTimeout(resolve, 3200));
  expect(result.current.loading).toBe(true);
  await controlServer({ dropSockets: true });
  const shown = () => contents(result.current.items);
  await expect.poll(shown, { timeout: 6000 }).toEqual(['hello']);
});

test('a conversation that failed in a tunnel comes with the next sign of life behind it', async () => {
  await post(['hello']);
  await device.connect();
  await breakMessages(503);
  const { result } = await open();
  await expect.poll(() => result.current.error).not.toBeNull();
  await controlServer({ clear: true });
  // The connection was never lost here, so no reconnect can start the new attempt. The fault is
  // cleared before this signal so that the attempt can succeed.
  device.hearFromServer();
  await expect.poll(() => contents(result.current.items)).toEqual(['hello']);
});

test('what arrives for another conversation or account is dropped', async () => {
  await post(['here']);
  const other = await createTestChannel([user.id]);
  await post(['there'], other);
  const { result, rerender } = await open();
  await rerender({ dialogId: other });
  await expect.poll(() => contents(result.current.items)).toEqual(['there']);
  // The entry has to exist and be empty: the switch aborted the first visit, and its page must not
  // be stored afterwards.
  expect(useMessageStore.getState().byDialog[channel]?.items).toEqual([]);

  await breakMessages(500);
  await rerender({ dialogId: channel });
  await expect.poll(() => result.current.error).toContain('Something went wrong');
  expect(result.current.loading).toBe(false);
  await controlServer({ clear: true });
  await controlServer({ fault: { path: '/api/chat', kind: 'delay', ms: 100, times: 1 } });
  const late = await open();
  useAuthStore.getState().setUnauthenticated();
  // The answer is delayed by 100 ms, so after 200 ms it has had time to arrive. Polling would
  // prove nothing, as the list is empty from the start.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(late.result.current.items).toEqual([]);
});
