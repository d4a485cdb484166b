import type { Page } from '@playwright/test';
import { Device, expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';
import { fillSignIn, keepRecoveryKey, restoreKeys, signOut } from './signIn.ts';

const phone = { viewport: { width: 360, height: 640 }, hasTouch: true, isMobile: true };

test('two people register, write to each other and read it all on their next devices', async ({
  openBrowser,
  server,
}) => {
  async function register(page: Page, say: Say, username: string) {
    const email = `${username}@example.com`;
    const password = `${username} keeps this`;
    const press = (name: string) => page.getByRole('button', { name: say(name) }).click();
    await page.goto('/register');
    if (say === inPersian) await page.getByRole('button', { name: 'فارسی' }).click();
    await page.getByRole('textbox', { name: say('Email address') }).fill(email);
    await press('Email me a code');
    await expect(page.getByRole('heading', { name: say('Enter your code') })).toBeVisible();
    await page
      .getByRole('textbox')
      .first()
      .fill(await server.lastEmailCode(email));
    await page.getByRole('textbox', { name: say('Username') }).fill(username);
    await press('Continue');
    await press('Continue');
    await page.getByLabel(say('Password'), { exact: true }).fill(password);
    await page.getByLabel(say('Confirm password')).fill(password);
    await page.getByRole('checkbox').check();
    await press('Create my account');
    const recoveryKey = await keepRecoveryKey(page, say);
    return { email, password, recoveryKey };
  }

  async function comeBack(page: Page, say: Say, person: Awaited<ReturnType<typeof register>>) {
    await page.goto('/login');
    if (say === inPersian) await page.getByRole('button', { name: 'فارسی' }).click();
    await fillSignIn(page, person.email, person.password, say);
    await restoreKeys(page, person.recoveryKey, say);
    return new Device(page);
  }

  const laptop = new Device(await openBrowser());
  const mobile = new Device(await openBrowser(phone));
  const [mina, sara] = await Promise.all([
    register(laptop.page, inEnglish, 'mina'),
    register(mobile.page, inPersian, 'sara'),
  ]);
  const conversation = await laptop.app.writeTo('sara');
  await mobile.app.openConversation(conversation);
  await laptop.app.send('Salaam Sara');
  await expect(mobile.messages).toHaveText(['mina: Salaam Sara']);
  await mobile.app.send('سلام مینا، خوبی؟');
  await mobile.app.sendFile('نامه.txt', 'یک نامهٔ خصوصی', 'برای تو');
  const texts = ['mina: Salaam Sara', 'sara: سلام مینا، خوبی؟', 'sara: برای تو نامه.txt'];
  await expect(laptop.messages).toHaveText(texts);

  await Promise.all([signOut(laptop.page), signOut(mobile.page, inPersian)]);
  const others = await Promise.all([
    comeBack(await openBrowser(phone), inEnglish, mina),
    comeBack(await openBrowser(), inPersian, sara),
  ]);
  for (const device of others) {
    await device.app.openConversation(conversation);
    await expect(device.messages).toHaveText(texts);
    expect(await device.app.readFile('برای تو')).toBe('یک نامهٔ خصوصی');
  }
});
