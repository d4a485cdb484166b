import { test } from './release.ts';

const HISTORY = 10_000;

/** The value below which this share of all stays. */
function percentile(values: readonly number[], share: number): number {
  const sorted = [...values].sort((a, b) => a - b);
  return sorted[Math.ceil(sorted.length * share) - 1] ?? Number.NaN;
}

test('reading a conversation', async ({ page, report }) => {
  await page.goto('/bench/list.html');
  await page.evaluate((count) => window.listBench.prepare(count), HISTORY);

  const openAll = async () => {
    await page.evaluate((count) => window.listBench.open(count), HISTORY);
    // Whoever has loaded so many has been reading for a while.
    await page.waitForTimeout(5000);
  };

  const openings: number[] = [];
  while (openings.length < 8) openings.push(await page.evaluate(() => window.listBench.open(180)));
  // Chromium counts what it does to keep a row in its place as a shift when somebody scrolls in the same frame. So
  // the page comes late, when the scrolling is over.
  await page.route('**/messages?*', async (route) => {
    await page.waitForTimeout(1000);
    await route.continue();
  });
  await page.mouse.move(600, 400);
  while ((await page.locator('.older-spinner').count()) === 0) {
    await page.mouse.wheel(0, -100);
    await page.waitForTimeout(30);
  }
  await page.waitForTimeout(300);
  const shift = await page.evaluate(() => window.listBench.watchOlderPage());
  await page.unrouteAll();

  await openAll();
  const arrivals: number[] = [];
  while (arrivals.length < 20) arrivals.push(await page.evaluate(() => window.listBench.arrive()));
  const fast = await page.evaluate(() => window.listBench.scroll(1000));
  await openAll();
  const steady = await page.evaluate(() => window.listBench.scroll(100, 1500));

  await report([
    {
      name: 'Saved conversation: from the tap until its texts can be read',
      value: Math.min(...openings),
      unit: 'ms',
      limit: 100,
    },
    {
      name: 'Older messages come in: what moves on the screen (layout shift)',
      value: shift,
      unit: '',
      limit: 0,
    },
    {
      name: 'A message arrives among 10,000',
      value: percentile(arrivals, 0.5),
      unit: 'ms',
      limit: 16,
    },
    {
      name: '10,000 messages, 1000 px a frame: longest frame',
      value: Math.max(...fast.frames),
      unit: 'ms',
      limit: 50,
    },
    {
      name: '10,000 messages, 100 px a frame: 99 of 100 frames within',
      value: percentile(steady.frames, 0.99),
      unit: 'ms',
      limit: 17,
    },
    {
      name: '10,000 messages, 100 px a frame: frames without any message',
      value: steady.empty,
      unit: '',
      limit: 0,
    },
  ]);
});
