/*
 * Follows two people through Direct Connect, one signed in with an English screen and one without
 * an account on a Persian phone. They link by codes, one writes, and then the account signs out.
 * The messages have to outlast this on the phone but not on the screen that was signed out.
 */
import { expect, test } from './device.ts';
import { linkDevices, messagesOf, writeNearby } from './directConnect.ts';
import { inPersian } from './language.ts';
import { signOut } from './signIn.ts';

test('somebody writes to a phone nearby that has no account, and takes the link along when leaving', async ({
  join,
  openBrowser,
}) => {
  const { device } = await join('mina');
  const mina = { page: device.page };
  const phone = {
    page: await openBrowser({ viewport: { width: 390, height: 844 } }),
    say: inPersian,
  };
  // Comes before the first `goto`, so the sign-in page is already in Persian.
  await phone.page.addInitScript(() => localStorage.setItem('osmire.language', 'fa'));
  await phone.page.goto('/login');
  await phone.page.getByRole('link', { name: inPersian('Offline chat · LAN / mesh') }).click();

  await mina.page.getByRole('button', { name: 'Open account menu' }).click();
  await mina.page.getByRole('menuitem', { name: 'Direct Connect' }).click();
  await linkDevices(mina, phone);
  // Three groups of four hexadecimal digits, such as "A1B2 C3D4 E5F6". Both screens have to show
  // the same ones.
  const code = mina.page.getByText(/^([\dA-F]{4} ?){3}$/);
  await expect(phone.page.getByText(await code.innerText())).toBeVisible();

  await mina.page.getByRole('button', { name: 'Close' }).click();
  await writeNearby(phone, 'آنتن نیست. صدای من را داری؟');
  await mina.page.getByRole('button', { name: 'Direct Connect Peer link active' }).click();
  await expect(messagesOf(mina)).toContainText('صدای من را داری؟');

  await mina.page.getByRole('button', { name: 'Close' }).click();
  await signOut(mina.page);
  // The words stay on the phone, and can still be read.
  await expect(phone.page.getByRole('button', { name: inPersian('Use peer code') })).toBeVisible();
  await expect(messagesOf(phone)).toContainText('صدای من را داری؟');
  await mina.page.getByRole('link', { name: 'Offline chat · LAN / mesh' }).click();
  await expect(mina.page.getByRole('button', { name: 'Create invite' })).toBeVisible();
  // The "Create invite" button above shows that the screen has been drawn, so hidden messages are
  // not merely late.
  await expect(messagesOf(mina)).toBeHidden();
});
