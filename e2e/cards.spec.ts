import type { Page } from '@playwright/test';
import { expect, test } from './device.ts';
import { inEnglish, inPersian, type Say } from './language.ts';

const using = (page: Page, say: Say) => ({
  page,
  button: (name: string) => page.getByRole('button', { name: say(name), exact: true }),
  field: (name: string) => page.getByRole('textbox', { name: say(name), exact: true }),
  dialog: (name: string) => page.getByRole('dialog', { name: say(name) }),
});

test('two people work on one card, and no typed word is lost', async ({ join }) => {
  test.setTimeout(240_000);
  const [first, second] = await Promise.all([join('mina'), join('sara')]);
  const mina = using(first.device.page, inEnglish);
  const sara = using(second.device.page, inPersian);
  await sara.page.setViewportSize({ width: 390, height: 844 });
  await sara.page.evaluate(() => localStorage.setItem('osmire.language', 'fa'));

  await test.step('one of them begins a board and invites the other', async () => {
    await mina.page.goto('/chat/boards');
    await mina.button('New board').click();
    await mina.field('Board name').fill('Weekend hike');
    await mina.button('Create board').click();
    await mina.button('Add a card').first().click();
    await mina.field('Card title').fill('The route');
    await mina.button('Add card').click();
    await mina.button('Members').click();
    await mina.field('Osmire username').fill('sara');
    await mina.page.keyboard.press('Enter');
    await expect(mina.page.getByRole('combobox', { name: 'Access for sara' })).toBeEnabled();
    await mina.page.keyboard.press('Escape');
    await expect(mina.dialog('Board members')).toBeHidden();
  });

  await test.step('both write on the card at once', async () => {
    await sara.page.goto(new URL(mina.page.url()).pathname);
    for (const { page } of [mina, sara]) {
      await page.getByRole('button', { name: 'The route', exact: true }).click();
    }
    await mina.field('Description').fill('We start before the sun is on the wall.');
    await sara.field('Checklist item').fill('Water on the way');
    await sara.page.keyboard.press('Enter');
    await sara.button('Save changes').click();
    await expect(sara.dialog('Card details')).toBeHidden();
    await expect(mina.page.getByRole('checkbox', { name: 'Water on the way' })).toBeVisible();
    await mina.button('Save changes').click();
    await expect(mina.dialog('Card details')).toBeHidden();
  });

  await test.step('a comment waits until the line is back', async () => {
    await sara.page.getByRole('button', { name: 'The route', exact: true }).click();
    await expect(sara.field('Description')).toHaveValue(/before the sun/);
    await sara.field('Write a comment').fill('The spring runs all winter.');
    await sara.page.context().setOffline(true);
    await sara.button('Post update').click();
    await expect(sara.button('Post update')).toBeEnabled();
    await sara.page.keyboard.press('Escape');
    await sara.button('Keep editing').click();
    await sara.page.context().setOffline(false);
    await sara.button('Post update').click();
    await expect(sara.field('Write a comment')).toHaveValue('');
    await mina.page.getByRole('button', { name: 'The route', exact: true }).click();
    const comments = mina.page.getByRole('listitem').filter({ hasText: 'The spring runs' });
    await expect(comments).toHaveCount(1);
    await expect(mina.field('Description')).toHaveValue('We start before the sun is on the wall.');
  });
});
