import type { DeviceRegistration, E2eeDevice } from '../../../src/contract/encryption.ts';
import {
  type Api,
  answer,
  readBody,
  requireRecentProof,
  requireUserId,
  textField,
} from '../../http.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';
import { whenAccountDeleted } from '../users.ts';
import { keysOf } from './accountKeys.ts';
import { fromBase64, importP256Key, ML_KEM_KEY_BYTES } from './bytes.ts';

interface DeviceRow extends E2eeDevice {
  userId: number;
}

const devicesTable = defineTable<DeviceRow>('devices');
const byUser: Index<DeviceRow> = (device) => device.userId;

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
    const userId = requireUserId(call);
    const world = call.get('world');
    const body = await readBody<DeviceRegistration>(call);
    const deviceId = textField(body, 'deviceId', 200);
    importP256Key(body.publicKey);
    fromBase64(body.pqPublicKey, ML_KEM_KEY_BYTES);
    world.table(devicesTable).set(`${userId}:${deviceId}`, {
      userId,
      deviceId,
      label: textField(body, 'deviceLabel', 200),
      lastActiveAt: world.isoNow(),
      keyVersion: keysOf(world, userId).keyVersion,
    });
    return answer(call, {});
  });

  api.delete('/api/e2ee/devices/:deviceId', (call) => {
    const { userId } = requireRecentProof(call);
    call
      .get('world')
      .table(devicesTable)
      .delete(`${userId}:${call.req.param('deviceId')}`);
    return answer(call, {});
  });
}

whenAccountDeleted((world, userId) => {
  world.table(devicesTable).deleteWhere((device) => device.userId === userId);
});
