/*
 * Tests what removing a device does to the sessions that registered it. The first test watches
 * open sockets, the second a request that is still under way at the time of removal. Both act as
 * the same account again through controlServer before they remove the device, so that the removal
 * comes from another session than the removed one.
 */
import { io, type Socket } from 'socket.io-client';
import { beforeEach, expect, test } from 'vitest';
import { apiGet, apiPost } from '@/api/client';
import type { E2eeDevice } from '@/contract/encryption';
import { registerE2eeDevice, removeE2eeDevice } from '@/crypto/keyServer';
import { requestLog } from '@/testing/network';
import { registerTestAccount } from '@/testing/people';
import { createIdentity, createSigner } from '@/testing/signedKeys';
import { controlServer, enterFreshWorld } from '@/testing/world';

beforeEach(enterFreshWorld);

async function register(deviceId: string): Promise<void> {
  const { publicKey, pqPublicKey } = await createIdentity(await createSigner());
  await registerE2eeDevice({ deviceId, deviceLabel: deviceId, publicKey, pqPublicKey });
}

async function listDevices(): Promise<string[]> {
  const { devices } = await apiGet<{ devices: E2eeDevice[] }>('/api/e2ee/devices');
  return devices.map(({ deviceId }) => deviceId);
}

/** A socket of the session that this browser has, as the app opens it. */
async function connectHere(): Promise<Socket> {
  const socket = io({ path: '/socket.io', transports: ['websocket'], forceNew: true });
  await new Promise((resolve) => socket.once('connect', () => resolve(true)));
  return socket;
}

test('a removed device is signed out, and no other one', async () => {
  const { id } = await registerTestAccount();
  await register('phone');
  // Whoever has found it may call it otherwise by now.
  await register('tablet');
  // This session has registered as "phone" and then as "tablet". Removing "phone" must still end
  // it, although the later name is a different one.
  const phone = await connectHere();
  await controlServer({ actAs: id });
  // The second session knows only the name "tablet", so it has to survive the removal of "phone".
  await register('tablet');
  const tablet = await connectHere();
  await controlServer({ actAs: id });

  // Listening starts before the removal, or the event could pass unnoticed and the test would wait
  // in vain.
  const ended = new Promise((resolve) => phone.once('disconnect', resolve));
  await removeE2eeDevice('phone');
  expect(await ended).toBe('io server disconnect');
  expect(await listDevices()).toEqual(['tablet']);
  expect(tablet.connected).toBe(true);
  tablet.disconnect();
});

test('what a device was still writing when it was removed is not written', async () => {
  const { id } = await registerTestAccount();
  await register('phone');
  const path = '/api/chat/folders';
  await controlServer({ fault: { path, method: 'POST', kind: 'delay', ms: 500, times: 1 } });
  // The refusal is turned into its status at once, so the promise can be awaited later without an
  // unhandled rejection in between.
  const writing = apiPost(path, { type: 'custom', name: 'Late' }).catch(({ status }) => status);
  // Waits until the request is logged before the session changes, as it has to go out in the
  // session of the phone.
  await expect.poll(() => requestLog.at(-1)).toBe(`POST ${path}`);
  await controlServer({ actAs: id });
  await removeE2eeDevice('phone');
  expect(await writing).toBe(401);
  // Only the folder "all" is there, so the delayed "Late" was not stored.
  expect(await apiGet(path)).toMatchObject({ folders: [{ id: 'all' }] });
});
