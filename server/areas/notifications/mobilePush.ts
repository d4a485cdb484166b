/*
 * Keeps the phones registered for push messages and answers the app's questions about push, though
 * nothing is sent from here. A row belongs to one user and one device, and a token is held by one
 * row at a time. Rows go when the device unregisters, when its token is registered again, or when
 * the account is deleted.
 */
import { type Api, answer, Refusal, readBody, requireUserId, textField } from '../../http.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';

interface PushDeviceRow {
  userId: number;
  deviceId: string;
  deviceLabel: string;
  token: string;
  appInstanceId: string;
}

const pushDevicesTable = defineTable<PushDeviceRow>('pushDevices');
/**
 * Registering the same device again for the same user therefore replaces its row instead of adding
 * one.
 */
const deviceKey = (userId: number, deviceId: string) => `${userId}:${deviceId}`;

/**
 * The user id is part of the key, so a device id alone cannot remove another user's registration.
 */
export function stopPush(world: World, userId: number, deviceId: string): void {
  world.table(pushDevicesTable).delete(deviceKey(userId, deviceId));
}

export function addMobilePushArea(api: Api): void {
  // Without a push service nothing can be delivered, and the app says so.
  api.get('/api/notifications/status', (call) => {
    requireUserId(call);
    return answer(call, { fcmConfigured: false });
  });

  api.post('/api/notifications/test', (call) => {
    requireUserId(call);
    // Signed-in callers always end here, in line with the status route above.
    throw new Refusal(503, 'Push notifications are not set up on this server.');
  });

  api.post('/api/notifications/mobile/register', async (call) => {
    const userId = requireUserId(call);
    const body = await readBody(call);
    if (body.provider !== 'fcm' || body.platform !== 'android') {
      throw new Refusal(400, 'This push service is not supported.');
    }
    // All texts are read before the table is touched, so an invalid field leaves the existing
    // registrations as they were.
    const device = {
      userId,
      deviceId: textField(body, 'deviceId', 200),
      deviceLabel: textField(body, 'deviceLabel', 200),
      token: textField(body, 'token', 4096),
      appInstanceId: textField(body, 'appInstanceId', 200),
    };
    const table = call.get('world').table(pushDevicesTable);
    // A phone that changes hands must not go on showing the messages of its last owner.
    table.deleteWhere((other) => other.token === device.token);
    // Must follow the deletion, which goes by token and would otherwise remove the new row too.
    table.set(deviceKey(userId, device.deviceId), device);
    return call.body(null, 204);
  });

  api.post('/api/notifications/mobile/unregister', async (call) => {
    const userId = requireUserId(call);
    const deviceId = textField(await readBody(call), 'deviceId', 200);
    stopPush(call.get('world'), userId, deviceId);
    return call.body(null, 204);
  });
}

// Registered once, when the module loads.
whenAccountDeleted((world, userId) =>
  world.table(pushDevicesTable).deleteWhere((device) => device.userId === userId),
);
