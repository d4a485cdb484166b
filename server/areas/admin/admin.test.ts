/*
 * Exercises the administration endpoints through the client's own API functions, so that routes,
 * permission checks and stored rows are tested together. Requests go out as one current account:
 * `actAs` switches it, and registering an account makes the new one current, so the order of these
 * calls decides who is asking. Before each test a new world is entered and `olga` becomes its
 * owner, whom `promote` uses to hand out permissions.
 */
import { beforeEach, expect, test } from 'vitest';
import { loginWithPassword } from '@/account/accountApi';
import { apiDelete, apiGet, apiPost } from '@/api/client';
import type {
  AdminPermission,
  AdminRoster,
  AuditEntry,
  MemberDetailRecord,
  MemberListPage,
} from '@/contract/admin';
import type { ServerUser } from '@/contract/users';
import { connectTestSocket, createTestGroup } from '@/testing/conversations';
import { registerTestAccount, testPassword } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

let owner: ServerUser;

const actAs = ({ id }: { id: number }) => controlServer({ actAs: id });
const members = (query = '') => apiGet<MemberListPage>(`/api/admin/members${query}`);

/**
 * Leaves the owner as the acting account, so a test has to call `actAs` again before it makes a
 * request as the promoted one.
 */
async function promote({ id: userId }: ServerUser, permissions: AdminPermission[]): Promise<void> {
  await actAs(owner);
  await apiPost('/api/admin/admins', { userId, permissions });
}

beforeEach(async () => {
  enterFreshWorld();
  owner = await registerTestAccount({ username: 'olga', platformRole: 'owner' });
});

test('each permission opens its own area, and only an owner hands them out', async () => {
  const [ali, bea] = [
    await registerTestAccount({ username: 'ali' }),
    await registerTestAccount({ username: 'bea', displayName: 'Beatrice' }),
  ];
  const areas: Partial<Record<AdminPermission, string>> = {
    'members.view': '/api/admin/members',
    'admins.manage': '/api/admin/admins',
    'ai.configure': '/api/admin/ai-access',
    'audit.view': '/api/admin/audit',
  };
  await expect(apiGet('/api/admin/me')).rejects.toMatchObject({ status: 403 });
  // Each round replaces ali's permissions instead of adding to them. In the round for
  // 'audit.view', the audit path must answer and the other three must refuse with 403.
  for (const held of Object.keys(areas) as AdminPermission[]) {
    await promote(ali, [held]);
    await actAs(ali);
    expect(await apiGet('/api/admin/me')).toMatchObject({ role: 'admin', permissions: [held] });
    for (const [permission, path] of Object.entries(areas)) {
      // The second argument of `expect` names the permission held in this round if the check
      // fails.
      if (permission === held) await apiGet(path);
      else await expect(apiGet(path), held).rejects.toMatchObject({ status: 403 });
    }
  }
  const theft = apiPost('/api/admin/admins', { userId: ali.id, permissions: ['members.delete'] });
  await expect(theft).rejects.toMatchObject({ status: 403 });

  await actAs(owner);
  const { admins } = await apiGet<AdminRoster>('/api/admin/admins');
  // The owner comes first whatever the ids are, and bea is missing because she has no staff role.
  expect(admins.map(({ username }) => username)).toEqual(['olga', 'ali']);
  await apiDelete(`/api/admin/admins/${ali.id}`);
  expect(await members('?q=beatr&limit=25')).toMatchObject({ total: 1, members: [{ id: bea.id }] });
  // Sorted by id the accounts are olga, ali and bea, so skipping two leaves bea, while `total`
  // still counts all three.
  expect(await members('?limit=2&offset=2')).toMatchObject({ total: 3, members: [{ id: bea.id }] });
  await apiDelete(`/api/admin/ai-access/${bea.id}`);
  await actAs(bea);
  expect(await apiGet('/api/ai/status')).toMatchObject({ proGranted: false });
  await actAs(ali);
  await expect(apiGet('/api/admin/me')).rejects.toMatchObject({ status: 403 });
});

test('a ban ends every session and the next sign-in, until it is lifted', async () => {
  const [ali, bea] = [
    await registerTestAccount({ username: 'ali' }),
    await registerTestAccount({ username: 'bea' }),
  ];
  const dialogId = await createTestGroup([ali.id], 'Hikers');
  await promote(ali, ['members.view', 'members.moderate']);
  const socket = await connectTestSocket(bea.id);
  // Listens before the ban is sent, since a disconnect that came earlier than the listener would
  // be missed and `closed` would never resolve.
  const closed = new Promise((resolve) => socket.once('disconnect', resolve));
  await actAs(ali);
  await apiPost(`/api/chat/groups/${dialogId}/members`, { username: 'bea' });
  const path = `/api/admin/members/${bea.id}`;
  const ban = (confirmUsername: string) =>
    apiPost(`${path}/ban`, { confirmUsername, reason: 'Spam' });
  // The confirmation is compared exactly, so 'Bea' does not stand for 'bea'.
  await expect(ban('Bea')).rejects.toMatchObject({ status: 400 });
  const owners = apiPost(`/api/admin/members/${owner.id}/ban`, { confirmUsername: 'olga' });
  await expect(owners).rejects.toMatchObject({ status: 403 });
  await controlServer({ moveClock: 3_600_000 });
  // Connected for an hour, and still there.
  const [seen] = (await members('?q=bea')).members;
  // The server's clock is now 3,600 seconds ahead of this one, and the bound leaves 100 seconds of
  // slack. A missing time would parse to NaN and fail the check.
  expect(Date.parse(seen?.lastSeenAt ?? '')).toBeGreaterThan(Date.now() + 3_500_000);
  // The name is right this time, but ali's proof of identity has aged by the same hour. Acting as
  // ali again renews it, and the identical request passes.
  await expect(ban('bea')).rejects.toMatchObject({ serverCode: 'REAUTH_REQUIRED' });
  await actAs(ali);
  await ban('bea');
  await closed;
  const detail = await apiGet<MemberDetailRecord>(path);
  expect(detail).toMatchObject({
    member: { banReason: 'Spam', bannedAt: expect.any(String), dialogCount: 1 },
    membershipHistory: [{ event: 'added', dialogTitle: 'Hikers', actorUsername: 'ali' }],
  });
  await expect(loginWithPassword('bea', testPassword)).rejects.toMatchObject({ status: 403 });
  await apiDelete(`${path}/ban`, { confirmUsername: 'bea' });
  // Ali may view and moderate members but was not granted 'members.delete', so the deletion is
  // left to the owner further down.
  await expect(apiDelete(path, { confirmUsername: 'bea' })).rejects.toMatchObject({ status: 403 });
  await loginWithPassword('bea', testPassword);

  await actAs(ali);
  await apiDelete(`/api/chat/dialogs/${dialogId}`, { scope: 'everyone' });
  expect((await apiGet<MemberDetailRecord>(path)).membershipHistory).toEqual([]);
  await actAs(owner);
  await apiDelete(path, { confirmUsername: 'bea' });
  await expect(apiGet(path)).rejects.toMatchObject({ status: 404 });
  // Promoting ali was written to the log as well, but it is the oldest of four entries and falls
  // outside the limit of three. The refused bans left no entry.
  const { entries } = await apiGet<{ entries: AuditEntry[] }>('/api/admin/audit?limit=3');
  expect(entries.map(({ action, actor_username }) => [actor_username, action])).toEqual([
    ['olga', 'member.delete'],
    ['ali', 'member.unban'],
    ['ali', 'member.ban'],
  ]);
});

test('the first account runs the server, and somebody always does', async () => {
  // Drops the world in which `olga` was registered, so that ali is the first account of this one.
  enterFreshWorld();
  const [ali, bea] = [
    await registerTestAccount({ platformRole: 'owner' }),
    await registerTestAccount(),
  ];
  await controlServer({ deleteAccount: ali.id });
  await actAs(bea);
  // Bea registered without a role, so she can hold this one only by having taken it over when the
  // sole owner was deleted.
  expect(await apiGet('/api/admin/me')).toMatchObject({ role: 'owner' });
});
