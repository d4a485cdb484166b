/*
 * Checks what the app does when something does not get through: the connection as a whole, the
 * code of single parts, or anything at all once the page has loaded. The first test makes its
 * accounts on the server and signs in through the form, while the others start from devices that
 * `join` has made ready. Each fault is set by the test itself, and where it is lifted again the
 * page has to recover without a reload.
 */
import { expect, test } from './device.ts';
import { keepRecoveryKey, signIn } from './signIn.ts';

test('the page tells of messages and of a lost connection, and catches up by itself', async ({
  page,
  context,
  server,
}) => {
  const password = 'open sesame 12';
  await server.addAccount({ username: 'bea', password, displayName: 'Bea' });
  await server.addAccount({ username: 'ada', password });
  // The server numbers accounts from 1 in the order they are added, so Bea has to be added before
  // Ada.
  const [bea, ada] = [1, 2];
  const dialogId = await server.addConversation({ type: 'channel', userIds: [bea, ada] });
  // Puts a message of Bea's straight into the server, so she needs no browser.
  const write = (content: string) =>
    server.addMessages({ dialogId, senderId: bea, messages: [{ content }] });
  // The function runs in the page, so the id is handed in as an argument. With nothing stored yet,
  // `Number(null)` gives 0.
  const cursor = () =>
    page.evaluate((id) => Number(localStorage.getItem(`osmire.sync.cursor.v1.${id}`)), ada);
  await signIn(page, { username: 'ada', password });
  await keepRecoveryKey(page);

  await write('Good morning');
  await page.getByRole('button', { name: 'Open Bea: Good morning' }).click();
  await expect(page).toHaveURL(`/chat/${dialogId}`);

  await context.setOffline(true);
  // Offline comes first, so that the page cannot connect again at once when the server ends the
  // open sockets.
  await server.dropSockets();
  await expect(page.getByText('No internet connection').first()).toBeVisible();
  // Read while the page is offline, so the value cannot include the message written next. Only
  // catching up can raise it.
  const before = await cursor();
  await write('Are you there?');
  await context.setOffline(false);
  await expect(page.getByText('Back online').first()).toBeVisible();
  await expect.poll(cursor).toBeGreaterThan(before);
});

test('a part of the app that the line did not let through comes with another try', async ({
  join,
}) => {
  const { device } = await join('mina');
  const { page } = device;
  await join('sara');
  await device.meet('sara');
  const openTogether = async () => {
    await page.getByRole('button', { name: 'Together in this chat' }).click();
    await page.getByRole('menuitem', { name: 'Shared memory' }).click();
  };
  // Matches the addresses of the scripts for three parts of the app. The route outlives the
  // reload, so the page starts without them.
  const parts = /ConversationPanels|MessageMenu|NoticedActions/;
  await page.route(parts, (route) => route.abort());
  await page.reload();
  const failure = page.getByText('This page could not be loaded');
  const tryAgain = page.getByRole('button', { name: 'Try again' });

  // Without what is noticed in it, a message can be read.
  const lost = page.waitForEvent('requestfailed');
  await device.write('Bring a lamp');
  // Waits until the blocked script has really failed, so that the message is opened in a page that
  // already lacks it.
  await lost;
  await device.message('Bring a lamp').press('Enter');
  await expect(failure).toBeVisible();
  // Nothing else is in the way of it.
  await device.write('And a rope');
  await tryAgain.click();
  await expect(device.message('Bring a lamp')).toBeVisible();

  await openTogether();
  await expect(failure).toBeVisible();
  // Takes the same pattern that `route` was given. The next try has to fetch the part afresh,
  // without a reload.
  await page.unroute(parts);
  await tryAgain.click();
  await expect(page.getByRole('dialog', { name: 'Shared memory' })).toBeVisible();
});

test('where no worker keeps the code of the app, people without network find what they turn to then', async ({
  join,
}) => {
  const [{ device }] = await Promise.all([join('mina'), join('sara')]);
  const { page } = device;
  const chooseInList = async (item: string) => {
    await device.button('Open account menu').click();
    await page.getByRole('menuitem', { name: item }).click();
  };
  await device.meet('sara');
  // From the next line on nothing can be loaded, so requests still on their way are left to finish
  // first.
  await page.waitForLoadState('networkidle');
  await page.context().setOffline(true);

  await device.button('Record voice or video message').click();
  await expect(device.button('Record voice message')).toBeVisible();
  await page.keyboard.press('Escape');
  await chooseInList('Direct Connect');
  await expect(device.dialog('Direct Connect')).toBeVisible();
  await page.keyboard.press('Escape');
  await device.write('No signal here');
  // Only the question is checked. Signing out is never confirmed.
  await chooseInList('Sign out');
  await expect(device.dialog('Sign out?')).toBeVisible();
});
