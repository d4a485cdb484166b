/*
 * Follows a bot from an idea to its first customer. Sara builds it on a Persian phone by touch:
 * the AI drafts the steps, she picks the board for the answers, tries the workflow and publishes
 * it. Mina then talks with it at a desktop in English, and her order must turn up as a card on
 * Sara's board. The steps depend on each other in this order, from the draft to the published bot.
 */
import type { Page } from '@playwright/test';
import { createBoard } from './boards.ts';
import { expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';
import { enterNew } from './signIn.ts';

test('somebody makes a bot on a phone, in Persian, and a friend talks with it', async ({
  openBrowser,
  openPersianPhone,
  server,
}) => {
  test.setTimeout(180_000);
  const enter = async (username: string, page: Page, say: Say) => {
    await enterNew(server, page, username, say);
  };
  const phone = await openPersianPhone();
  const desk = await openBrowser();
  await Promise.all([enter('sara', phone, inPersian), enter('mina', desk, inEnglish)]);
  // Made after sara has signed in and through her page, so the board is hers and can be chosen as
  // the destination below.
  const cardTitles = await createBoard(phone, 'سفارش‌ها');

  const say = inPersian;
  const button = (name: string) => phone.getByRole('button', { name: say(name), exact: true });
  const dialog = (name: string) => phone.getByRole('dialog', { name: say(name) });

  await test.step('an idea becomes steps', async () => {
    await phone
      .getByRole('button', { name: say('Osmire Assistant') })
      .first()
      .tap();
    await button('Bots').tap();
    await phone
      .getByRole('textbox', { name: say('Describe your bot idea') })
      .fill('نام و سفارش مشتری را می‌پرسد و روی برد من می‌گذارد');
    await button('Build with AI').tap();
    await phone.getByRole('textbox', { name: say('Bot name') }).fill('نانوایی');
    // Entered with capitals; the friend later reaches the bot under the same name in small
    // letters.
    await phone.getByRole('textbox', { name: say('Bot username') }).fill('Bakery_Bot');
    await button('Continue to AI builder').tap();
    const builder = dialog('Build with AI');
    // The idea typed on the page before must have been carried over into the builder.
    await expect(builder.getByRole('textbox')).toHaveValue(/^نام و سفارش/);
    await builder.getByRole('checkbox').check();
    await builder.getByRole('button', { name: say('Generate workflow') }).tap();
    await builder.getByRole('button', { name: say('Apply to draft') }).tap();
  });

  await test.step('the answers get their board', async () => {
    await phone
      .getByRole('button', { name: say('Add board card') })
      .first()
      .tap();
    const settings = dialog('Step settings');
    await settings.getByLabel(say('Destination board')).selectOption('سفارش‌ها');
    // Options count from 0, so this is the second one in the menu.
    await settings.getByLabel(say('Board list')).selectOption({ index: 1 });
    await settings.getByRole('button', { name: say('Done') }).tap();
  });

  await test.step('it is tried and published', async () => {
    await button('Test').tap();
    const trial = dialog('Test workflow');
    await trial.getByRole('button', { name: say('Preview workflow') }).tap();
    await expect(trial).toContainText('نام شما چیست؟');
    await phone.keyboard.press('Escape');
    // The trial has to be gone before the next tap, which is meant for the page behind it.
    await expect(trial).toBeHidden();
    await button('Publish').tap();
    const publishing = dialog('Publish your bot');
    await publishing.getByRole('combobox').selectOption('public');
    // all() takes the boxes that are there at that moment and does not wait. The choice in the
    // same dialog just before makes sure that it is open.
    for (const need of await publishing.getByRole('checkbox').all()) await need.check();
    await publishing.getByRole('button', { name: say('Publish bot') }).tap();
    await expect(phone.getByText(say('Your bot is published.'))).toBeVisible();
  });

  await test.step('a friend orders', async () => {
    await desk.goto('/chat/bots/talk/bakery_bot');
    await desk.getByRole('button', { name: 'Start bot' }).click();
    await desk.getByRole('button', { name: 'Agree and send' }).click();
    const field = desk.getByRole('textbox', { name: 'Message bot' });
    const history = desk.getByRole('log', { name: 'Bot conversation' });
    for (const [question, answer] of [
      ['نام شما چیست؟', 'Mina'],
      ['چه چیزی لازم دارید؟', 'Two loaves'],
    ] as const) {
      // Each answer waits for its question, so the name and the order cannot change places.
      await expect(history.getByText(question)).toBeVisible();
      await field.fill(answer);
      await field.press('Enter');
    }
    await expect(history.getByText('ممنون!')).toBeVisible();
    // Read once, after the thanks have appeared: by then the card must exist. Its title is the
    // order, not the name that was given first.
    expect(await cardTitles()).toEqual(['Two loaves']);
  });
});
