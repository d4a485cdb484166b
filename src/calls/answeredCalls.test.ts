/*
 * Plays two people in one test world: this page acts as the second of them, while the first has
 * just a socket. Calls are placed, taken and ended over the two sockets, and the call store is
 * patched by hand instead of by a running engine. The unread count then tells whether the line
 * that a call left was reported as read.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import type { AppSocket } from '@/api/sharedSocket';
import { getSocket } from '@/api/socket';
import { getDialogs } from '@/messaging/api/dialogs';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import {
  addTestMessages,
  connectTestSocket,
  createTestDialog,
  nextEvent,
} from '@/testing/conversations';
import { connect, disconnect } from '@/testing/device';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { enterFreshWorld } from '@/testing/world';
import { useCallStore } from './callStore';

let ada: Person;
let bea: Person;
let dialogId: number;
let adasPhone: AppSocket;

beforeAll(async () => {
  enterFreshWorld();
  [ada, bea] = [await registerPerson(), await registerPerson()];
  dialogId = await createTestDialog(ada.userId, bea.userId);
  adasPhone = await connectTestSocket(ada.userId);
  await actAs(bea);
  await connect();
});
afterAll(() => {
  adasPhone.disconnect();
  disconnect();
});

const readList = () => queryClient.fetchQuery({ ...dialogsQuery(), staleTime: 0 });
const unread = async () => (await getDialogs())[0]?.unreadCount;

async function call(from: AppSocket) {
  // Listens before it emits, so that a quick answer is not missed.
  const named = nextEvent(from, 'call_initiated');
  from.emit('call_initiate', { dialogId, callType: 'audio' });
  return named;
}

async function hangUp(reference: Awaited<ReturnType<typeof call>>): Promise<void> {
  const line = nextEvent(getSocket(), 'new_message');
  adasPhone.emit('call_end', { ...reference, duration: 1 });
  await line;
}

test('whoever has talked finds nothing unread afterwards, whoever has missed a call does', async () => {
  await readList();
  const answered = await call(adasPhone);
  await getSocket().emitWithAck('call_accept', answered);
  // From idle straight to active: one patch both begins the record of the call and marks it as
  // talked.
  useCallStore.getState().patch({ status: 'active', dialogId });
  await hangUp(answered);
  useCallStore.getState().reset();
  await expect.poll(unread).toBe(0);
  // The store stays idle this time, so nothing is remembered of the call and its line counts: 1.
  await hangUp(await call(adasPhone));
  await expect.poll(unread).toBe(1);
});

test.each([
  [
    'what the other has written meanwhile',
    1,
    () => addTestMessages(dialogId, ada.userId, ['Look']),
  ],
  ['no call of theirs that crossed', 0, async () => hangUp(await call(adasPhone))],
])('whoever has called and talked finds %s', async (_, left, happen) => {
  getSocket().emit('mark_read', { dialogId });
  await expect.poll(unread).toBe(0);
  // The record begins here, before the other side does anything. Their crossing call adds one line
  // and one unread, 1 equals 1, and the conversation is read. A written message adds one unread
  // but no line of a call, so it stays.
  useCallStore.getState().patch({ status: 'outgoing', dialogId });
  const own = await call(getSocket());
  await happen();
  await readList();
  await adasPhone.emitWithAck('call_accept', own);
  useCallStore.getState().patch({ status: 'active' });
  await hangUp(own);
  useCallStore.getState().reset();
  // What is read is reported before this.
  await getSocket().emitWithAck('call_accept', own);
  expect(await unread()).toBe(left);
});
