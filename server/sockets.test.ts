/*
 * Connects real socket.io clients to the test server and checks who gets in, what ends a
 * connection and whom an event reaches. `connect` uses the session of the moment, so the order of
 * signing in and connecting decides whose socket it is.
 */
import { io, type Socket } from 'socket.io-client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { updatePreferences } from '@/preferences/preferencesApi';
import { logoutRequest } from '@/session/finishSignOut';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

const opened: Socket[] = [];

beforeEach(enterFreshWorld);
afterEach(() => {
  // `splice(0)` empties the shared list while handing over its sockets, so the next test starts
  // with none.
  for (const socket of opened.splice(0)) socket.disconnect();
});

/** Connects with the session that this browser has at the moment. */
async function connect(transport: 'websocket' | 'polling' = 'websocket'): Promise<Socket> {
  // A single transport rules out a fallback to the other one, and `forceNew` keeps calls from
  // sharing a connection.
  const socket = io({ path: '/socket.io', transports: [transport], forceNew: true });
  opened.push(socket);
  await new Promise<void>((resolve, reject) => {
    socket.once('connect', resolve);
    socket.once('connect_error', reject);
  });
  return socket;
}

test.each(['websocket', 'polling'] as const)('%s needs a session', async (transport) => {
  await expect(connect(transport)).rejects.toThrow('Please sign in.');
  await registerTestAccount();
  expect((await connect(transport)).connected).toBe(true);
});

test('a connection ends with its own session only', async () => {
  const { id } = await registerTestAccount();
  const elsewhere = await connect();
  await controlServer({ actAs: id });
  const here = await connect();
  // Listens before signing out, since the disconnect may arrive before the request returns.
  const reason = new Promise((resolve) => here.once('disconnect', resolve));
  await logoutRequest();
  expect(await reason).toBe('io server disconnect');
  expect(elsewhere.connected).toBe(true);
});

test('a change reaches the other devices of the account, and nobody else', async () => {
  const { id } = await registerTestAccount();
  const device = await connect();
  await registerTestAccount();
  const stranger = await connect();
  const heard = vi.fn();
  stranger.on('sync_event', heard);
  await controlServer({ actAs: id });
  const event = new Promise((resolve) => device.once('sync_event', resolve));
  await updatePreferences({ chat: { enterSends: false } });
  // Awaited first, so that the stranger's silence is checked only once the event has gone out.
  expect(await event).toMatchObject({ entityType: 'user', entityId: id });
  expect(heard).not.toHaveBeenCalled();
});

test('a dropped connection comes back by itself', async () => {
  await registerTestAccount();
  const socket = await connect();
  // Added after the first connect, so only a reconnection can resolve it.
  const back = new Promise((resolve) => socket.once('connect', () => resolve(true)));
  await controlServer({ dropSockets: true });
  expect(await back).toBe(true);
});
