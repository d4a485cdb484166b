import type { CDPSession, Page } from '@playwright/test';
import { workOf } from './workOf.ts';

/** Resolves when all that has changed so far is on the screen. */
const drawn = () =>
  new Promise((resolve) => {
    requestAnimationFrame(() => requestAnimationFrame(resolve));
  });

/** Writes into the focused field. Gives the milliseconds that the page worked for a key: 99 in 100, and half of them. */
export async function typeLetters(page: Page, devtools: CDPSession, keys = 400) {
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
  while (times.length < keys) {
    const letter = words.charAt(times.length % words.length);
    times.push(await measure(() => page.keyboard.press(letter)));
  }
  const middle = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1] ?? 0;
  const own = times.map((time) => time - middle(idle)).sort((a, b) => a - b);
  return { most: own[Math.floor(keys * 0.99)] ?? Number.NaN, half: middle(own) };
}
