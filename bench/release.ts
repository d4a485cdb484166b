import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test as base, type Page } from '@playwright/test';
import { build, preview } from 'vite';
import type { BenchmarkRow } from '../src/testing/benchmark.ts';

interface Release {
  world: string;
  /** Asks the local server for what only tests may. Apart from the browser, whose session it must not touch. */
  control: <Answer>(route: string, data: object) => Promise<Answer>;
  /** Adds lines to the table. */
  report: (rows: readonly BenchmarkRow[]) => Promise<void>;
  /** A page that holds the benchmarks of the modules, on the origin of the app. */
  benchPage: Page;
}

/** The app as people get it, delivered by the local server. */
export const test = base.extend<Release, { origin: string }>({
  origin: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names from this pattern
    async ({}, use) => {
      process.env.OSMIRE_TEST_SERVER = '1';
      const outDir = mkdtempSync(join(tmpdir(), 'osmire-bench-'));
      const options = { logLevel: 'error', build: { outDir } } as const;
      await build({ ...options, build: { outDir, emptyOutDir: true } });
      await build({ ...options, configFile: 'bench/vite.config.ts' });
      const server = await preview({ ...options, preview: { port: 0 } });
      await use(server.resolvedUrls?.local[0] ?? '');
      await server.close();
      rmSync(outDir, { recursive: true });
    },
    { scope: 'worker', timeout: 120_000 },
  ],
  baseURL: async ({ origin }, use) => use(origin),

  // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names from this pattern
  world: async ({}, use) => use(randomUUID()),

  context: async ({ context, world, baseURL }, use) => {
    await context.addCookies([{ name: 'osmire_world', value: world, url: baseURL }]);
    await use(context);
  },

  control: async ({ playwright, world, baseURL }, use) => {
    const Cookie = `osmire_world=${world}; csrf_token=bench`;
    const extraHTTPHeaders = { Cookie, 'X-CSRF-Token': 'bench' };
    const server = await playwright.request.newContext({ baseURL, extraHTTPHeaders });
    await use(async (route, data) => (await server.post(`/api/_control${route}`, { data })).json());
    await server.dispose();
  },

  benchPage: async ({ context }, use) => {
    const page = await context.newPage();
    await page.goto('/bench/index.html');
    await use(page);
  },

  // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names from this pattern
  report: async ({}, use, testInfo) => {
    await use((rows) => testInfo.attach('rows', { body: JSON.stringify(rows) }));
  },
});
