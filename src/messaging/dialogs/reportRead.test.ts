/*
 * Follows the unread count of one channel on the test server and in the reader's cached list.
 * Another author writes, the reader reads through reportRead or through a second socket of the
 * same account, and the counts are then polled until they agree. A report that got no confirmation
 * has to last until the next connection.
 */
import { QueryObserver } from '@tanstack/react-query';
import { beforeEach, expect, test } from 'vitest';
import { apiGet } from '@/api/client';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { getSocket } from '@/api/socket';
import type { JournalPage } from '@/contract/journal';
import { getDialogs } from '@/messaging/api/dialogs';
import { getMessages } from '@/messaging/api/messages';
import { dialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { applySyncEvents } from '@/messaging/sync/applySyncEvents';
import { addTestMessages, connectTestSocket, createTestChannel } from '@/testing/conversations';
import * as device from '@/testing/device';
import { whenQuiet } from '@/testing/network';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { dialogsQuery } from './dialogsQuery';
import { reportRead } from './reportRead';

let authorId: number;
let readerId: number;
let channel: number;

// The query client is shared by the tests, so it is emptied before a new reader signs in:
// unreadHere takes the first conversation of whatever list is cached.
beforeEach(async () => {
  queryClient.clear();
  authorId = (await registerTestAccount()).id;
  readerId = (await signInNewAccount()).id;
  channel = await createTestChannel([authorId, readerId]);
});

const say = (...texts: string[]) => addTestMessages(channel, authorId, texts);
const unreadThere = async () => (await getDialogs())[0]?.unreadCount;
const unreadHere = () => queryClient.getQueryData(queryKeys.dialogs)?.[0]?.unreadCount;

test('what was read without a connection is told with the next one, unless something has come since', async () => {
  await device.connect();
  // With nothing later, the report goes out on reconnecting and the server counts 0. With two
  // later messages it is held back, as it would mark them read too: one, two and three all stay
  // unread, which makes 3.
  for (const [later, unread] of [
    [[], 0],
    [['two', 'three'], 3],
  ] as const) {
    await say('one');
    await queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
    getSocket().disconnect();
    // Another device has deleted this one meanwhile.
    reportRead(999_999);
    reportRead(channel);
    expect(unreadHere()).toBe(0);
    if (later.length > 0) await say(...later);
    await device.connect();
    // In the second round the server counts 3 even before the reconnect work has run, so the count
    // proves something only once that work is over.
    await whenQuiet();
    await expect.poll(unreadThere).toBe(unread);
  }
  device.disconnect();
});

test('what was said into a dead connection is said again with the next one', async () => {
  await device.connect();
  await say('one');
  // The list has to show the unread message first: while connected, reportRead remembers a
  // conversation for later only if its listed count is above 0.
  await queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
  await controlServer({ fault: { path: 'socket:mark_read', times: 1, kind: 'refuse' } });
  reportRead(channel);
  // Until the refusal has been used up, a count of 1 could just mean that the report is still on
  // its way.
  await expect.poll(async () => (await controlServer({})).areFaultsWaiting).toBe(false);
  expect(await unreadThere()).toBe(1);
  await controlServer({ dropSockets: true });
  await expect.poll(unreadThere).toBe(0);
  device.disconnect();
});

test('what another device reads is read here, in the conversation as in the list', async () => {
  await say('one', 'two');
  await device.connect();
  await queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
  useMessageStore.getState().setInitial(channel, await getMessages(channel));
  const laptop = await connectTestSocket(readerId);
  laptop.emit('mark_read', { dialogId: channel });
  await expect.poll(unreadHere).toBe(0);
  expect(dialogEntry(channel).items.map(({ isRead }) => isRead)).toEqual([true, true]);
  laptop.disconnect();
  device.disconnect();
});

test('a device that was away counts what came after the reading on another one', async () => {
  const laptop = await connectTestSocket(readerId);
  await say('one', 'two');
  laptop.emit('mark_read', { dialogId: channel });
  await expect.poll(unreadThere).toBe(0);
  laptop.disconnect();
  await say('three', 'four');
  await controlServer({ actAs: readerId });
  const forget = new QueryObserver(queryClient, dialogsQuery()).subscribe(() => undefined);
  await expect.poll(unreadHere).toBe(2);
  const { events } = await apiGet<JournalPage>('/api/sync/events?after=0&limit=200');
  await applySyncEvents(events, () => undefined);
  // The list counts 2 before the replay as well. The replayed events must neither add three and
  // four a second time nor let the earlier reading clear them.
  await expect.poll(unreadHere).toBe(2);
  forget();
});
