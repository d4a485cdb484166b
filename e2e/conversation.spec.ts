/*
 * Follows one conversation through lost networks, a second tab, a closed page, a changed password
 * and replaced keys. The list of expected lines grows from step to step, and after most changes
 * whole transcripts are compared with it, so a lost, doubled or misplaced message fails the test
 * even if it was written much earlier. The steps depend on their order: each one relies on the
 * lines, the password and the devices the earlier ones left.
 */
import type { Page } from '@playwright/test';
import { Device, expect, test } from './device.ts';
import { inEnglish } from './language.ts';
import { fillSignIn, keepRecoveryKey, signIn } from './signIn.ts';

test('two people stay in touch through bad networks, closed pages and new keys', async ({
  join,
  openBrowser,
}) => {
  test.setTimeout(240_000);
  const [mina, sara] = await Promise.all([join('mina'), join('sara')]);
  const said: string[] = [];
  // Adds the new lines first and then waits until each device shows the complete list. Called
  // without lines, it checks that nothing has changed. Names are part of each line, as in “sara:
  // Yes”.
  const everybodyReads = async (devices: Device[], ...more: string[]) => {
    said.push(...more);
    for (const device of devices) await expect.poll(() => device.read()).toEqual(said);
  };
  const bothRead = (...more: string[]) => everybodyReads([mina.device, sara.device], ...more);
  const setOffline = (isOffline: boolean, ...devices: Device[]) =>
    Promise.all(devices.map(({ page }) => page.context().setOffline(isOffline)));

  const dialogId = await mina.device.meet('sara');
  await mina.device.write('Are you there?');
  await sara.device.open('mina');
  await sara.device.write('Yes');
  await bothRead('mina: Are you there?', 'sara: Yes');

  await test.step('one of them is offline, then both', async () => {
    await setOffline(true, sara.device);
    await mina.device.write('Hello?');
    await setOffline(false, sara.device);
    await bothRead('mina: Hello?');

    await setOffline(true, mina.device, sara.device);
    await mina.device.write('In the tunnel');
    // The message has to appear while its writer is still offline; only then does her network come
    // back.
    await expect(mina.device.message('In the tunnel')).toBeVisible();
    await setOffline(false, mina.device);
    await sara.device.write('In the lift');
    await setOffline(false, sara.device);
    await bothRead('mina: In the tunnel', 'sara: In the lift');
  });

  await test.step('in two tabs', async () => {
    const tab = await mina.device.openTab();
    await tab.open('sara');
    // Both write at once, so the order isn't known beforehand. Five lines have been said by now:
    // both pages have to reach seven, the last two are taken from sara's page, and the next check
    // requires the same order everywhere.
    await Promise.all([tab.write('From the left'), sara.device.write('Where are you?')]);
    for (const { messages } of [tab, sara.device]) {
      await expect(messages).toHaveCount(said.length + 2);
    }
    said.push(...(await sara.device.read()).slice(said.length));
    await mina.device.write('From the right');
    await everybodyReads([mina.device, tab, sara.device], 'mina: From the right');
    await tab.page.close();
  });

  await test.step('a page is closed before its message could leave', async () => {
    // Without a network the page could not load the operation any more.
    await mina.device.app.unsentText(dialogId);
    await setOffline(true, mina.device);
    await mina.device.write('My battery is');
    expect(await mina.device.app.unsentText(dialogId)).toBe('');
    const { page } = mina.device;
    // The new page is opened in the same context, which keeps the stored data, but it loads the
    // app only after the old page is closed and the network is back. The message can therefore be
    // sent only from what was stored.
    const next = await page.context().newPage();
    await page.close();
    await setOffline(false, mina.device);
    await next.goto('/chat');
    // Later steps reach her through this field, and the old device points to a closed page.
    mina.device = new Device(next, inEnglish, 'mina');
    await mina.device.open('sara');
    await bothRead('mina: My battery is');
  });

  await test.step('one of them changes the password', async () => {
    await sara.device.changePassword(sara.account.password, 'a better one 34');
    // Written while sara has yet to sign in again, so it has to be waiting for her and be readable
    // with the keys she kept.
    await mina.device.write('Still you?');
    // That ends every session; the keys stay on the device.
    await fillSignIn(sara.device.page, 'sara', 'a better one 34');
    await sara.device.open('mina');
    await sara.device.write('Still me');
    await bothRead('mina: Still you?', 'sara: Still me');
  });

  await test.step('one of them loses everything and starts with new keys', async () => {
    // Used for the new browser and later for the lost phone. Small letters are enough for the
    // confirmation.
    const startOver = async (on: Page) => {
      await on.getByRole('button', { name: /Lost your recovery key/ }).click();
      await on.getByLabel('Type RESET to confirm').fill('reset');
      await on.getByRole('button', { name: 'Create new keys' }).click();
    };
    const page = await openBrowser();
    await signIn(page, { ...sara.account, password: 'a better one 34' });
    await startOver(page);
    await keepRecoveryKey(page);
    const device = new Device(page, inEnglish, 'sara');
    await device.open('mina');
    // What was written for the lost keys stays unreadable here, and as it was on the other side.
    const lost = (line: string) =>
      line.replace(/: .*/, ': This older message is unavailable on this device');
    await expect.poll(() => device.read()).toEqual(said.map(lost));
    await everybodyReads([mina.device]);

    // Mina is asked to compare because sara's keys have changed. Both sides confirm before
    // anything new is written.
    await mina.device.page.getByRole('button', { name: 'Compare new code' }).click();
    await device.chooseOption('Verify encryption');
    // Twelve groups of five digits. The code is read from mina's page and has to appear
    // identically on sara's.
    const code = mina.device.page.getByText(/^(\d{5} ){11}\d{5}$/);
    await expect(page.getByText(await code.innerText())).toBeVisible();
    await page.getByRole('button', { name: 'I compared the codes — they match' }).click();
    await device.button('Close').click();
    await mina.device.page.getByRole('button', { name: 'Codes match — reconnect' }).click();
    await expect(mina.device.page.getByText('Reconnected to sara')).toBeVisible();
    await mina.device.write('New phone?');
    await device.write('In the sea');
    await expect(device.message('In the sea')).toBeVisible();
    // Only mina can be compared with the full list, since the new device can't read the older
    // lines.
    await everybodyReads([mina.device], 'mina: New phone?', 'sara: In the sea');
    // The lost phone has the old keys, with which nobody should write any more.
    const lostPhone = sara.device.page;
    await expect(lostPhone.getByRole('dialog', { name: 'Restore your encryption' })).toBeVisible();
    // Nor does it go on as if nothing had ever been written, when it gets keys of its own.
    await startOver(lostPhone);
    await lostPhone.getByRole('button', { name: /^Create new keys anyway/ }).click();
    await keepRecoveryKey(lostPhone);
    // The list now includes the two lines written after the change of keys, and the lost phone
    // can't read those either.
    await expect.poll(() => sara.device.read()).toEqual(said.map(lost));
  });
});
