import { Device, expect, test } from './device.ts';
import { fillSignIn, keepRecoveryKey, signIn } from './signIn.ts';

test('two people stay in touch through bad networks, closed pages and new keys', async ({
  join,
  openBrowser,
}) => {
  test.setTimeout(240_000);
  const [mina, sara] = await Promise.all([join('mina'), join('sara')]);
  const dialog = await mina.device.app.writeTo('sara');
  await sara.device.app.openConversation(dialog);
  const said: string[] = [];
  const everybodyReads = async (devices: Device[], ...more: string[]) => {
    said.push(...more);
    for (const { messages } of devices) await expect(messages).toHaveText(said);
  };
  const bothRead = (...more: string[]) => everybodyReads([mina.device, sara.device], ...more);
  const setOffline = (isOffline: boolean, ...devices: Device[]) =>
    Promise.all(devices.map(({ page }) => page.context().setOffline(isOffline)));

  await mina.device.app.send('Are you there?');
  await sara.device.app.send('Yes');
  await bothRead('mina: Are you there?', 'sara: Yes');

  await test.step('one of them is offline, then both', async () => {
    await setOffline(true, sara.device);
    await mina.device.app.send('Hello?');
    await setOffline(false, sara.device);
    await bothRead('mina: Hello?');

    await setOffline(true, mina.device, sara.device);
    await mina.device.app.send('In the tunnel');
    await expect(mina.device.messages).toHaveText([...said, 'mina: In the tunnel']);
    await setOffline(false, mina.device);
    await sara.device.app.send('In the lift');
    await setOffline(false, sara.device);
    await bothRead('mina: In the tunnel', 'sara: In the lift');
  });

  await test.step('in two tabs', async () => {
    const tab = await mina.device.openTab();
    await tab.app.openConversation(dialog);
    await Promise.all([tab.app.send('From the left'), sara.device.app.send('Where are you?')]);
    await expect(tab.messages).toHaveCount(said.length + 2);
    said.push(...(await sara.device.messages.allInnerTexts()).slice(said.length));
    await mina.device.app.send('From the right');
    await everybodyReads([mina.device, tab, sara.device], 'mina: From the right');
    await tab.page.close();
  });

  await test.step('a page is closed before its message could leave', async () => {
    await setOffline(true, mina.device);
    await mina.device.app.send('My battery is');
    const { page } = mina.device;
    const next = await page.context().newPage();
    await page.close();
    await setOffline(false, mina.device);
    await next.goto('/chat');
    mina.device = new Device(next);
    await mina.device.app.openConversation(dialog);
    await bothRead('mina: My battery is');
  });

  await test.step('one of them changes the password', async () => {
    await sara.device.app.changePassword({
      username: 'sara',
      currentPassword: sara.account.password,
      newPassword: 'a better one 34',
    });
    await mina.device.app.send('Still you?');
    // That ends every session; the keys stay on the device.
    await fillSignIn(sara.device.page, 'sara', 'a better one 34');
    await expect(sara.device.page).toHaveURL(/\/chat/);
    await sara.device.app.openConversation(dialog);
    await sara.device.app.send('Still me');
    await bothRead('mina: Still you?', 'sara: Still me');
  });

  await test.step('one of them loses everything and starts with new keys', async () => {
    const page = await openBrowser();
    await signIn(page, { ...sara.account, password: 'a better one 34' });
    await page.getByRole('button', { name: /Lost your recovery key/ }).click();
    await page.getByLabel('Type RESET to confirm').fill('reset');
    await page.getByRole('button', { name: 'Create new keys' }).click();
    await keepRecoveryKey(page);
    const device = new Device(page);
    await device.app.openConversation(dialog);
    // What was written for the lost keys stays unreadable here, and as it was on the other side.
    await expect(device.messages).toHaveText(
      said.map((line) => line.replace(/: .*/, ': (locked)')),
    );
    await expect(mina.device.messages).toHaveText(said);

    await mina.device.page.getByRole('button', { name: 'Compare new code' }).click();
    await page.getByRole('button', { name: 'Verify encryption' }).click();
    const code = mina.device.page.getByText(/^(\d{5} ){11}\d{5}$/);
    await expect(page.getByText(await code.innerText())).toBeVisible();
    await page.getByRole('button', { name: 'I compared the codes — they match' }).click();
    await mina.device.page.getByRole('button', { name: 'Codes match — reconnect' }).click();
    await expect(mina.device.page.getByText('Reconnected to sara')).toBeVisible();
    await mina.device.app.send('New phone?');
    await device.app.send('In the sea');
    await expect(device.messages.last()).toHaveText('sara: In the sea');
    await everybodyReads([mina.device], 'mina: New phone?', 'sara: In the sea');
    // The lost phone has the old keys, with which nobody should write any more.
    const lostPhone = sara.device.page;
    await expect(lostPhone.getByRole('dialog', { name: 'Restore your encryption' })).toBeVisible();
  });
});
