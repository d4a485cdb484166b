import { test } from './release.ts';

const ROUNDS = 10;

test.use({ serviceWorkers: 'allow' });

test('opening', async ({ context, benchPage, report }) => {
  await benchPage.evaluate(() => window.fillCaches());
  await benchPage.close();

  // As soon as somebody could press a button, and not when it is there but covered.
  await context.addInitScript(() => {
    const look = () => {
      const button = document.querySelector('header button');
      const { x = 0, y = 0, width = 0, height = 0 } = button?.getBoundingClientRect() ?? {};
      const pressed = document.elementFromPoint(x + width / 2, y + height / 2);
      if (button?.contains(pressed)) performance.mark('usable');
      else requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  });
  const open = async () => {
    const page = await context.newPage();
    await page.goto('/chat');
    const usable = await page.waitForFunction(
      () => performance.getEntriesByName('usable')[0]?.startTime,
    );
    const time = Number(await usable.jsonValue());
    // The worker stores the app once it is on the screen.
    await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
    await page.close();
    return time;
  };
  await open();
  const times: number[] = [];
  while (times.length < ROUNDS) times.push(await open());
  await report([
    {
      name: 'Opening the app until it can be used',
      // What else the machine does can only slow the others.
      value: Math.min(...times),
      unit: 'ms',
      limit: 500,
    },
  ]);
});
