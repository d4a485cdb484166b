/*
 * Starts a server with a ready-made past and walks through it as two of its accounts. Both enter
 * in fresh browser contexts and restore their keys, so whatever they read has to come from the
 * server and not from an earlier visit. The steps share the two pages, and one step often starts
 * where another has left them. Most look at what the sample contains; the last has the two write
 * something new on top of it.
 */
import { expect, test } from '@playwright/test';
import { sampleAccount, startSampleServer } from './sampleServer.ts';
import { restoreKeys, signIn } from './signIn.ts';

test('whoever enters the sample world reads its past, and goes on with it', async ({ browser }) => {
  test.setTimeout(240_000);
  const server = await startSampleServer();
  // A new context has empty storage, so it counts as a new device and needs the recovery key after
  // signing in. Its `baseURL` lets the steps go to bare paths.
  const enter = async (username: string) => {
    const context = await browser.newContext({ baseURL: server.origin, reducedMotion: 'reduce' });
    const page = await context.newPage();
    const account = sampleAccount(username);
    await signIn(page, account);
    await restoreKeys(page, account.recoveryKey);
    return page;
  };
  // Signing in is inside the block too, so the server is closed even if nobody gets in.
  try {
    const [mina, sara] = await Promise.all([enter('mina'), enter('sara')]);
    // Resolved at each use, so it means whichever conversation mina has open at that moment.
    const log = mina.getByRole('log');

    await test.step('a new device shows what was said last, before any conversation is opened', async () => {
      const row = mina.getByRole('link', { name: /سارا/ });
      // Also when it was closed while it still read.
      await mina.reload();
      await expect(row).toContainText('پس ایستگاه می‌بینمت');
      await expect(mina.getByText('Encrypted message')).toHaveCount(0);
      // The first reload may interrupt the reading; this one comes after the text was shown, and
      // the row must fill again.
      await mina.reload();
      await expect(row).toContainText('پس ایستگاه می‌بینمت');
    });

    await test.step('what is meant to be new is new, however old the sample is', async () => {
      // Exact counts: a story that had lapsed would fail the step, and so would one too many.
      await expect(mina.locator('.story-item')).toHaveCount(3);
      await mina.goto('/chat?reminders=1');
      await expect(mina.getByRole('article')).toHaveCount(2);
    });

    await test.step('words, photos, a vote and a board of a group', async () => {
      await mina.goto('/chat');
      await mina.getByRole('link', { name: /Weekend hike/ }).click();
      await expect(log.getByText('من که چای را آماده کرده‌ام')).toBeVisible();
      // The wheel acts on what lies under the pointer, so the pointer has to be over the log
      // before the scrolling below.
      await log.hover();
      // Listed from later to earlier, because the wheel goes upwards only.
      for (const older of [
        log.getByRole('article', { name: /^Room recording/ }),
        log.getByRole('img', { name: 'lake.jpg' }),
        log.getByRole('link', { name: /Packing list/ }),
        log.getByRole('region', { name: 'When do we set off?' }).getByText('80%'),
      ]) {
        // An element counts as visible once it is laid out, even outside the viewport, and is then
        // scrolled to. Until then each try turns the wheel up by 300 pixels, which gives older
        // messages a chance to load. The short timeouts keep one try from using up the thirty
        // seconds.
        await expect(async () => {
          if (await older.isVisible()) await older.scrollIntoViewIfNeeded({ timeout: 500 });
          else await mina.mouse.wheel(0, -300);
          await expect(older).toBeInViewport({ timeout: 500 });
        }).toPass({ timeout: 30_000 });
      }
    });

    await test.step('a voice message', async () => {
      await mina.getByRole('link', { name: /لیلا/ }).click();
      await expect(log.getByRole('slider', { name: 'Voice message position' })).toBeVisible();
    });

    await test.step('a board whose days are still ahead', async () => {
      await mina.goto('/chat/boards');
      await mina
        .getByRole('button', { name: /Spring trip/ })
        .first()
        .click();
      const cabin = mina.getByRole('article').filter({ hasText: 'Reserve the cabin' });
      await expect(cabin.getByRole('img', { name: 'Mina' })).toBeVisible();
      // Checked after the picture is visible, so that the absence is not that of a card still
      // being drawn.
      await expect(cabin.locator('[data-due]')).toHaveCount(0);
    });

    await test.step('a bot that has talked with others asks the next one', async () => {
      await sara.goto('/chat/bots/talk/cabin_kitchen_bot');
      await expect(sara.getByRole('log').getByText('آش رشته')).toBeVisible();
      // The same bot, but mina has to start it and agree first, although sara already has a talk
      // with it.
      await mina.goto('/chat/bots/talk/cabin_kitchen_bot');
      await mina.getByRole('button', { name: 'Start bot' }).click();
      await mina.getByRole('button', { name: 'Agree and send' }).click();
      await expect(mina.getByRole('log').getByText('When do you arrive?')).toBeVisible();
    });

    await test.step('a pet that was cared for until yesterday', async () => {
      await mina.goto('/chat/zubi');
      await expect(mina.getByRole('heading', { name: 'Home, with Mah.' })).toBeVisible();
      await expect(mina.getByText('12 days of showing up')).toBeVisible();
    });

    await test.step('stories about what somebody cares for', async () => {
      await mina.goto('/chat/explore');
      await mina.getByRole('button', { name: 'Energy', exact: true }).click();
      await mina.getByRole('button', { name: 'Use selected interests' }).click();
      await expect(mina.getByRole('article').first()).toBeVisible();
    });

    await test.step('two of them write to each other', async () => {
      // Earlier steps left the two pages elsewhere, so both return to the list of conversations.
      await Promise.all([mina.goto('/chat'), sara.goto('/chat')]);
      await mina.getByRole('link', { name: /سارا/ }).click();
      // The old last message shows that the conversation is open before anything is written into
      // it.
      await expect(log.getByText('پس ایستگاه می‌بینمت')).toBeVisible();
      await mina.getByRole('textbox', { name: 'Message', exact: true }).fill('I am on my way');
      await mina.getByRole('button', { name: 'Send message' }).click();
      await sara.getByRole('link', { name: /Mina/ }).click();
      await expect(sara.getByRole('log').getByText('I am on my way')).toBeVisible();
    });
  } finally {
    await server.close();
  }
});
