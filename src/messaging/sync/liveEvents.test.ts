/*
 * Runs the live side of the app against a test server: sockets, journal, outbox, rooms and keys
 * together. A test usually prepares its data as Ada, calls `openFrame` to start following the
 * server, lets something happen there, and polls the stores until the effect shows. Acting as
 * somebody else means switching the person on the server and switching back before the
 * expectation. Notices are collected as plain strings in `notices`, which is emptied before each
 * test.
 */
import '@/app/liveFeatures';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { disconnectSocket, getSocket } from '@/api/socket';
import { loadRoomPresence } from '@/calls/rooms/roomEvents';
import { useRoomStore } from '@/calls/rooms/roomStore';
import type { DialogSecurity } from '@/contract/encryption';
import { loadGroupState } from '@/crypto/group/groupStateStore';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { getSenderKeyRequests, requestSenderKeyResend } from '@/crypto/keyServer';
import { getDialogs } from '@/messaging/api/dialogs';
import { addGroupMember, changeMemberRole, removeGroupMember } from '@/messaging/api/groups';
import { getMessages } from '@/messaging/api/messages';
import { pendingOutboxMessages, retryOutboxItem } from '@/messaging/outbox/outbox';
import { sendTextMessage } from '@/messaging/send/sendText';
import { dialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { usePresenceStore } from '@/messaging/store/presenceStore';
import { readSyncCursor } from '@/messaging/store/syncCursor';
import { useAuthStore } from '@/session/authStore';
import {
  addTestMessages,
  connectTestSocket,
  createTestChannel,
  createTestGroup,
} from '@/testing/conversations';
import { write } from '@/testing/groupMembers';
import { requestLog, serve } from '@/testing/network';
import { actAs, type Person, publishIdentity, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { type Notice, setNoticeDisplay } from '@/ui/overlays/toast';
import { catchUpSync } from './catchUpSync';
import { dialogEvents } from './dialogEvents';
import { beginVisit, openConversation } from './loadMessages';
import { followServer } from './useRealtimeSync';

let ada: Person;
let bea: Person;
let frame: AbortController;
const notices: string[] = [];

/**
 * The signal ends everything that `followServer` started, so a test that opens a frame needs the
 * abort in `afterEach`, or its listeners would go on into the next test.
 */
function openFrame() {
  frame = new AbortController();
  followServer(frame.signal);
}

beforeAll(async () => {
  ada = await registerPerson();
  bea = await registerPerson();
});

beforeEach(async () => {
  await actAs(ada);
  const { user } = useAuthStore.getState();
  if (user) useAuthStore.getState().setAuthenticated(user);
  notices.length = 0;
  // Title and description are joined with a colon, which is the form that the expected strings
  // below have.
  setNoticeDisplay(({ title, description }: Notice) => notices.push(`${title}: ${description}`));
});

afterEach(async () => {
  // Not every test opens a frame: it may be unset, or aborted already, and a second abort does
  // nothing.
  frame?.abort();
  disconnectSocket();
  await controlServer({ clear: true });
});

test('an own message comes back once, and leads the list of conversations', async () => {
  const channel = await createTestChannel([ada.userId]);
  // The store and the list are filled before sending, so whatever shows 'hello' later got it from
  // the send or its echo.
  useMessageStore.getState().setInitial(channel, await getMessages(channel));
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  openFrame();
  await sendTextMessage({ dialogId: channel, dialogType: 'channel', text: 'hello' });
  const rows = () =>
    useMessageStore.getState().byDialog[channel]?.items.map(({ id, content, _status }) => ({
      isStored: id > 0,
      content,
      _status,
    }));
  // A single row proves that the local copy and the one from the server were recognised as the
  // same message; otherwise there would be two, one of them without a positive id.
  await expect.poll(rows).toEqual([{ isStored: true, content: 'hello', _status: 'sent' }]);
  await expect.poll(() => pendingOutboxMessages(channel)).toEqual([]);
  const [first] = queryClient.getQueryData(queryKeys.dialogs) ?? [];
  expect(first?.lastMessage?.content).toBe('hello');
});

test('a refused message is explained each time, and leaves once its author may write', async () => {
  const channel = await createTestChannel([bea.userId, ada.userId]);
  openFrame();
  await sendTextMessage({ dialogId: channel, dialogType: 'channel', text: 'hello' });
  const row = () => useMessageStore.getState().byDialog[channel]?.items[0];
  // Reads the operation id anew at each call, from the row that is in the store at that moment.
  const retry = () => retryOutboxItem(row()?.operationId ?? '');
  await expect.poll(() => notices).toHaveLength(1);
  expect(await retry()).toBe(true);
  await expect.poll(() => notices).toHaveLength(2);
  expect(notices[1]).toMatch(/^Message rejected: ./);
  // A refusal takes the message out of the outbox but leaves its row as failed, and the retry has
  // to work from that row.
  expect([row()?._status, await pendingOutboxMessages(channel)]).toEqual(['failed', []]);

  await controlServer({ actAs: bea.userId });
  await changeMemberRole(channel, ada.userId, 'admin');
  await controlServer({ actAs: ada.userId });
  // Two retries at once stand for a double click. Both carry the same operation id, and the server
  // must end up with one message, which the count below checks.
  await Promise.all([retry(), retry()]);
  await expect.poll(() => row()?._status).toBe('sent');
  expect((await getMessages(channel)).messages).toHaveLength(1);
  expect(notices).toHaveLength(2);
});

test('others are seen to come, to type and to go', async () => {
  const group = await createTestGroup([ada.userId, bea.userId]);
  openFrame();
  await expect.poll(() => getSocket().connected).toBe(true);
  // A second socket, for Bea, next to the one of the page. Only after it has connected can the
  // page see her come.
  const theirs = await connectTestSocket(bea.userId);
  const { isOnline } = usePresenceStore.getState();
  await expect.poll(() => isOnline(bea.userId)).toBe(true);
  theirs.emit('typing', { dialogId: group, isTyping: true });
  const typing = () => Object.keys(usePresenceStore.getState().typing[group] ?? {});
  // Object keys are strings, so the numeric user id has to be converted before comparing.
  await expect.poll(typing).toEqual([String(bea.userId)]);
  theirs.disconnect();
  await expect.poll(() => isOnline(bea.userId)).toBe(false);
});

test('a room that ended while the connection was away is over, one that has just begun is not', async () => {
  const room = { active: true, participantCount: 1, participants: [], startedAt: 1 };
  const { setPresence } = useRoomStore.getState();
  setPresence(7, room);
  // Room 7 is known before the list is asked for, room 8 only while the answer is under way. The
  // answer names neither: that ends 7, but says nothing of 8, which is newer than the question.
  const loaded = loadRoomPresence();
  setPresence(8, room);
  await loaded;
  const { presence } = useRoomStore.getState();
  expect([presence[7]?.active, presence[8]?.active]).toEqual([false, true]);
});

test('a room that ends while the list of rooms is on its way is over', async () => {
  const room = { active: true, participantCount: 1, participants: [], startedAt: 1 };
  serve('/api/rooms/active', () => {
    // The room ends after the question and before the answer, which still calls it active. The
    // older answer must not overwrite the newer event.
    useRoomStore.getState().setPresence(9, { ...room, active: false });
    return { rooms: [{ dialogId: 9, ...room }] };
  });
  await loadRoomPresence();
  serve('/api/rooms/active');
  expect(useRoomStore.getState().presence[9]?.active).toBe(false);
});

test('whoever is taken out of a group sees nobody in its room any more', async () => {
  const group = await createTestGroup([bea.userId, ada.userId]);
  openFrame();
  await expect.poll(() => getSocket().connected).toBe(true);
  const room = { active: true, participantCount: 1, participants: [], startedAt: 1 };
  // The room is put into the store by hand, so no real call is needed; only the removal from the
  // group can end it.
  useRoomStore.getState().setPresence(group, room);
  await controlServer({ actAs: bea.userId });
  await removeGroupMember(group, ada.userId);
  await controlServer({ actAs: ada.userId });
  await expect.poll(() => useRoomStore.getState().presence[group]?.active).toBe(false);
});

test('whoever is let into a channel again reads what was said there without them', async () => {
  const channel = await createTestChannel([bea.userId, ada.userId]);
  await addTestMessages(channel, bea.userId, ['One']);
  openFrame();
  await expect.poll(() => getSocket().connected).toBe(true);
  const words = () => dialogEntry(channel).items.map(({ content }) => content);
  // Each opening is a new visit with a signal that nobody aborts.
  const open = () =>
    openConversation(beginVisit(ada.userId, channel, new AbortController().signal));
  await open();
  expect(words()).toEqual(['One']);

  await controlServer({ actAs: bea.userId });
  await removeGroupMember(channel, ada.userId);
  await addTestMessages(channel, bea.userId, ['Two']);
  await addGroupMember(channel, { username: ada.username });
  await addTestMessages(channel, bea.userId, ['Three']);
  await controlServer({ actAs: ada.userId });
  // 'Three' arrives live after the return, while 'Two' was written in between and is not sent
  // afterwards. At this point the list has a hole that no row shows.
  await expect.poll(words).toEqual(['One', 'Three']);
  // This comes well within the 45 seconds for which a loaded conversation counts as fresh. It
  // reads from the server only because the change of membership marked the conversation as behind.
  await open();
  expect(words()).toEqual(['One', 'Two', 'Three']);
});

test('who waits for the key of a group gets it with the next connection', async () => {
  const group = await createTestGroup([ada.userId, bea.userId]);
  await write(ada, group, 'hello');
  const own = (await loadGroupState(ada.userId, group))?.own;
  await actAs(bea);
  // Bea asks before Ada's page follows the server, so the request has to wait there. It is gone
  // only once Ada's new connection has dealt with it.
  await requestSenderKeyResend(group, ada.userId, own?.distributionId ?? '');
  await actAs(ada);
  const waiting = async () => (await getSenderKeyRequests()).requests.length;
  expect(await waiting()).toBe(1);
  openFrame();
  await expect.poll(waiting).toBe(0);
});

/**
 * The id 99 has to differ from the current user's, since own changes are not announced.
 */
const change = { changedBy: { id: 99, displayName: 'Cem' }, previousLevel: 'ratchet' } as const;

test.each<[Partial<DialogSecurity>, string | undefined]>([
  [{ ...change, level: 'off' }, 'Encryption turned off: Cem turned off encryption for your chat.'],
  [
    { ...change, level: 'classic', weakened: true },
    'Protection reduced: Cem turned off quantum protection for your chat.',
  ],
  [
    { ...change, level: 'ratchet' },
    'Protection increased: Cem turned encryption back on for your chat.',
  ],
  [
    { level: 'off', request: { by: { id: 99, displayName: 'Cem' } } },
    'Cem wants this chat encrypted: Open the chat to turn encryption on, or leave it as it is.',
  ],
  [{ level: 'off' }, undefined],
])('a change of protection: %o', (fields, expected) => {
  const security = { dialogId: 7, canChange: true, me: { ready: true }, ...fields };
  // Called directly, without a socket: the cache and the notice are both there when the handler
  // returns, so nothing has to be polled.
  dialogEvents.dialog_security_changed(security as DialogSecurity);
  expect(queryClient.getQueryData(queryKeys.dialogSecurity(7))).toEqual(security);
  expect(notices[0]).toBe(expected);
  const own = {
    ...security,
    changedBy: { id: ada.userId, displayName: 'Ada' },
    request: undefined,
  };
  dialogEvents.dialog_security_changed(own as DialogSecurity);
  // The same change made by Ada herself adds no notice, so the count stays at what the first call
  // left: one, or none in the last case.
  expect(notices.length).toBe(expected === undefined ? 0 : 1);
});

test('new keys from another device are noticed, though the question about them fails once', async () => {
  const cem = await registerPerson();
  await actAs(cem);
  openFrame();
  // Waits until there is a place in the journal to read on from; the new keys then come after it
  // and can be found again by catching up.
  await expect.poll(() => readSyncCursor(cem.userId)).not.toBeNull();
  const path = '/api/e2ee/status';
  await controlServer({ fault: { path, kind: 'refuse', status: 503, times: 1 } });
  // Emptied so that the poll below cannot be satisfied by a question asked while connecting.
  requestLog.length = 0;
  await publishIdentity(cem.userId, 100);
  await expect.poll(() => requestLog).toContain(`GET ${path}`);
  // The one question was refused with 503, so the page does not know yet that its keys are
  // outdated.
  expect(useE2eeStore.getState().status).toBe('unlocked');
  // An entry whose handler failed is not counted as applied, so catching up brings it again. The
  // fault was for one request only, and this time the answer locks the keys.
  await catchUpSync();
  await expect.poll(() => useE2eeStore.getState().status).toBe('locked');
});
