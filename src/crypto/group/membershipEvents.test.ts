/*
 * Hands fifty joins to the handler without awaiting one in between, then counts how often the
 * group's signed history was read. Each call marks its event as the newest before its first await,
 * so just the last one goes on to reconcile.
 */
import { expect, test } from 'vitest';
import { createTestGroup } from '@/testing/conversations';
import { write } from '@/testing/groupMembers';
import { requestLog } from '@/testing/network';
import { actAs, registerPerson } from '@/testing/people';
import { handleGroupMembershipEvent } from './membershipEvents';

test('where many people come at once, a message does not wait until the server was asked about each', async () => {
  const [ali, bea] = [await registerPerson(), await registerPerson()];
  await actAs(ali);
  const dialogId = await createTestGroup([ali.userId, bea.userId]);
  await write(ali, dialogId, 'hello');
  // Drops what the setup has asked, which would count otherwise.
  requestLog.length = 0;
  const newcomers = Array.from({ length: 50 }, (_, i) => 1000 + i);
  const events = newcomers.map((affectedUserId) =>
    handleGroupMembershipEvent(ali.userId, { dialogId, action: 'joined', affectedUserId }),
  );
  await Promise.all(events);
  const state = `GET /api/e2ee/groups/${dialogId}/state`;
  expect(requestLog.filter((line) => line === state)).toHaveLength(1);
});
