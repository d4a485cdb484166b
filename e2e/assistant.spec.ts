/*
 * Covers two tools around a conversation. The first test selects messages, has them turned into a
 * plan and reads the resulting cards back from the server through the function that createBoard
 * returned. The second writes notes in two tabs of one device at the same moment, reloads one tab
 * in the middle of typing and checks both texts, then goes through the browser history to see that
 * the open tab is part of the address.
 */
import type { Page } from '@playwright/test';
import { createBoard } from './boards.ts';
import { expect, test } from './device.ts';

const press = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).first().click();

test('a conversation becomes a plan on a board', async ({ join }) => {
  await join('omid');
  const { device } = await join('mina');
  const { page } = device;
  const cardsOf = await createBoard(page, 'Weekend hike');

  await press(page, 'New conversation');
  await page.getByPlaceholder('Search people and bots').fill('omid');
  await page.getByRole('button', { name: '@omid' }).click();
  for (const text of [
    'Can you buy the tickets tomorrow?',
    'Lovely weather',
    'Please call the hut',
  ]) {
    // Selected can only be what the server has.
    await device.write(text);
  }
  const message = (text: string) => page.getByRole('article').filter({ hasText: text });
  // Enter on a message brings up its actions, and Select starts the selection. From then on a
  // plain click adds a message.
  await message('tickets').press('Enter');
  await press(page, 'Select');
  await message('Lovely weather').click();
  await message('call the hut').click();
  await press(page, 'Plan in Board');

  const dialog = page.getByRole('dialog', { name: 'Turn conversation into a plan' });
  await dialog.getByLabel('Destination board').selectOption('Weekend hike');
  await dialog.getByRole('checkbox', { name: /configured AI provider/ }).check();
  await press(page, 'Prepare plan');
  // Three messages were selected but two changes are offered: the remark about the weather asks
  // for nothing.
  await dialog.getByRole('button', { name: 'Apply selected changes (2)' }).click();
  await expect(dialog.getByRole('link', { name: 'Open board' })).toBeVisible();
  expect(await cardsOf()).toEqual(['Can you buy the tickets tomorrow?', 'Please call the hut']);
});

test('notes of two tabs are there after a reload, to the last letter', async ({ join }) => {
  const { device } = await join('mina');
  const { page } = device;
  await page.getByRole('button', { name: /^Osmire Assistant/ }).click();
  await press(page, 'Notepad');
  await expect(page).toHaveURL(/tab=notes/);
  const other = (await device.openTab()).page;
  await other.goto(page.url());
  const write = async (where: Page, title: string) => {
    await press(where, 'New note');
    await where.getByLabel('Note title').fill(title);
    // Typed key by key, so the note gets an input event for each letter, as it would from a
    // person.
    await where.getByLabel('Note content').pressSequentially(`${title}, at nine`);
    await expect(where.getByText('Saved on this device', { exact: true })).toBeVisible();
  };
  // Both tabs write at once into what the device keeps. Neither note may replace the other.
  await Promise.all([write(page, 'Tickets'), write(other, 'Breakfast')]);

  // In the very instant of the last key.
  await page.evaluate(() => addEventListener('input', () => location.reload(), { once: true }));
  // The wait for the load starts before the key is pressed, since the reload could otherwise be
  // over before anybody listens. The listener fires once, so there is a single reload.
  await Promise.all([page.waitForEvent('load'), page.getByLabel('Note content').press('!')]);
  for (const text of ['Tickets, at nine!', 'Breakfast, at nine']) {
    // The part before the comma is the title: "Tickets, at nine!" is opened by the button that
    // begins with "Tickets".
    await page.getByRole('button', { name: new RegExp(`^${text.split(',')[0]}`) }).click();
    await expect(page.getByRole('region', { name: 'Markdown preview' })).toHaveText(text);
  }
  await press(page, 'Messages');
  // Leaving the notes takes the tab out of the address but keeps a step in the history, and going
  // back has to open them again.
  await expect(page).not.toHaveURL(/tab=/);
  await expect(page.getByRole('textbox', { name: 'Message', exact: true })).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('heading', { name: /^Notepad/ })).toBeVisible();
});
