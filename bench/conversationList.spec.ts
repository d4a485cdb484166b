import { gzipSync } from 'node:zlib';
import type { Page } from '@playwright/test';
import { test } from './release.ts';
import { ownWork, workOf } from './workOf.ts';

const ROUNDS = 10;
const ARRIVALS = 32;

test.use({ serviceWorkers: 'allow' });

/** Scrolls through the list for some seconds and gives how long each frame took. */
function scrollThrough(page: Page): Promise<number[]> {
  return page.evaluate(
    () =>
      new Promise<number[]>((resolve) => {
        const list = document.querySelector('.inbox-region') as HTMLElement;
        const frames: number[] = [];
        let before: number | undefined;
        const step = (now: number) => {
          if (before !== undefined) frames.push(now - before);
          before = now;
          list.scrollTop += 90;
          if (frames.length < 500) requestAnimationFrame(step);
          else resolve(frames);
        };
        requestAnimationFrame(step);
      }),
  );
}

test('conversation list', async ({ context, benchPage, control, report }) => {
  const reader = await benchPage.evaluate(() => window.fillList());
  await benchPage.goto('about:blank');

  // As soon as somebody could press a conversation, and not when it is there but covered.
  await context.addInitScript(() => {
    const look = () => {
      const row = document.querySelector('.inbox-rows a');
      const { x = 0, y = 0, width = 0, height = 0 } = row?.getBoundingClientRect() ?? {};
      const pressed = document.elementFromPoint(x + width / 2, y + height / 2);
      if (row?.contains(pressed)) performance.mark('usable');
      else requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  });
  const sizes = new Map<string, number>();
  const open = async () => {
    const page = await context.newPage();
    page.on('response', async (response) => {
      if (!new URL(response.url()).pathname.endsWith('.js')) return;
      const body = await response.body().catch(() => null);
      if (body !== null) sizes.set(response.url(), gzipSync(body).length);
    });
    await page.goto('/chat');
    const usable = await page.waitForFunction(
      () => performance.getEntriesByName('usable')[0]?.startTime,
    );
    const time = Number(await usable.jsonValue());
    await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
    return { page, time };
  };
  const first = await open();
  const neededFirst = await first.page.evaluate(() => {
    const usableAt = performance.getEntriesByName('usable')[0]?.startTime ?? 0;
    return performance
      .getEntriesByType('resource')
      .filter(({ startTime }) => startTime < usableAt)
      .map(({ name }) => name);
  });
  await first.page.getByRole('button', { name: 'Keep AI off' }).click();
  // Its keys are there now, with which others write.
  await first.page.waitForTimeout(3000);
  await first.page.close();
  await benchPage.goto('/bench/index.html');
  const mail = await benchPage.evaluate(([to, count]) => window.sealMessages(to, count), [
    reader,
    ARRIVALS,
  ] as const);
  await benchPage.close();
  const times: number[] = [];
  while (times.length < ROUNDS) {
    const { page, time } = await open();
    times.push(time);
    await page.close();
  }

  const { page } = await open();
  // The whole list is read once from the server.
  await page.waitForTimeout(4000);
  const frames = await scrollThrough(page);
  const inTime = frames.filter((frame) => frame <= 17).length;

  // A message costs what it takes to show it, not what moves then.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  const devtools = await context.newCDPSession(page);
  // Its own time: on a busy machine the page waits as well.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const workOfSecond = async (begin?: () => Promise<unknown>) => {
    const before = await workOf(devtools, ownWork);
    await begin?.();
    await page.waitForTimeout(1000);
    return (await workOf(devtools, ownWork)) - before;
  };
  let spent = 0;
  for (const [place, message] of mail.messages.entries()) {
    const deliver = () => control('/messages', { ...mail, messages: [message] });
    // Beside each message a second without one: what the page still does after its start becomes less and less.
    const own = (await workOfSecond(deliver)) - (await workOfSecond());
    // The first sound of a page opens the device for it.
    if (place >= 2) spent += own;
  }

  const needed = neededFirst.reduce((sum, url) => sum + (sizes.get(url) ?? 0), 0) / 1024;
  await report([
    {
      name: 'Conversation list: 1,000 encrypted ones can be used',
      // What else the machine does can only slow the others.
      value: Math.min(...times),
      unit: 'ms',
      limit: 400,
    },
    {
      name: '… JavaScript asked for until then, gzipped',
      value: needed,
      unit: 'KB',
      limit: 280,
    },
    {
      name: '… scrolling: frames that take longer than 17 ms',
      value: 100 - (inTime / frames.length) * 100,
      unit: '%',
      limit: 1,
    },
    { name: '… the longest frame', value: Math.max(...frames), unit: 'ms', limit: 50 },
    {
      name: '… a message arrives: script, style and layout',
      value: spent / (ARRIVALS - 2),
      unit: 'ms',
      limit: 8,
    },
  ]);
});
