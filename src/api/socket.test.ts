/*
 * Exercises the page's shared connection against a test server whose faults and acting account are
 * set through `controlServer`. The tests use one and the same socket object, so listeners,
 * transport settings and token outlive a test unless something resets them. Each test therefore
 * starts from a closed connection and opens it when its accounts and faults are in place.
 */
import { afterEach, expect, test } from 'vitest';
import { getDialogs } from '@/messaging/api/dialogs';
import { addTestMessages, createTestChannel } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import {
  connectSocket,
  disconnectSocket,
  getSocket,
  isSocketConnected,
  setSocketToken,
} from './socket';

// Also drops all listeners of the socket and empties its send buffer, so neither reaches the
// following test.
afterEach(disconnectSocket);

const connected = () =>
  new Promise<void>((resolve) => {
    // Resolves only on a new connection: on a socket that is already connected, `connect` would
    // not fire again and the test would hang.
    connectSocket().once('connect', resolve);
  });

test('one connection serves the page, and forgets its listeners when it is closed', async () => {
  disconnectSocket();
  expect(isSocketConnected()).toBe(false);
  await registerTestAccount();
  const socket = getSocket();
  expect(socket.connected).toBe(false);
  await connected();
  expect([isSocketConnected(), connectSocket()]).toEqual([true, socket]);
  socket.on('new_message', () => undefined);
  disconnectSocket();
  // Closing keeps the object: `getSocket` returns the same one, which can connect again.
  expect([isSocketConnected(), getSocket(), socket.hasListeners('new_message')]).toEqual([
    false,
    socket,
    false,
  ]);
  await connected();
  expect(isSocketConnected()).toBe(true);
});

test('a network that refuses WebSockets is no obstacle', async () => {
  await registerTestAccount();
  await controlServer({ fault: { path: 'websocket', times: 99, kind: 'refuse' } });
  await connected();
  // A refusal fails at once, so `tryAllTransports` moves on to polling within the same attempt.
  expect(getSocket().io.engine.transport.name).toBe('polling');
  await controlServer({ clear: true });
});

test('neither is one that never answers them, and polling gives way once it does', async () => {
  await registerTestAccount();
  await controlServer({ fault: { path: 'websocket', times: 99, kind: 'delay', ms: 60_000 } });
  const { io: manager } = getSocket();
  const patience = manager.timeout();
  // The faulty answer takes 60 seconds and the usual limit is 20, so half a second brings the
  // timeout quickly. Its handler then puts polling first for the next attempt.
  manager.timeout(500);
  await connected();
  manager.timeout(patience);
  expect(manager.engine.transport.name).toBe('polling');
  await controlServer({ clear: true });
  getSocket().disconnect();
  await connected();
  // The connection opens on polling and is upgraded afterwards, so the transport has to be polled
  // for after `connect`.
  await expect.poll(() => manager.engine.transport.name).toBe('websocket');
});

test('what one account says without a connection is not said in the name of the next one', async () => {
  const [author, first, second] = [
    await registerTestAccount(),
    await registerTestAccount(),
    await registerTestAccount(),
  ];
  const channel = await createTestChannel([author.id, first.id, second.id]);
  await addTestMessages(channel, author.id, ['hello']);
  await controlServer({ actAs: first.id });
  // Without a connection the library buffers this event. If `disconnectSocket` left it there, the
  // second account's connection would send it and that account's unread count would drop from 1.
  getSocket().emit('mark_read', { dialogId: channel });
  disconnectSocket();
  await controlServer({ actAs: second.id });
  await connected();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(await getDialogs()).toMatchObject([{ unreadCount: 1 }]);
});

test('whoever asks for the connection while it is being made does not break it', async () => {
  await registerTestAccount();
  const lost: string[] = [];
  getSocket().on('disconnect', (reason) => lost.push(reason));
  // The server has accepted by then, and this page has not heard of it yet.
  getSocket().io.once('packet', connectSocket);
  await connected();
  // Leaves time for a disconnection to arrive, since it would come only after `connect`.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(lost).toEqual([]);
});

test('each attempt to connect presents the token of that moment', () => {
  const presented = () => {
    let value: object | undefined;
    const { auth } = getSocket();
    if (typeof auth === 'function') {
      // The callback is called synchronously, so `value` is set before it is returned.
      auth((data) => {
        value = data;
      });
    }
    return value;
  };
  setSocketToken('token');
  expect(presented()).toEqual({ token: 'token' });
  setSocketToken(null);
  expect(presented()).toEqual({});
});
