/*
 * Builds a board in the open conversation and fills it list by list. Each list is gone through
 * twice: the first pass types in the titles, the second opens the cards that have an owner and a
 * due date, or ticks off the plain ones under Done.
 */
import { expect } from '../e2e/device.ts';
import { type Card, people } from './conversations.ts';
import type { Person } from './person.ts';

const DAY = 24 * 3_600_000;

/** Whose card it is, and by when. */
async function plan(person: Person, { title, who, dueIn }: Exclude<Card, string>): Promise<void> {
  const { page } = person;
  await page.getByRole('button', { name: title, exact: true }).click();
  const details = page.getByRole('dialog', { name: person.say('Card details') });
  // The first ten characters of the ISO string are the date, counted in UTC: at 23:30 UTC on the
  // 4th, a dueIn of 1 gives the 5th.
  const due = new Date(Date.now() + dueIn * DAY).toISOString().slice(0, 10);
  await details.getByLabel(person.say('Due date')).fill(due);
  await details.getByRole('checkbox', { name: people[who].displayName }).check();
  await details.getByRole('button', { name: person.say('Save changes') }).click();
  await expect(details).toBeHidden();
}

/** Makes a board in the open conversation, for everybody there. */
export async function makeBoard(
  person: Person,
  title: string,
  lists: Readonly<Record<string, readonly Card[]>>,
): Promise<void> {
  const { page } = person;
  await person.attach('Board');
  await page.getByRole('tab', { name: person.say('New board') }).click();
  await person.field('Board name').fill(title);
  await person.button('Create and share').click();
  await page.getByRole('log').getByRole('link', { name: title }).click();
  for (const [list, cards] of Object.entries(lists)) {
    // Lists are found and not created, so each name has to be a heading that a new board already
    // has.
    const place = page.locator('[data-list-id]', {
      has: page.getByRole('heading', { name: list, exact: true }),
    });
    await place.getByRole('button', { name: person.say('Add a card') }).click();
    for (const card of cards) {
      const words = typeof card === 'string' ? card : card.title;
      await person.field('Card title').fill(words);
      await page.keyboard.press('Enter');
      // Waits for the card before the next title goes into the same field.
      await expect(page.getByRole('article').filter({ hasText: words })).toBeVisible();
    }
    // The form stays open after Enter, ready for another card, and has to be closed before the
    // second pass.
    await person.button('Cancel new card').click();
    for (const card of cards) {
      if (typeof card !== 'string') await plan(person, card);
      else if (list === 'Done') {
        // The title takes the place of {0}, as in "Complete Train tickets".
        const buttonOf = (label: string) =>
          page.getByRole('button', { name: person.say(label).replace('{0}', card), exact: true });
        await buttonOf('Complete {0}').click();
        await expect(buttonOf('Mark {0} incomplete')).toBeVisible();
      }
    }
  }
}
