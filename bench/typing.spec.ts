import { test } from './release.ts';
import { workOf } from './workOf.ts';

const MESSAGES = 10_000;
const KEYS = 400;

/** Resolves when all that has changed so far is on the screen. */
const drawn = () =>
  new Promise((resolve) => {
    requestAnimationFrame(() => requestAnimationFrame(resolve));
  });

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
      messages.unshift(...older);
      url.searchParams.set('beforeId', String(older[0].id));
    }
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

  const devtools = await context.newCDPSession(page);
  // Its own time: on a busy machine the page waits as well.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const measure = async (act?: () => Promise<void>) => {
    const before = await workOf(devtools);
    await act?.();
    await page.evaluate(drawn);
    return (await workOf(devtools)) - before;
  };
  const idle: number[] = [];
  while (idle.length < 50) idle.push(await measure());
  const words = 'the tickets are here and we meet at the north gate ';
  const times: number[] = [];
  while (times.length < KEYS) {
    const letter = words.charAt(times.length % words.length);
    times.push(await measure(() => page.keyboard.press(letter)));
  }
  const middle = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1] ?? 0;
  const own = times.map((time) => time - middle(idle)).sort((a, b) => a - b);
  await report([
    {
      name: 'Typing with 10,000 messages above: work of the page, 99 keys in 100',
      value: own[Math.floor(KEYS * 0.99)] ?? Number.NaN,
      unit: 'ms',
      limit: 8,
    },
    { name: '… half of the keys', value: middle(own), unit: 'ms' },
  ]);
});
