/*
 * Drives the admin panel in a browser against a test server whose faults, clock and acting account
 * are set through controlServer. Each test begins in a fresh world with the owner olga, adds the
 * accounts it needs, lets the owner act again and then mounts the panel. Calls made straight to
 * adminApi play the part of another browser or read what the server really holds, so that the
 * screen is not its own witness.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { loginWithPassword } from '@/account/accountApi';
import { queryClient } from '@/api/queryClient';
import type { AdminPermission } from '@/contract/admin';
import { type ServerUser, toCurrentUser } from '@/contract/users';
import { sendPageEvent } from '@/lib/pageEvents';
import { useAuthStore } from '@/session/authStore';
import { holdRequests, requestLog } from '@/testing/network';
import { registerTestAccount, testPassword } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';
import { ToastStack } from '@/ui/overlays/ToastStack';
import { AdminPanel } from './AdminPanel';
import { adminApi } from './adminApi';
import { changePermissions } from './roles/changePermissions';

let owner: ServerUser;

// The world has to be renewed first, or the owner would be registered in the one about to be left.
beforeEach(async () => {
  enterFreshWorld();
  owner = await registerTestAccount({ username: 'olga', platformRole: 'owner' });
});

/**
 * Sets who the server takes the requests to come from. The session in the page is set apart from
 * it, in show.
 */
const actAs = ({ id }: ServerUser) => controlServer({ actAs: id });
const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();

/**
 * The default is read at each call, so it is the owner of the current test. The session is set
 * before rendering because the panel asks for the staff record as soon as it mounts. The toasts
 * are mounted too, so that a test can look for messages of failure.
 */
function show(user = owner) {
  useAuthStore.getState().setAuthenticated(toCurrentUser(user));
  return render(
    <QueryClientProvider client={queryClient}>
      <ToastStack />
      <AdminPanel />
    </QueryClientProvider>,
  );
}

async function addAdmin(...staffPermissions: AdminPermission[]): Promise<ServerUser> {
  const admin = await registerTestAccount({
    username: 'ali',
    platformRole: 'admin',
    staffPermissions,
  });
  // Registering makes the new account the acting one, so the owner has to be put back afterwards.
  await actAs(owner);
  return admin;
}

async function permissionsOf({ id }: ServerUser): Promise<AdminPermission[]> {
  return (await adminApi.getMember(id)).member.permissions;
}

test('a change of permissions undoes none that was made since the page was opened', async () => {
  const ali = await addAdmin('members.view', 'members.delete');
  await show();
  await page.getByRole('tab', { name: 'Roles' }).click();
  const audit = page.getByRole('switch', { name: 'View audit log for ali' });
  await expect.element(audit).toBeEnabled();
  // Another owner, in another browser.
  await adminApi.setAdminPermissions(ali.id, ['members.view']);
  await audit.click();
  await expect.element(audit).toBeChecked();
  expect(await permissionsOf(ali)).toEqual(['members.view', 'audit.view']);

  // Both start from members.view and audit.view. If each read that list before the other had
  // written, the later write would undo the earlier one; one after the other they leave
  // members.view and ai.use.
  await Promise.all([
    changePermissions(ali.id, { 'ai.use': true }),
    changePermissions(ali.id, { 'audit.view': false }),
  ]);
  expect(await permissionsOf(ali)).toEqual(['members.view', 'ai.use']);

  await page.getByRole('tab', { name: 'Members' }).click();
  await press(/^ali/);
  await page.getByRole('switch', { name: 'Use Osmire AI' }).click();
  // The form was opened when ali held members.view and ai.use, and its one change is to switch
  // ai.use off. Applied to the new list, that leaves content.moderate; members.view must not
  // return from the form's older picture.
  await adminApi.setAdminPermissions(ali.id, ['ai.use', 'content.moderate']);
  await press('Save permissions');
  await expect.poll(() => permissionsOf(ali)).toEqual(['content.moderate']);

  // Taking a permission from somebody who is no longer an admin has to end without an error and
  // must not make an admin of them again.
  await adminApi.revokeAdmin(ali.id);
  await changePermissions(ali.id, { 'content.moderate': false });
  expect((await adminApi.getMember(ali.id)).member.role).toBe('user');
});

test('what one owner has switched is not done in the name of the next', async () => {
  const ali = await addAdmin('members.view');
  const next = await registerTestAccount({ username: 'omid', platformRole: 'owner' });
  const { setAuthenticated } = useAuthStore.getState();
  setAuthenticated(toCurrentUser(owner));
  // Holds the change back at its request to the server, so that the session can pass to the next
  // owner while it is under way.
  const release = holdRequests('/api/admin/admins');
  const change = changePermissions(ali.id, { 'audit.view': true });
  setAuthenticated(toCurrentUser(next));
  release();
  // The change was begun as olga. It has to fail rather than go on with the session of omid, and
  // ali keeps the old list.
  await expect(change).rejects.toMatchObject({ code: 'ACCOUNT_CHANGED' });
  expect(await permissionsOf(ali)).toEqual(['members.view']);
});

test('only a refusal means that somebody is no staff; everything else can be tried again', async () => {
  // Because the fault strikes once, the next request to the same path succeeds and a retry can be
  // seen to work.
  const breakOnce = (path: string) =>
    controlServer({ fault: { path, times: 1, kind: 'refuse', status: 503 } });
  const failed = page.getByText('This could not be loaded.');
  await breakOnce('/api/admin/me');
  const { unmount } = await show();
  await expect.element(failed).toBeVisible();
  // The console opens on Members as soon as the retry succeeds, so that tab's request must be set
  // to fail beforehand. This is why Members has an empty path in the list below: its fault is
  // already spent.
  await breakOnce('/api/admin/members');
  await press('Try again');
  for (const [tab, path, shown] of [
    ['Members', '', 'Member directory'],
    ['Roles', '/api/admin/admins', 'Owners hold every capability and cannot be edited here.'],
    ['Osmire AI Pro', '/api/admin/ai-access', 'olga'],
    ['Audit log', '/api/admin/audit', 'Nothing has been recorded yet.'],
  ] as const) {
    if (path !== '') await breakOnce(path);
    await page.getByRole('tab', { name: tab }).click();
    await expect.element(failed).toBeVisible();
    // A failed request must not read like a search without results.
    await expect.element(page.getByText('No accounts match that search.')).not.toBeInTheDocument();
    // What was missing for want of a connection comes with the next one.
    if (tab === 'Roles') sendPageEvent('osmire:connected');
    else await press('Try again');
    await expect.element(failed).not.toBeInTheDocument();
    await expect.element(page.getByText(shown).first()).toBeVisible();
  }
  await unmount();
  // The plain account is registered last and so is the one acting; the server refuses it the staff
  // record.
  await show(await registerTestAccount());
  await expect
    .element(page.getByText('This area is only available to platform staff.'))
    .toBeVisible();
});

test('what was done although its answer was lost is not shown as undone', async () => {
  const ali = await addAdmin('members.view', 'audit.view');
  // The server does the work, but its answer never reaches the page.
  const loseAnswer = (method: string, path: string) =>
    controlServer({ fault: { method, path, times: 1, kind: 'lose-answer' } });
  await show();
  await page.getByRole('tab', { name: 'Roles' }).click();
  const audit = page.getByRole('switch', { name: 'View audit log for ali' });
  await expect.element(audit).toBeChecked();
  await loseAnswer('POST', '/api/admin/admins');
  await audit.click();
  // The request is repeated by itself. It carries the whole list of permissions, so doing it twice
  // ends in the same state, and no failure is reported.
  await expect.element(audit).not.toBeChecked();
  await expect.element(audit).toBeEnabled();
  expect(page.getByText('Could not update permissions').elements()).toEqual([]);

  await page.getByRole('tab', { name: 'Members' }).click();
  await press(/^ali/);
  await press('Delete account and content');
  await loseAnswer('DELETE', `/api/admin/members/${ali.id}`);
  await userEvent.keyboard('ali{Enter}');
  // A deletion is not repeated by itself: the first try ends in an error and frees the button. The
  // form ignores a submit while busy, hence the wait. The second Enter meets a 404, which counts
  // as deleted.
  await expect.element(page.getByRole('button', { name: 'Confirm action' })).toBeEnabled();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('@ali and their server content were deleted.')).toBeVisible();
});

test('every account is on one page of the directory, and a search begins at the first', async () => {
  // With olga this makes 26 accounts at 25 to a page: olga and member_2 to member_25 on the first,
  // member_26 alone on the second.
  for (let n = 2; n <= 26; n += 1) await registerTestAccount({ username: `member_${n}` });
  await actAs(owner);
  await show();
  await expect.element(page.getByText('26 accounts')).toBeVisible();
  await expect.element(page.getByText('Page 1 of 2')).toBeVisible();
  const rows = page.getByRole('listitem');
  await expect.element(rows.first()).toHaveTextContent('@olga');
  expect(rows.elements()).toHaveLength(25);
  await press('Next');
  await expect.element(page.getByText('@member_26')).toBeVisible();
  expect(rows.elements()).toHaveLength(1);
  // The search starts from page 2. Had the offset been kept, the single match would lie before it
  // and the page would be empty. The log must also show one request for the three keys typed, not
  // three.
  const before = requestLog.length;
  await page.getByRole('textbox', { name: 'Search member directory' }).click();
  await userEvent.keyboard('olg');
  await expect.element(page.getByText('1 account', { exact: true })).toBeVisible();
  await expect.element(rows.first()).toHaveTextContent('@olga');
  expect(requestLog.slice(before)).toEqual(['GET /api/admin/members']);
});

test('a ban waits for the exact name and, after a while, for the password', async () => {
  const bea = await registerTestAccount({ username: 'bea' });
  await actAs(owner);
  await show();
  // Moves the clock on so that the owner's sign-in no longer counts as fresh and the ban is
  // answered with a demand for the password.
  await controlServer({ moveClock: 3_600_000 });
  await press(/^bea/);
  await press('Ban member');
  const confirmation = page.getByRole('button', { name: 'Confirm action' });
  // Capitals count: 'Bea' is not 'bea', and the button stays disabled.
  await userEvent.keyboard('Bea');
  await expect.element(confirmation).toBeDisabled();
  await page.getByRole('textbox', { name: 'Confirm username' }).fill('bea');
  await page.getByRole('textbox', { name: 'Ban reason (optional)' }).fill('<b>Spam</b>');
  await confirmation.click();
  const dialog = page.getByRole('dialog', { name: 'Confirm account action' });
  await dialog.getByLabelText('Password', { exact: true }).fill(testPassword);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText(/^@bea is banned/)).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(page.getByText('<b>Spam</b>')).toBeVisible();
  await expect(loginWithPassword('bea', testPassword)).rejects.toMatchObject({ status: 403 });

  // A real confirm box would halt the test. One call is expected over both steps, making bea an
  // admin and revoking it.
  const sure = vi.spyOn(window, 'confirm').mockReturnValue(true);
  await page.getByRole('switch', { name: 'View members' }).click();
  await press('Save permissions');
  await press('Revoke admin');
  await expect.element(page.getByText('@bea is no longer an admin')).toBeVisible();
  expect(sure).toHaveBeenCalledOnce();
  await press('Delete account and content');
  // No password is asked for this time, as it was verified a moment ago.
  await userEvent.keyboard('bea{Enter}');
  await expect.element(page.getByText('@bea and their server content were deleted.')).toBeVisible();
  await expect(adminApi.getMember(bea.id)).rejects.toMatchObject({ status: 404 });
});
