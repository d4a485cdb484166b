/*
 * Makes a bot through the app's builder and later talks to it as a visitor. Making it runs from
 * the idea through the generated draft to the public dialog; talking to it opens the bot by its
 * handle, so it has to be published before anybody can answer it.
 */
import { expect } from '../e2e/device.ts';
import type { BotPlan } from './conversations.ts';
import type { Person } from './person.ts';

/** Lets the app build a bot from an idea, and publishes it for everybody. */
export async function makeBot(person: Person, { name, handle, idea, board }: BotPlan) {
  const { page, say } = person;
  await person.page.goto('/chat');
  await page.getByText(say('Osmire Assistant'), { exact: true }).click();
  await person.button('Bots').first().click();
  await person.field('Describe your bot idea').fill(idea);
  await person.button('Build with AI').click();
  await person.field('Bot name').fill(name);
  await person.field('Bot username').fill(handle);
  await person.button('Continue to AI builder').click();
  const builder = page.getByRole('dialog', { name: say('Build with AI') });
  await builder.getByRole('checkbox').check();
  await builder.getByRole('button', { name: say('Generate workflow') }).click();
  await builder.getByRole('button', { name: say('Apply to draft') }).click();

  await page
    .getByRole('button', { name: say('Add board card') })
    .first()
    .click();
  const destination = page.getByLabel(say('Destination board'));
  // The board must exist by now: the option is waited for, and the step fails if it never appears.
  await destination.selectOption(board);
  // Counted from zero, so this takes the second entry, whatever it is called.
  await page.getByLabel(say('Board list')).selectOption({ index: 1 });
  await page.keyboard.press('Escape');

  await person.button('Publish').click();
  const publishing = page.getByRole('dialog', { name: say('Publish your bot') });
  await publishing.getByRole('combobox').selectOption('public');
  // The list is read once, without waiting, after the choice above has shown that the dialog is
  // there. Boxes already ticked stay ticked.
  for (const need of await publishing.getByRole('checkbox').all()) await need.check();
  await publishing.getByRole('button', { name: say('Publish bot') }).click();
  await expect(page.getByText(say('Your bot is published.'))).toBeVisible();
}

/** Starts a bot and answers its questions. */
export async function answerBot(person: Person, handle: string, answers: readonly string[]) {
  const { page, say } = person;
  await person.page.goto(`/chat/bots/talk/${handle}`);
  await person.button('Start bot').click();
  await person.button('Agree and send').click();
  const said = page.getByRole('log', { name: say('Bot conversation') }).getByRole('article');
  const field = person.field('Message bot');
  for (const [place, answer] of answers.entries()) {
    // After the start and its question, each answer brings the next line of the bot.
    await expect(said).toHaveCount(2 + 2 * place);
    await field.fill(answer);
    await field.press('Enter');
  }
  // With two answers the log holds 2 entries before the first, 4 before the second and 6 here.
  // This last wait keeps the person from leaving before the bot has replied.
  await expect(said).toHaveCount(2 + 2 * answers.length);
}
