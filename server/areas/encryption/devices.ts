/*
 * Keeps the list of devices on which an account uses encryption, and ties each one to the session
 * that registered it. Registering checks the keys, notes the device on the session and then writes
 * the row. Removing deletes the row, ends the sessions on that device and stops its push messages.
 */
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
import { keysOf } from '../../rows/accountKeys.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { endSessionsOn, noteDevice } from '../../sessions.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';
import { stopPush } from '../notifications/mobilePush.ts';
import { fromBase64, importP256Key, ML_KEM_KEY_BYTES } from './bytes.ts';

interface DeviceRow extends E2eeDevice {
  userId: number;
}

const devicesTable = defineTable<DeviceRow>('devices');
const byUser: Index<DeviceRow> = (device) => device.userId;
/**
 * The account is part of the key, so two accounts may use the same device id without sharing a
 * row.
 */
const deviceKey = (userId: number, deviceId: string) => `${userId}:${deviceId}`;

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
    // The two keys are only checked for their form here. The results are dropped, and the row
    // below holds no key, just the account's key version at this moment.
    importP256Key(body.publicKey);
    fromBase64(body.pqPublicKey, ML_KEM_KEY_BYTES);
    // Removed while nobody knew of this session.
    if (!noteDevice(world, id, deviceId)) throw new Refusal(401, 'Please sign in.');
    // Registering the same device id again replaces its row, with a new label, time and key
    // version, instead of adding a second one.
    world.table(devicesTable).set(deviceKey(userId, deviceId), {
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
    const world = call.get('world');
    const deviceId = call.req.param('deviceId');
    // The key is built from the account of the session, so a device id that belongs to someone
    // else matches nothing here.
    world.table(devicesTable).delete(deviceKey(session.userId, deviceId));
    endSessionsOn(world, deviceId, session);
    stopPush(world, session.userId, deviceId);
    return answer(call, {});
  });
}

// Rows are keyed by account and device together, so they are found by their userId rather than
// deleted by a single key.
whenAccountDeleted((world, userId) => {
  world.table(devicesTable).deleteWhere((device) => device.userId === userId);
});
