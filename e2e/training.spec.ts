/*
 * Takes the owner of a server through the training studio: her own messages become an example, she
 * corrects and approves it, exports it, trains a model on it and compares the answers before and
 * after. The same test runs twice, by keyboard in English and by touch in Persian, with the
 * differences kept in two objects of one shape. The steps depend on each other: the corrected
 * answer of the first is looked for in the exported file and then in what the trained model says.
 */
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './device.ts';
import { inEnglish, inPersian } from './language.ts';
import { fillSignIn, keepRecoveryKey } from './signIn.ts';

const desktop = {
  where: 'by keyboard',
  options: {},
  say: inEnglish,
  messages: [
    'The early train to the mountains leaves from platform four',
    'My card is 4111 1111 1111 1111, write to olga@example.org',
  ],
  corrected: 'The early train leaves from platform five.',
  question: 'Where does the early train leave?',
  // Enter instead of a click, so that this run also shows that the buttons work from the keyboard.
  press: (button: Locator) => button.press('Enter'),
  openSettings: async (page: Page) => {
    await page.getByRole('button', { name: 'Open account menu' }).press('Enter');
    await page.getByRole('menuitem', { name: 'Settings' }).press('Enter');
  },
};

/**
 * The type makes the compiler ask for the same fields as above, since the test reads them without
 * knowing which person it has.
 */
const phone: typeof desktop = {
  where: 'in Persian on a phone',
  options: { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true },
  say: inPersian,
  messages: [
    'قطار صبح زود به کوهستان از سکوی چهار حرکت می‌کند',
    'کارت من 4111 1111 1111 1111 است، به olga@example.org بنویس',
  ],
  corrected: 'قطار صبح زود از سکوی پنج حرکت می‌کند.',
  question: 'قطار صبح از کجا حرکت می‌کند؟',
  press: async (button: Locator) => {
    await button.tap();
    // Sooner, no finger is at the next button: it would be the second tap of a pair.
    await button.page().waitForTimeout(400);
  },
  // On the narrow screen the way to the settings leads back out of the conversation first.
  openSettings: async (page: Page) => {
    await page.getByRole('button', { name: inPersian('Back') }).tap();
    await page
      .getByRole('navigation')
      .getByRole('button', { name: inPersian('Settings') })
      .tap();
  },
};

for (const person of [desktop, phone]) {
  const { where, options, say, messages, corrected, question, press, openSettings } = person;
  test(`an owner teaches a model what she once wrote, ${where}`, async ({
    join,
    openBrowser,
    server,
  }) => {
    const password = 'olga keeps this';
    const olga = await server.addAccount({ username: 'olga', password, platformRole: 'owner' });
    const bea = await join('bea');
    const dialogId = await server.addConversation({
      type: 'direct',
      userIds: [olga, bea.userId],
    });
    const page = await openBrowser({ ...options, acceptDownloads: true });
    if (say === inPersian) {
      // Runs before the scripts of each page that is loaded, so the app finds the language already
      // at its first start.
      await page.addInitScript(() => localStorage.setItem('osmire.language', 'fa'));
    }
    const button = (name: string) => page.getByRole('button', { name: say(name), exact: true });
    const field = (name: string) => page.getByRole('textbox', { name: say(name), exact: true });
    const box = (name: string) => page.getByRole('checkbox', { name: say(name) });
    const heard = (name: string) => page.getByRole('status').filter({ hasText: say(name) });

    await page.goto('/login');
    await fillSignIn(page, 'olga', password, say);
    await keepRecoveryKey(page, say);
    await page.goto(`/chat/${dialogId}`);
    for (const message of messages) {
      await field('Message').fill(message);
      await press(button('Send message'));
      // What the app has noticed in it repeats its words.
      await expect(page.getByRole('log').getByText(message).first()).toBeVisible();
    }
    // What the server does not have yet teaches nothing.
    const ticks = new RegExp(['Sent', 'Delivered', 'Seen'].map(say).join('|'));
    // One tick for each message, so two here. The studio is opened after that.
    await expect(page.getByRole('log').getByRole('img', { name: ticks })).toHaveCount(
      messages.length,
    );

    await test.step('an example is made of what she has read, and corrected', async () => {
      await openSettings(page);
      await press(button('Training studio'));
      await page
        .getByRole('combobox', { name: say('Conversation'), exact: true })
        .selectOption('bea');
      await press(button('Preview messages safely'));
      await box(
        'I checked these messages and removed private details. I allow this reviewed text to be sent to the configured AI service to create a training example.',
      ).check();
      // Waiting begins before the press, or a quick request could be over before anybody listens.
      const sent = page.waitForRequest('**/api/training/distill');
      await press(button('Send reviewed messages and create example'));
      // The second message holds a card number and a mail address. Neither the first digits of the
      // one nor the beginning of the other may leave the browser.
      expect((await sent).postData()).not.toMatch(/4111|olga@/);

      await press(button('Review example'));
      await field('The answer AI should learn').fill(corrected);
      await expect(button('Approve this example')).toBeDisabled();
      // Leaving with unsaved changes brings up a question. Whoever keeps editing must find the
      // correction still there, as it is saved below and looked for in the export.
      await press(button('Language'));
      await press(button('Keep editing'));
      await field('What did you change?').fill('5');
      await press(button('Save changes'));
      await expect(heard('Revision saved. Content edits require fresh approval.')).toBeVisible();
      // Possible now that the correction is saved. Approval comes before the example is ticked for
      // use.
      await press(button('Approve this example'));
      await box('Use this example').check();
    });

    await test.step('the file that she keeps is the one that the server sent', async () => {
      const answer = page.waitForResponse('**/api/training/export');
      const download = page.waitForEvent('download');
      // Names the number of chosen examples, in Latin or Persian digits, so it also shows that
      // exactly one is ticked.
      await press(page.getByRole('button', { name: /1 example|۱ نمونه/ }));
      const file = await readFile(await (await download).path());
      // Taken over the bytes as they were saved, before they are read as text, so a change on the
      // way to the disk would show.
      const checksum = createHash('sha256').update(file).digest('hex');
      expect((await answer).headers()['x-dataset-sha256']).toBe(checksum);
      // With one example the file is a single JSON object; the answer to be learned is its third
      // message.
      expect(JSON.parse(file.toString()).messages[2].content).toBe(corrected);
    });

    await test.step('the curve falls, and only the trained model knows the answer', async () => {
      await press(button('Start training'));
      const curve = page.getByRole('img', {
        name: say('Training error over time; lower values mean a closer fit to the examples'),
      });
      await expect(curve).toBeVisible();
      await expect(button('Stop training')).toBeVisible();
      await expect(button('Try the trained version')).toBeEnabled();
      const line = (await curve.locator('path').last().getAttribute('d')) ?? '';
      // Keeps the second number of each point: `M0 10L5 120` becomes `M0 10` and `5 120`, and then
      // 10 and 120. In SVG a greater number lies lower, so a falling error ends with a greater
      // one.
      const heights = line.split('L').map((point) => Number(point.split(' ')[1]));
      // Down the page.
      expect(heights.at(-1)).toBeGreaterThan((heights[0] ?? 0) + 100);

      await press(button('Try the trained version'));
      await expect(button('Restore the original version')).toBeEnabled();
      await field('Ask a question').fill(question);
      await field('Ask a question').press('Enter');
      const answerOf = (name: string) => page.getByRole('region', { name: say(name), exact: true });
      // Both answers come from one question. The correction in the first alone shows that training
      // made the difference.
      await expect(answerOf('After training')).toContainText(corrected);
      await expect(answerOf('Before training')).not.toContainText(corrected);
      await press(button('Restore the original version'));
      await expect(button('Start training')).toBeEnabled();
    });

    // Whoever comes back begins anew.
    await press(button('Language'));
    // Waits until the studio has gone. Otherwise the check below might still see the old box.
    await expect(box('Use this example')).toHaveCount(0);
    await press(button('Training studio'));
    await expect(box('Use this example')).not.toBeChecked();
    const content = page.locator('.settings-content');
    // Zero means that nothing is wider than the settings area, which matters most at the phone's
    // 390 pixels.
    expect(await content.evaluate((area) => area.scrollWidth - area.clientWidth)).toBe(0);
  });
}
