/*
 * Measures typing and scrolling in one long conversation while the same page carries something
 * else: a large board visited before, the memory map, and an open call. The test first fills the
 * account, a channel and a board, then goes through the three situations in one page and with one
 * DevTools session. After each it calls `measure`, which returns to the channel, types, scrolls
 * and reports. What an earlier situation leaves in the page can therefore weigh on the later ones.
 */
import type { Page } from '@playwright/test';
import { goTo } from '../e2e/goTo.ts';
import { button, test } from './callers.ts';
import { OtherDevice } from './otherDevice.ts';
import { typeLetters } from './typeLetters.ts';

const MESSAGES = 1000;
const FRAMES = 500;

/** From the newest message upwards. Gives how long each frame took. */
function scrollUp(page: Page): Promise<number[]> {
  return page.evaluate(async (count) => {
    // Resolves with the time of the frame, so the difference of two calls is the length of a
    // frame.
    const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(resolve));
    const list = document.querySelector('[data-chat-scroll]') as HTMLElement;
    const frames: number[] = [];
    let before = await nextFrame();
    // Ends at the top even if fewer frames were counted: a list that stands still would only add
    // easy ones.
    while (frames.length < count && list.scrollTop > 0) {
      list.scrollTop -= 100;
      const now = await nextFrame();
      frames.push(now - before);
      before = now;
    }
    return frames;
  }, FRAMES);
}

test('a conversation beside everything else', async ({
  context,
  benchPage,
  baseURL,
  enter,
  control,
  bringTogether,
  report,
}) => {
  const { userId, savedDialogId } = await benchPage.evaluate(() => window.fillMemory());
  await benchPage.close();
  const channel = { type: 'channel', userIds: [userId], title: 'Plans' };
  const { dialogId } = await control<{ dialogId: number }>('/conversation', channel);
  // Between one and four sentences each, so the messages differ in height.
  const messages = Array.from({ length: MESSAGES }, (_, n) => ({
    content: `Message ${n}: the train leaves at seven. `.repeat(1 + (n % 4)),
  }));
  await control('/messages', { dialogId, senderId: userId, messages });
  await context.addCookies([{ name: 'csrf_token', value: 'bench', url: baseURL ?? '' }]);
  const board = await new OtherDevice(context.request).makeBoard();

  const page = await context.newPage();
  // All at once: nobody has to wait for older ones while scrolling.
  await page.route(`**/dialogs/${dialogId}/messages?*`, (route) => {
    const url = new URL(route.request().url());
    url.searchParams.set('limit', String(MESSAGES));
    return route.continue({ url: url.href });
  });
  page.setDefaultTimeout(20_000);
  await page.goto('/chat');
  const devtools = await context.newCDPSession(page);

  // Expects that what is to weigh on the page is already there, and leaves the list scrolled up,
  // which the next call undoes by scrolling to its end.
  const measure = async (beside: string) => {
    await goTo(page, `/chat/${dialogId}`);
    await page
      .getByText(`Message ${MESSAGES - 1}:`)
      .last()
      .waitFor();
    // The list opens where somebody has read last.
    await page
      .locator('[data-chat-scroll]')
      .evaluate((list) => list.scrollTo(0, list.scrollHeight));
    const field = page.getByRole('textbox', { name: 'Message', exact: true });
    // Clears what an earlier round has typed, so each one starts with an empty field.
    await field.fill('');
    // What follows the opening has nothing to do with it.
    await page.waitForTimeout(4000);
    const { most } = await typeLetters(page, devtools, 200);
    const frames = (await scrollUp(page)).sort((a, b) => a - b);
    await report([
      {
        name: `Typing ${beside}: work of the page, 99 keys in 100`,
        value: most,
        unit: 'ms',
        limit: 8,
      },
      {
        name: '… scrolling, 100 px a frame: 99 of 100 frames within',
        value: frames[Math.ceil(frames.length * 0.99) - 1] ?? Number.NaN,
        unit: 'ms',
        limit: 17,
      },
    ]);
  };

  await goTo(page, `/chat/boards/${board.id}`);
  // Places count from zero, so this is the thousandth card. Being attached is enough, as it need
  // not be in view.
  await page.locator('[data-card-id]').nth(999).waitFor({ state: 'attached' });
  await measure('after a board of 1,000 cards');

  await goTo(page, `/chat/${savedDialogId}`);
  await page.getByRole('button', { name: 'Osmire AI', exact: true }).first().click();
  await page.getByRole('tab', { name: 'Mind Map' }).click();
  await page.getByText(/^Indexed [\d,]{5,} /).waitFor();
  await measure('with the memory map built');

  // The room needs somebody at the other end, who joins from a browser context of their own.
  const friend = await enter('sara');
  const groupId = await bringTogether('group', [{ page, userId }, friend]);
  await goTo(page, `/chat/${groupId}?room=1`);
  await button({ page }, 'Start room').click();
  await button({ page }, 'Leave room').waitFor();
  await friend.page.goto(`/chat/${groupId}?room=1`);
  await button(friend, 'Join now').click();
  await button(friend, 'Leave room').waitFor();
  // The call has to go on while `measure` opens another conversation, so it is made small and not
  // left.
  await button({ page }, 'Minimize to chat').click();
  await measure('during an open call');
});
