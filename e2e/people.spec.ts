/*
 * Lets two people find each other in two ways: by keyboard alone on a wide page, and by a shared
 * profile link on a narrow Persian one. Both tests start from the accounts that the hook adds to
 * the server, and both must end at the address of a numbered conversation.
 */
import type { Page } from '@playwright/test';
import { inPersian } from './language.ts';
import { keepRecoveryKey, signIn } from './signIn.ts';
import { expect, test } from './world.ts';

const nora = { username: 'nora', password: 'open sesame 12' };
/**
 * Needs digits at the very end: “/chat/12” matches, the bare “/chat” does not.
 */
const conversation = /\/chat\/\d+$/;

/** Presses Tab until something with this name has the focus. */
async function tabTo(page: Page, name: string): Promise<void> {
  const target = page.getByRole('button', { name }).last();
  await target.waitFor();
  // Focus has to arrive by real key presses, as calling focus() would hide a button that Tab
  // skips. The limit of 40 ends the search if focus goes round in a circle.
  for (let steps = 0; steps < 40; steps += 1) {
    await page.keyboard.press('Tab');
    if (await target.evaluate((element) => element === document.activeElement)) return;
  }
  throw new Error(`Tab does not reach “${name}”.`);
}

test.beforeEach(async ({ server }) => {
  await server.addAccount({ ...nora, username: 'petra', displayName: 'Petra Holm' });
  await server.addAccount(nora);
});

test('by keyboard alone people find each other, and make a group and a channel', async ({
  page,
}) => {
  await signIn(page, nora);
  await keepRecoveryKey(page);
  await page.waitForLoadState('networkidle');
  await page.keyboard.press('Control+k');
  await page.keyboard.type('petra');
  // The text and then the result must be there before the arrow key, or Enter could act on a list
  // that is not filled yet.
  await expect(page.getByRole('dialog').getByRole('textbox')).toHaveValue('petra');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /Petra Holm/ })
    .waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(conversation);
  const first = page.url();

  for (const kind of ['group', 'channel']) {
    const before = page.url();
    // A conversation that opens closes what the list lays over it.
    await expect(
      page.locator(`a[aria-current="page"][href="${new URL(before).pathname}"]`),
    ).toBeVisible();
    await page.evaluate(() => window.dispatchEvent(new CustomEvent('osmire:open-new-chat')));
    await tabTo(page, `New ${kind}`);
    await page.keyboard.press('Enter');
    const name = page
      .getByRole('dialog', { name: `New ${kind}` })
      .getByRole('textbox')
      .first();
    await expect(name).toBeFocused();
    await page.keyboard.type('Hut');
    await page.keyboard.press('Enter');
    // The page already shows a conversation, so the pattern alone would match at once. The address
    // must first differ from the earlier one.
    await expect(page).not.toHaveURL(before);
    await expect(page).toHaveURL(conversation);
  }
  expect(page.url()).not.toBe(first);
});

test('on a phone in Persian, a shared profile becomes a contact and a conversation', async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  // Runs before the scripts of each page that is loaded, so the very first screen is already in
  // Persian.
  await page.addInitScript(() => localStorage.setItem('osmire.language', 'fa'));
  const press = (name: string) => page.getByRole('button', { name: inPersian(name) }).click();
  await page.goto('/login');
  await page.getByLabel(inPersian('Email address or username')).fill(nora.username);
  await page.getByLabel(inPersian('Password'), { exact: true }).fill(nora.password);
  await press('Enter Osmire');
  await keepRecoveryKey(page, inPersian);
  await page.goto('/?add=petra');
  await page.getByRole('button', { name: /@petra/ }).click();
  await press('Message');
  await expect(page).toHaveURL(conversation);
});
