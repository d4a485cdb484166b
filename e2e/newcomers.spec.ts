/*
 * Takes newcomers through the app's own screens in English and Persian. The first test registers
 * two people, lets them exchange messages and a file, signs both out, and reads the same
 * conversation in new browsers, where the recovery keys from the registration bring back the keys.
 * The second one holds back the Persian texts and gathers the lines that the page shows meanwhile,
 * to find English among them. Labels go through a translating function, so the same steps serve
 * both languages.
 */
import type { Page } from '@playwright/test';
import { Device, expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';
import { enterNew, fillSignIn, keepRecoveryKey, restoreKeys, signOut } from './signIn.ts';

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
    // The switch has to come before the first label is looked up, since the lookups below are in
    // Persian from here on.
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
    // The key goes into the result, because the new browser in comeBack has nothing else to
    // restore the keys from.
    const recoveryKey = await keepRecoveryKey(page, say);
    return { username, email, password, recoveryKey };
  }

  async function comeBack(page: Page, say: Say, person: Awaited<ReturnType<typeof register>>) {
    await page.goto('/login');
    if (say === inPersian) await page.getByRole('button', { name: 'فارسی' }).click();
    await fillSignIn(page, person.email, person.password, say);
    await restoreKeys(page, person.recoveryKey, say);
    return new Device(page, say, person.username);
  }

  const laptop = new Device(await openBrowser(), inEnglish, 'mina');
  const mobile = new Device(await openBrowser(phone), inPersian, 'sara');
  // Both can register at once, because each code is looked up by an email address made from the
  // username.
  const [mina, sara] = await Promise.all([
    register(laptop.page, inEnglish, 'mina'),
    register(mobile.page, inPersian, 'sara'),
  ]);
  await laptop.meet('sara');
  await laptop.write('Salaam Sara');
  await mobile.open('mina');
  await expect(mobile.message('Salaam Sara')).toBeVisible();
  await mobile.write('سلام مینا، خوبی؟');
  const letter = { name: 'نامه.txt', mimeType: 'text/plain', buffer: Buffer.from('یک نامهٔ خصوصی') };
  await mobile.sendFiles('File', [letter], 'برای تو');
  const said = ['mina: Salaam Sara', 'sara: سلام مینا، خوبی؟', 'sara: برای تو'];
  // Waits until the laptop has the reply and the file too, so that nothing is still on its way
  // when both sign out.
  await expect.poll(() => laptop.read()).toEqual(said);
  await mobile.page.goBack();

  await Promise.all([signOut(laptop.page), signOut(mobile.page, inPersian)]);
  // The screens are swapped: Mina goes from a wide one to a phone, and Sara the other way round.
  const others = await Promise.all([
    comeBack(await openBrowser(phone), inEnglish, mina),
    comeBack(await openBrowser(), inPersian, sara),
  ]);
  for (const [device, other] of [
    [others[0], 'sara'],
    [others[1], 'mina'],
  ] as const) {
    await device.open(other);
    await expect.poll(() => device.read()).toEqual(said);
    // The name of the file alone would not prove much; opening it shows that its content can be
    // read with the restored keys.
    await device.message('برای تو').getByRole('button', { name: 'نامه.txt' }).click();
    await expect(device.page.getByText('یک نامهٔ خصوصی')).toBeVisible();
  }
});

test('a start in Persian shows no English word, however late most texts arrive', async ({
  openPersianPhone,
  server,
}) => {
  const page = await openPersianPhone();
  await enterNew(server, page, 'ada', inPersian);
  await page.getByRole('button', { name: /^دستیار اسمایر/ }).click();
  await page.getByRole('button', { name: inPersian('Notepad'), exact: true }).click();
  await expect(page).toHaveURL(/tab=notes/);
  // Runs before the page's own scripts on every later load, so each tab starts with an empty set
  // and misses no early text. The body may not exist yet, so the document is observed.
  await page.addInitScript(() => {
    const seen = new Set<string>();
    Object.assign(globalThis, { seen });
    const read = () => {
      // biome-ignore lint/performance/useDomNodeTextContent: only what can be seen counts
      for (const line of (document.body?.innerText ?? '').split('\n')) seen.add(line);
    };
    new MutationObserver(read).observe(document, { childList: true, subtree: true });
  });
  await page.route(/persianScreens/, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    await route.continue();
  });
  const address = page.url();
  for (const [tab, title] of [
    ['notes', 'Make room for an idea.'],
    ['reminders', 'Your reminders'],
    ['calendar', 'Your calendar'],
  ] as const) {
    // The wait starts before the page is opened, or a quick request could slip by. Awaiting it
    // proves that the delay really took place.
    const late = page.waitForRequest(/persianScreens/);
    // The address was kept while it said tab=notes, so for the second tab it becomes
    // tab=reminders.
    await page.goto(address.replace('notes', tab));
    await late;
    await expect(page.getByText(inPersian(title)).first()).toBeVisible();
    const seen = await page.evaluate(() => [...(globalThis as unknown as { seen: string[] }).seen]);
    // Three Latin letters in a row count as a word: "Notes" would fail, while "AI" passes.
    expect(seen.filter((line) => /[a-z]{3}/i.test(line))).toEqual([]);
  }
});
