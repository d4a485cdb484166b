import type { DeviceRegistration, E2eeDevice } from '../../../src/contract/encryption.ts';
import {
  type Api,
  answer,
  Refusal,
  readBody,
  requireRecentProof,
  requireSession,
  requireUserId,
  textField,
} from '../../http.ts';
import { endSession, endSessionsOfDevice, findSession, noteDevice } from '../../sessions.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';
import { stopPush } from '../accounts/mobilePush.ts';
import { whenAccountDeleted } from '../users.ts';
import { keysOf } from './accountKeys.ts';
import { fromBase64, importP256Key, ML_KEM_KEY_BYTES } from './bytes.ts';

interface DeviceRow extends E2eeDevice {
  userId: number;
}

const devicesTable = defineTable<DeviceRow>('devices');
const byUser: Index<DeviceRow> = (device) => device.userId;
const deviceKey = (userId: number, deviceId: string) => `${userId}:${deviceId}`;

/**
 * A device may have a session that it has not registered under, for one after it was offline at its start. That session
 * ends when the device comes back; whoever signs in there anew is welcome.
 */
const removalsTable = defineTable<{ userId: number; removedAt: number }>('removedDevices');

export function devicesOf(world: World, userId: number): readonly DeviceRow[] {
  return world.table(devicesTable).where(byUser, userId);
}

export function addDeviceRoutes(api: Api): void {
  api.get('/api/e2ee/devices', (call) => {
    const rows = devicesOf(call.get('world'), requireUserId(call));
    return answer<{ devices: E2eeDevice[] }>(call, {
      devices: rows.map(({ userId: _, ...device }) => device),
    });
  });

  api.post('/api/e2ee/devices', async (call) => {
    const { id, userId } = requireSession(call);
    const world = call.get('world');
    const body = await readBody<DeviceRegistration>(call);
    const deviceId = textField(body, 'deviceId', 200);
    importP256Key(body.publicKey);
    fromBase64(body.pqPublicKey, ML_KEM_KEY_BYTES);
    const key = deviceKey(userId, deviceId);
    // The body may have taken longer than the session lasted.
    const session = findSession(world, id);
    const removal = world.table(removalsTable).get(key);
    if (session === undefined || session.createdAt < (removal?.removedAt ?? 0)) {
      endSession(world, id);
      throw new Refusal(401, 'Please sign in.');
    }
    noteDevice(world, session, deviceId);
    world.table(devicesTable).set(key, {
      userId,
      deviceId,
      label: textField(body, 'deviceLabel', 200),
      lastActiveAt: world.isoNow(),
      keyVersion: keysOf(world, userId).keyVersion,
    });
    return answer(call, {});
  });

  api.delete('/api/e2ee/devices/:deviceId', (call) => {
    const session = requireRecentProof(call);
    const { userId } = session;
    const world = call.get('world');
    const deviceId = call.req.param('deviceId');
    const key = deviceKey(userId, deviceId);
    if (world.table(devicesTable).delete(key)) {
      world.table(removalsTable).set(key, { userId, removedAt: world.now() });
      endSessionsOfDevice(world, session, deviceId);
      stopPush(world, userId, deviceId);
    }
    return answer(call, {});
  });
}

whenAccountDeleted((world, userId) => {
  for (const table of [devicesTable, removalsTable]) {
    world.table<{ userId: number }>(table).deleteWhere((row) => row.userId === userId);
  }
});
