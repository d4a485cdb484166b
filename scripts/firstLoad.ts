import { execFileSync } from 'node:child_process';
import { gzipSync } from 'node:zlib';
import { chromium } from '@playwright/test';
import { preview } from 'vite';
import type { BenchmarkRow } from '../src/testing/benchmark.ts';
import { findChromium } from './chromium.ts';

const folder = 'node_modules/.cache/osmire-first-load';

function buildRelease(): void {
  execFileSync(
    'npx',
    ['vite', 'build', '--outDir', folder, '--emptyOutDir', '--logLevel', 'warn'],
    {
      // Vitest has set another one, with which the build takes React's development version.
      env: { ...process.env, NODE_ENV: 'production' },
      stdio: 'inherit',
    },
  );
}

/** The JavaScript that a first visit loads, gzipped, measured in a browser on a build of its own. */
export async function measureFirstLoad(): Promise<BenchmarkRow[]> {
  buildRelease();
  const server = await preview({
    build: { outDir: folder },
    preview: { port: 0, host: '127.0.0.1' },
  });
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await browser.newPage({ serviceWorkers: 'block' });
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
    const address = server.resolvedUrls?.local[0] ?? server.resolvedUrls?.network[0];
    await page.goto(`${address}login`);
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
    return [
      {
        name: 'JavaScript until the sign-in screen shows, gzipped',
        value: await sizeOf(neededFirst),
        unit: 'KB',
        limit: 170,
      },
      {
        name: 'JavaScript with everything that loads eagerly, gzipped',
        value: await sizeOf(sizes.keys()),
        unit: 'KB',
        limit: 250,
      },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
