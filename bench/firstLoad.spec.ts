import { gzipSync } from 'node:zlib';
import { test } from './release.ts';

test('first load', async ({ page, report }) => {
  await page.addInitScript(() => {
    new MutationObserver((_, observer) => {
      if (document.querySelector('input') === null) return;
      performance.mark('sign-in');
      observer.disconnect();
    }).observe(document, { childList: true, subtree: true });
  });
  const sizes = new Map<string, Promise<number>>();
  page.on('response', (response) => {
    if (!new URL(response.url()).pathname.endsWith('.js')) return;
    sizes.set(
      response.url(),
      response.body().then((body) => gzipSync(body).length),
    );
  });
  await page.goto('/login');
  await page.getByRole('textbox').first().waitFor();
  // What is fetched ahead comes when the browser has nothing else to do.
  await page.waitForTimeout(3000);
  // What was asked for later did not hold the screen up, however soon it came.
  const neededFirst = await page.evaluate(() => {
    const shownAt = performance.getEntriesByName('sign-in')[0]?.startTime ?? 0;
    return performance
      .getEntriesByType('resource')
      .filter(({ startTime }) => startTime < shownAt)
      .map(({ name }) => name);
  });
  const sizeOf = async (urls: Iterable<string>) => {
    const parts = await Promise.all([...urls].map((url) => sizes.get(url) ?? 0));
    return parts.reduce((sum, size) => sum + size, 0) / 1024;
  };
  await report([
    {
      name: 'First load: JavaScript until the sign-in screen shows, gzipped',
      value: await sizeOf(neededFirst),
      unit: 'KB',
      limit: 170,
    },
    {
      name: 'First load: JavaScript with everything that loads eagerly, gzipped',
      value: await sizeOf(sizes.keys()),
      unit: 'KB',
      limit: 250,
    },
  ]);
});
