/*
 * Lets two people work on one board at the same time, ada at a desktop in English and bea on a
 * phone in Persian. The helpers find lists and cards, drag by mouse or by finger and read the
 * whole plan as text, so that both screens can be compared. The single test moves cards in each
 * way, takes bea off the line while ada goes on, and ends by requiring the same plan on both
 * pages. Each change must have arrived on the other side before the next one builds on it.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';
import { enterNew } from './signIn.ts';

/**
 * List names belong to the board and are the same on both pages, so they are not translated; the
 * app's own words go through say.
 */
const listOf = (page: Page, name: string) =>
  page.locator('[data-list-id]', { has: page.getByRole('heading', { name, exact: true }) });
const cardOf = (page: Page, title: string) => page.getByRole('article').filter({ hasText: title });
const gripOf = (page: Page, title: string) => cardOf(page, title).locator('.card-grip');

async function middleOf(locator: Locator) {
  // The box is null for something that is not visible, and the point is then 0, 0. Otherwise x 100
  // and width 40 give 120.
  const { x = 0, y = 0, width = 0, height = 0 } = (await locator.boundingBox()) ?? {};
  return { x: x + width / 2, y: y + height / 2 };
}

/**
 * Both points are measured before the button goes down, because the page may shift once a drag has
 * begun. The twelve steps give the page moves to follow, and the card is let go after one list has
 * marked itself as the target.
 */
async function dragByMouse(page: Page, title: string, target: Locator) {
  const [from, to] = [await middleOf(gripOf(page, title)), await middleOf(target)];
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(to.x, to.y, { steps: 12 });
  await expect(page.locator('[data-list-id][data-target]')).toHaveCount(1);
  await page.mouse.up();
}

async function dragByFinger(page: Page, title: string, target: Locator) {
  const [from, to] = [await middleOf(gripOf(page, title)), await middleOf(target)];
  // Playwright's own touchscreen can tap but not drag, so the touches go through the DevTools
  // protocol, which ties this helper to Chromium. The end of a touch is sent with no points.
  const screen = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', at?: { x: number; y: number }) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints: at ? [at] : [] });
  await touch('touchStart', from);
  for (let step = 1; step <= 10; step += 1) {
    // The finger goes in tenths of the way: from x 100 to x 300, the third step is at 160.
    const part = step / 10;
    const at = { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part };
    await touch('touchMove', at);
  }
  await expect(page.locator('[data-list-id][data-target]')).toHaveCount(1);
  await touch('touchEnd');
}

/**
 * The form stays open after Enter, so it is opened once, takes all the titles and is closed at the
 * end. Each card must be visible before the next title is filled in.
 */
async function addCards(page: Page, list: string, say: Say, ...titles: string[]) {
  await listOf(page, list)
    .getByRole('button', { name: say('Add a card') })
    .click();
  for (const title of titles) {
    await page.getByRole('textbox', { name: say('Card title') }).fill(title);
    await page.keyboard.press('Enter');
    await expect(cardOf(page, title)).toBeVisible();
  }
  await page.getByRole('button', { name: say('Cancel new card') }).click();
}

/** What somebody sees: every list with its cards. */
const planOn = (page: Page) =>
  page.locator('[data-list-id]').evaluateAll((lists) =>
    lists.map((list) => {
      // Each list becomes one line, such as "Monday: Buy bread, Call the school". An empty list
      // still gives its name and a colon, so the lines keep their places.
      const cards = [...list.querySelectorAll('.card-title')].map((title) => title.textContent);
      return `${list.querySelector('h2')?.textContent}: ${cards.join(', ')}`;
    }),
  );

test('two people plan a week, by mouse, keyboard and finger, and lose no word', async ({
  openBrowser,
  openPersianPhone,
  server,
}) => {
  test.setTimeout(180_000);
  const enter = async (username: string, page: Page, say: Say) => {
    await enterNew(server, page, username, say);
    return page;
  };
  const phone = await openPersianPhone();
  // Both accounts must exist before ada can add bea to her board by name.
  const [ada, bea] = await Promise.all([
    enter('ada', await openBrowser(), inEnglish),
    enter('bea', phone, inPersian),
  ]);

  await ada.getByRole('button', { name: 'Boards', exact: true }).click();
  await ada.getByRole('button', { name: /^Weekly planner/ }).click();
  await ada.getByRole('textbox', { name: 'Board name' }).fill('Our week');
  await ada.keyboard.press('Enter');
  await expect(listOf(ada, 'Monday')).toBeVisible();
  await ada.getByRole('button', { name: 'Members', exact: true }).click();
  await ada.getByLabel('Osmire username').fill('bea');
  await ada.getByRole('button', { name: 'Add member' }).click();
  await expect(ada.getByRole('dialog').getByText('@bea')).toBeVisible();
  await ada.getByRole('button', { name: 'Close' }).click();
  await addCards(ada, 'Monday', inEnglish, 'Buy bread', 'Call the school');

  await bea
    .getByRole('navigation')
    .getByRole('button', { name: inPersian('Boards') })
    .click();
  await bea
    .getByRole('button', { name: /Our week/ })
    .first()
    .click();
  await expect(cardOf(bea, 'Buy bread')).toBeVisible();
  await addCards(bea, 'Monday', inPersian, 'باغچه را آب بدهیم');
  await dragByFinger(bea, 'باغچه را آب بدهیم', listOf(bea, 'Monday').getByRole('heading'));

  // Over the head of the list is before its first card.
  const monday = 'Monday: باغچه را آب بدهیم, Buy bread, Call the school';
  // The plan is read again and again until it fits, since reading it once does not wait for the
  // change to arrive. Monday is the first list and so has index 0.
  await expect.poll(async () => (await planOn(bea))[0]).toBe(monday);
  await expect.poll(async () => (await planOn(ada))[0]).toBe(monday);

  // Off the line, a new card waits below its list, and what the other one does goes on.
  await bea.context().setOffline(true);
  await listOf(bea, 'Monday')
    .getByRole('button', { name: inPersian('Add a card') })
    .click();
  const field = bea.getByRole('textbox', { name: inPersian('Card title') });
  await field.fill('کتاب‌ها را پس بدهیم');
  await bea.keyboard.press('Enter');
  await expect(
    bea.getByText(inPersian('Could not save your changes. Check your connection and try again.')),
  ).toBeVisible();
  // The name of this button contains the title of the card that was not saved, so it is matched by
  // a pattern and not looked up as a phrase.
  const addAgain = bea.getByRole('button', { name: /^افزودن «.*کتاب‌ها/ });
  await expect(addAgain).toBeVisible();
  // Moved while bea is off the line, so the board has a newer version than the one she last saw.
  await dragByMouse(ada, 'Buy bread', listOf(ada, 'Tuesday').locator('[data-cards]'));
  await expect(listOf(ada, 'Tuesday').getByRole('article')).toHaveCount(1);
  await bea.context().setOffline(false);
  await expect(listOf(bea, 'Tuesday').getByRole('article')).toHaveCount(1);
  // Each round looks once whether the button is there, presses it if so and then counts. After a
  // refusal the next round tries again.
  await expect
    .poll(async () => {
      // The version of the first try is refused once, because the board has gone on.
      if (await addAgain.isVisible()) await addAgain.click();
      return cardOf(bea, 'کتاب‌ها را پس بدهیم').count();
    })
    .toBe(1);

  // A change made before this card is there would be refused.
  await expect(cardOf(ada, 'کتاب‌ها را پس بدهیم')).toBeVisible();
  // The browser's own drag takes the whole card, wherever no button is.
  const tile = cardOf(ada, 'Call the school');
  const { width = 0 } = (await tile.boundingBox()) ?? {};
  // The position is counted from the card's top left corner: on a card 300 wide the drag starts at
  // x 240, y 5.
  await tile.dragTo(listOf(ada, 'Tuesday').locator('[data-cards]'), {
    sourcePosition: { x: width - 60, y: 5 },
  });
  await expect(listOf(ada, 'Tuesday').getByRole('article')).toHaveCount(2);
  // The move has to be stored before the next one starts from it.
  await expect(ada.getByText('Saved', { exact: true })).toBeVisible();

  await ada.getByRole('button', { name: 'Call the school', exact: true }).focus();
  await ada.keyboard.press('Enter');
  await ada.getByRole('combobox', { name: 'Move card to list' }).selectOption('Friday');
  await expect(listOf(ada, 'Friday').getByRole('article')).toHaveCount(1);
  await ada.keyboard.press('Escape');

  // planOn reads the page as it is, without waiting, so bea's page must have caught up before the
  // two are compared.
  await expect(listOf(bea, 'Friday').getByRole('article')).toHaveCount(1);
  expect(await planOn(bea)).toEqual(await planOn(ada));
  // A dot does not match a line break, so exactly two lists stand between these. Buy bread being
  // alone on its line shows that the other card has left Tuesday.
  expect((await planOn(ada)).join('\n')).toMatch(
    /Tuesday: Buy bread\n.*\n.*\nFriday: Call the school/,
  );
});
