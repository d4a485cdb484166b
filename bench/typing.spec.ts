/*
 * Measures what a key press costs the page below a long conversation. The route gathers the whole
 * history before it answers the page, and must be in place before the page is opened.
 */
import { test } from './release.ts';
import { typeLetters } from './typeLetters.ts';

const MESSAGES = 10_000;

test('typing', async ({ context, benchPage, report }) => {
  const dialogId = await benchPage.evaluate((count) => window.fillConversation(count), MESSAGES);
  await benchPage.close();

  const page = await context.newPage();
  // All at once: nobody has to scroll up through them.
  await page.route(/\/messages\?/, async (route) => {
    const url = new URL(route.request().url());
    url.searchParams.set('limit', '1000');
    const messages: { id: number }[] = [];
    while (messages.length < MESSAGES) {
      const response = await route.fetch({ url: url.href });
      const older = (await response.json()).messages;
      // Each answer is older than the one before, so it goes in front. Its first message is the
      // oldest so far and bounds the next request; full answers of 1,000 make ten requests.
      messages.unshift(...older);
      url.searchParams.set('beforeId', String(older[0].id));
    }
    // Says that nothing is left, so the page has no reason to ask for older messages while keys
    // are measured.
    await route.fulfill({ json: { messages, hasMore: false, nextBeforeId: null } });
  });
  await page.goto(`/chat/${dialogId}`);
  const field = page.getByRole('textbox', { name: 'Message', exact: true });
  await field.focus();
  await page
    .getByText(`Message ${MESSAGES - 1}:`)
    .first()
    .waitFor();
  // What follows the opening has nothing to do with typing.
  await page.waitForTimeout(5000);

  const { most, half } = await typeLetters(page, await context.newCDPSession(page));
  await report([
    {
      name: 'Typing with 10,000 messages above: work of the page, 99 keys in 100',
      value: most,
      unit: 'ms',
      limit: 8,
    },
    { name: '… half of the keys', value: half, unit: 'ms' },
  ]);
});
