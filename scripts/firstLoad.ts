import { gzipSync } from 'node:zlib';
import { chromium } from '@playwright/test';
import { build, preview } from 'vite';
import type { BenchmarkRow } from '../src/testing/benchmark.ts';
import { findChromium } from './chromium.ts';

const folder = 'node_modules/.cache/osmire-first-load';

/** The JavaScript that a first visit loads, gzipped, measured in a browser on a build of its own. */
export async function measureFirstLoad(): Promise<BenchmarkRow[]> {
  await build({ build: { outDir: folder, emptyOutDir: true }, logLevel: 'warn' });
  const server = await preview({
    build: { outDir: folder },
    preview: { port: 0, host: '127.0.0.1' },
  });
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await browser.newPage({ serviceWorkers: 'block' });
    let bytes = 0;
    const sizes: Promise<void>[] = [];
    page.on('response', (response) => {
      if (!new URL(response.url()).pathname.endsWith('.js')) return;
      sizes.push(
        response.body().then((body) => {
          bytes += gzipSync(body).length;
        }),
      );
    });
    const address = server.resolvedUrls?.local[0] ?? server.resolvedUrls?.network[0];
    await page.goto(`${address}login`);
    await page.getByRole('textbox').first().waitFor();
    await Promise.all(sizes);
    const untilSignIn = bytes;
    await page.waitForLoadState('networkidle');
    await Promise.all(sizes);
    return [
      {
        name: 'JavaScript until the sign-in screen shows, gzipped',
        value: untilSignIn / 1024,
        unit: 'KB',
        limit: 170,
      },
      {
        name: 'JavaScript with everything that loads eagerly, gzipped',
        value: bytes / 1024,
        unit: 'KB',
        limit: 250,
      },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
