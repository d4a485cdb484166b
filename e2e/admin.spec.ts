/*
 * Plays an owner at work in the administration pages while bea has the app open in a second
 * browser. The one test seeds the accounts through the server, then bans, unbans, gives rights,
 * switches AI access and deletes through the interface. The steps share the two pages, the
 * conversation and the current language, so each starts where the one before it ended. The audit
 * log at the end is compared with their actions in reverse order: a step added, dropped or moved
 * changes the expected list.
 */
import { expect, test } from './device.ts';
import { inEnglish, inPersian } from './language.ts';
import { fillSignIn, keepRecoveryKey, signIn } from './signIn.ts';

const password = 'open sesame 12';

test('an owner finds one of a thousand accounts, stops it, shares out rights and reads all of it', async ({
  page,
  join,
  server,
}) => {
  test.setTimeout(300_000);
  const olga = { username: 'olga', password, platformRole: 'owner' } as const;
  const olgaId = await server.addAccount(olga);
  const bea = await join('bea');
  // With olga and bea these 998 make the 1000 accounts that the page must count below. Nothing is
  // awaited inside the callback, so the requests run side by side.
  const walkers = Array.from({ length: 998 }, (_, n) =>
    server.addAccount({ username: `walker_${n}`, password }),
  );
  await Promise.all(walkers);
  await signIn(page, olga);
  await keepRecoveryKey(page);
  const dialogId = await server.addConversation({
    type: 'direct',
    userIds: [olgaId, bea.userId],
  });
  const { page: herPage } = bea.device;
  await herPage.goto(`/chat/${dialogId}`);
  // A locator looks the message up anew at each use, so the same one serves again after bea has
  // been thrown out and has signed in once more.
  const message = herPage.getByRole('article', { name: /Meet me at the hut/ });
  await herPage.getByRole('textbox', { name: 'Message' }).fill('Meet me at the hut');
  await herPage.getByRole('button', { name: 'Send message' }).click();
  await expect(message).toBeVisible();

  // The helpers below read this variable when they are called. Giving it another value turns them
  // all to the other language without building them again.
  let say = inEnglish;
  const press = (name: string) =>
    page.getByRole('button', { name: say(name), exact: true }).press('Enter');
  const openTab = (name: string) => page.getByRole('tab', { name: say(name) }).press('Enter');
  const find = async (username: string) => {
    await page.getByRole('textbox', { name: say('Search member directory') }).fill(username);
    const found = page.getByRole('listitem').filter({ hasText: '@' });
    // Waits until the search has narrowed the list to one row. The name must therefore fit a
    // single account: walker_500 does, since the numbers end at 997.
    await expect(found).toHaveCount(1);
    await found.getByRole('button').press('Enter');
  };
  const confirmFor = async (username: string) => {
    // The field for the name has the focus.
    await page.keyboard.type(username);
    await page.keyboard.press('Enter');
  };

  await test.step('by keyboard, she bans somebody whose app is open', async () => {
    await page.goto('/settings/admin');
    await expect(page.getByText('1000 accounts')).toBeVisible();
    await find('bea');
    await press('Ban member');
    await page.getByRole('textbox', { name: 'Ban reason (optional)' }).fill('Sells watches');
    // Filling in the reason has taken the focus away, and confirmFor types wherever the focus is.
    // The later confirmations have no such detour.
    await page.getByRole('textbox', { name: 'Confirm username' }).focus();
    await confirmFor('bea');
    // Bea does nothing herself: the ban has to reach her open page within five seconds.
    await expect(herPage).toHaveURL(/\/login/, { timeout: 5000 });
    await expect(page.getByText('Sells watches')).toBeVisible();
    await fillSignIn(herPage, 'bea', bea.account.password);
    await expect(herPage.getByText('This account has been suspended.').last()).toBeVisible();
    // The reason is for administrators. This is checked after the suspension notice is visible,
    // because a count of zero would also hold on a page that has not answered yet.
    await expect(herPage.getByText('Sells watches')).toHaveCount(0);
  });

  await test.step('once the ban is lifted, everything is there again', async () => {
    await press('Unban member');
    await confirmFor('bea');
    await expect(page.getByText('@bea can sign in again.')).toBeVisible();
    await fillSignIn(herPage, 'bea', bea.account.password);
    await expect(herPage).toHaveURL(/\/chat/);
    await herPage.goto(`/chat/${dialogId}`);
    await expect(message).toBeVisible();
  });

  await test.step('on her phone, in Persian, she goes on', async () => {
    await page.setViewportSize({ width: 390, height: 844 });
    await page.evaluate(() => localStorage.setItem('osmire.language', 'fa'));
    // The stored language takes effect when the page loads; the helpers have to change over
    // together with it.
    await page.reload();
    say = inPersian;
    await find('walker_500');
    for (const permission of ['View members', 'View audit log']) {
      await page.getByRole('switch', { name: say(permission) }).press('Enter');
    }
    // Two switches but one save, so the log gets a single admin.permissions row.
    await press('Save permissions');
    await expect(page.getByText(say('Administrative permissions'), { exact: true })).toBeVisible();

    await openTab('Osmire AI Pro');
    await page.getByRole('textbox', { name: say('Search AI access accounts') }).fill('walker_501');
    const access = page.getByRole('switch');
    // One switch left means that the search has been applied. The first press then takes access
    // away and the second gives it back, which the log shows as ai.revoke and ai.grant.
    await expect(access).toHaveCount(1);
    await access.press('Enter');
    await expect(access).not.toBeChecked();
    await access.press('Enter');
    await expect(access).toBeChecked();

    await openTab('Members');
    await find('walker_502');
    await press('Delete account and content');
    await confirmFor('walker_502');
    await expect(page.getByRole('status').filter({ hasText: 'walker_502' })).toBeVisible();
  });

  await openTab('Audit log');
  await expect(page.getByRole('listitem').filter({ hasText: '@olga' })).toHaveText(
    [
      'member.delete',
      'ai.grant',
      'ai.revoke',
      'admin.permissions',
      'member.unban',
      'member.ban',
    ].map((action) => new RegExp(`^${action} @olga .* → user \\d+`)),
  );
});
