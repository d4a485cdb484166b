/*
 * Checks what the staff record says for an owner, for admins with and without grants, and for a
 * plain user. Registering makes the new account the caller, so `record` reads as whoever was
 * registered last.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiGet } from '@/api/client';
import { registerTestAccount } from '@/testing/people';
import { enterFreshWorld } from '@/testing/world';

beforeEach(enterFreshWorld);

test('an owner may do everything, an admin what was granted, and others are no staff', async () => {
  const record = () => apiGet('/api/admin/me');
  await registerTestAccount({ platformRole: 'owner' });
  // Names two permissions as a sample, so the check still holds when others are added.
  const all = expect.arrayContaining(['ai.use', 'members.delete']);
  expect(await record()).toMatchObject({ role: 'owner', permissions: all });
  await registerTestAccount({ platformRole: 'admin' });
  expect(await record()).toMatchObject({
    role: 'admin',
    permissions: [],
    availablePermissions: all,
  });
  await registerTestAccount({ platformRole: 'admin', staffPermissions: ['ai.use'] });
  expect(await record()).toMatchObject({ permissions: ['ai.use'] });
  await registerTestAccount();
  await expect(record()).rejects.toMatchObject({ status: 403 });
});
