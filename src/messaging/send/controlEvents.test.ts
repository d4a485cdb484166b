/*
 * Sends reactions through a real socket to a controllable test server and checks how an event is
 * confirmed, refused, given up or carried over to a new connection. Each test starts with two
 * people and a fresh event from the first to the second. The tests then look at three places: the
 * pending plaintext during the wait, the stored plaintext after it, and the messages that the
 * server holds.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { disconnectSocket, getSocket } from '@/api/socket';
import type { ChatMessage } from '@/contract/messages';
import {
  encodePrivateControlPayload,
  encodePrivateTextPayload,
} from '@/crypto/protocol/privatePayload';
import { readPlaintext } from '@/crypto/vault/plaintextStore';
import { getMessages } from '@/messaging/api/messages';
import { createDirect } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { type ControlEvent, getPendingControlPlaintext, sendControlEvent } from './controlEvents';

const reaction = { kind: 'reaction', targetMessageId: 3, emoji: '❤️', active: true, at: 1 } as const;
const plaintext = encodePrivateControlPayload(reaction);

let me: Person;
let event: ControlEvent;

beforeEach(async () => {
  const [first, second] = await meetPeople();
  me = first;
  event = { ...(await createDirect(first, second)), myId: first.userId, plaintext };
});
afterEach(async () => {
  // Comes before `part`, so that neither the parting nor the next test runs on the faked timers.
  vi.useRealTimers();
  await part();
});

/**
 * Reads the text kept on this device for the conversation's first message, and gives undefined if
 * there is no message.
 */
async function storedText(): Promise<string | undefined> {
  const [message] = (await getMessages(event.dialogId)).messages;
  return message && readPlaintext(me.userId, message.id, message.content);
}

test.each([
  ['the acknowledgement', 'socket:new_message'],
  ['the echo', 'socket:message_ack'],
])('%s confirms an event, whose text stays readable for its sender', async (_, lost) => {
  // One of the two confirmations is lost once, so the event has to be settled by the other alone.
  await controlServer({ fault: { path: lost, kind: 'lose-answer', times: 1 } });
  const known: unknown[] = [];
  const look = ({ operationId, dialogId }: ChatMessage) => {
    known.push(getPendingControlPlaintext(me.userId, dialogId, operationId));
    // The same operation id asked for under another dialog must give nothing, hence the undefined
    // in the expected pair.
    known.push(getPendingControlPlaintext(me.userId, dialogId + 1, operationId));
  };
  getSocket()
    .on('message_ack', ({ message }) => look(message))
    .on('new_message', look);
  await sendControlEvent(event);
  expect(known).toEqual([plaintext, undefined]);
  expect(await storedText()).toBe(plaintext);
});

// Each row spoils one thing in a valid event. The first three are stopped before sealing starts,
// the last one while sealing.
test.each([
  ['a group', () => ({ dialogType: 'group' as const }), 'only in direct dialogs'],
  [
    'a text',
    () => ({ plaintext: encodePrivateTextPayload({ body: 'hi' }) }),
    'Invalid control event',
  ],
  ['another account', () => ({ myId: 99 }), 'Account changed'],
  ['somebody without keys', () => ({ peerPublicKey: null }), 'Recipient not ready'],
])('%s is refused before anything is sent', async (_, change, reason) => {
  await expect(sendControlEvent({ ...event, ...change() })).rejects.toThrow(reason);
  expect((await getMessages(event.dialogId)).messages).toEqual([]);
});

test('an event for a contact goes to nobody else', async () => {
  await sendControlEvent(event);
  const stranger = await registerPerson();
  await actAs(me);
  // The order of the spreads matters: the stranger's keys replace the contact's, then `dialogId`
  // is set back to the contact's conversation. Keys and conversation now disagree, and the one
  // message found afterwards is the first event.
  const elsewhere = { ...event, ...(await createDirect(me, stranger)), dialogId: event.dialogId };
  await expect(sendControlEvent(elsewhere)).rejects.toThrow('Could not verify message protection');
  expect((await getMessages(event.dialogId)).messages).toHaveLength(1);
});

test('what the server says against it reaches the caller', async () => {
  const elsewhere = { ...event, dialogId: event.dialogId + 100 };
  await expect(sendControlEvent(elsewhere)).rejects.toThrow('conversation');
});

test('an event that nobody confirms fails after fifteen seconds', async () => {
  await controlServer({ fault: { path: 'socket:send_message', kind: 'refuse', times: 1 } });
  // Has to precede the send, or the wait would run on the real timer. Only the timeouts are faked,
  // and they still move with the real clock, so other code that waits on them does not stall.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  const sent = new Promise<string>((resolve) => {
    // `sendControlEvent` makes the id itself, so the test picks it up from the outgoing message.
    getSocket().onAnyOutgoing((_, { tempId }) => resolve(tempId));
  });
  // The expectation is attached before time moves on; a rejection without a handler would be
  // reported as an error of its own.
  const failed = expect(sendControlEvent(event)).rejects.toThrow('could not be confirmed');
  const tempId = await sent;
  expect(getPendingControlPlaintext(me.userId, event.dialogId, tempId)).toBe(plaintext);
  await vi.advanceTimersByTimeAsync(15_000);
  await failed;
  expect(getPendingControlPlaintext(me.userId, event.dialogId, tempId)).toBeUndefined();
});

test('an event goes out with the next connection, but not with that of the next account', async () => {
  getSocket().disconnect();
  await sendControlEvent(event);
  expect(await storedText()).toBe(plaintext);

  getSocket().disconnect();
  // A higher count shows that the event has bound its listeners and is waiting for a connection.
  const listeners = () => getSocket().listeners('operation_failed').length;
  const before = listeners();
  // Keeps the socket offline, so the second event cannot leave before the session's socket is
  // dropped.
  const withoutNetwork = vi.spyOn(getSocket(), 'connect').mockReturnThis();
  void sendControlEvent(event);
  await vi.waitUntil(() => listeners() > before);
  disconnectSocket();
  withoutNetwork.mockRestore();
  const reconnected = new Promise<void>((resolve) => getSocket().once('connect', () => resolve()));
  getSocket().connect();
  await reconnected;
  // Gives an event that wrongly survived time to arrive. The single message is the one sent at the
  // start.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect((await getMessages(event.dialogId)).messages).toHaveLength(1);
});
