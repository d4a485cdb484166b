/*
 * Measures scrolling, memory and repeated downloads in a conversation of 500 files, by way of the
 * listBench object of the bench page. The files are prepared once and then opened and scrolled on
 * two screen sizes. The look through them afterwards goes on from where the desktop scroll
 * stopped.
 */
import { test } from './release.ts';

const FILES = 500;
const MB = 2 ** 20;

const screens = [
  ['a phone', { width: 390, height: 844 }],
  ['a desktop', { width: 1280, height: 800 }],
] as const;

test('a conversation full of files', async ({ page, report }) => {
  await page.goto('/bench/list.html');
  await page.evaluate((count) => window.listBench.prepareFiles(count), FILES);

  for (const [name, size] of screens) {
    await page.setViewportSize(size);
    await page.evaluate((count) => window.listBench.open(count), FILES);
    // It has just been opened: what is around the screen is still being drawn.
    await page.waitForTimeout(1000);
    // Slow enough for everything to be loaded on the way.
    const { frames } = await page.evaluate(() => window.listBench.scroll(15, 1200));
    frames.sort((a, b) => a - b);
    await report([
      {
        name: `500 files on ${name}, 15 px a frame: 99 of 100 frames within`,
        value: frames[Math.ceil(frames.length * 0.99) - 1] ?? Number.NaN,
        unit: 'ms',
        limit: 17,
      },
    ]);
  }

  // A negative step goes up, to older files. The way back depends on this one having loaded them:
  // lookThrough clears the resource timings when it begins, so `back.downloads` counts what is
  // fetched again.
  const up = await page.evaluate((count) => window.listBench.lookThrough(-400, count), FILES);
  const back = await page.evaluate(() => window.listBench.lookThrough(400, 150));
  await report([
    { name: '… most of them held in memory', value: up.most.bytes / MB, unit: 'MB', limit: 96 },
    { name: '… back through the last 150: downloads', value: back.downloads, unit: '', limit: 0 },
  ]);
});
