import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { defineConfig } from '@playwright/test';
import { findChromium } from './scripts/chromium.ts';

function findFreePort(): Promise<number> {
  return new Promise((resolve, reject) => {
    const probe = createServer();
    probe.on('error', reject);
    probe.listen(0, '127.0.0.1', () => {
      const address = probe.address();
      probe.close(() => resolve(typeof address === 'object' && address ? address.port : 0));
    });
  });
}

// Every worker reads this file again and has to find the same server.
process.env.OSMIRE_E2E_PORT ??= String(await findFreePort());
const port = process.env.OSMIRE_E2E_PORT;
const origin = `http://localhost:${port}`;
// A build of its own: `npm start` or another run may be going on beside this one.
const folder = relative('.', join(tmpdir(), `osmire-e2e-${port}`));

export default defineConfig({
  testDir: 'e2e',
  reporter: 'dot',
  // One race must not hold back everybody's work; `npm test` names what needed it.
  retries: process.env.CI ? 1 : 0,
  fullyParallel: true,
  timeout: 120_000,
  expect: { timeout: 15_000 },
  webServer: {
    cwd: import.meta.dirname,
    command:
      `npx vite build --config e2e/vite.config.ts --outDir ${folder} --emptyOutDir --logLevel warn && ` +
      `npx vite preview --outDir ${folder} --port ${port} --strictPort --bypass-lock`,
    url: `${origin}/api/health`,
    env: { OSMIRE_TEST_SERVER: '1' },
    timeout: 180_000,
  },
  use: {
    baseURL: origin,
    launchOptions: { executablePath: findChromium() },
    actionTimeout: 30_000,
    screenshot: 'only-on-failure',
    // Without a graphics chip, moving colours under glass keep a whole core busy for every page.
    contextOptions: { reducedMotion: 'reduce' },
    // Tests of anything else decide themselves what the network answers.
    serviceWorkers: 'block',
  },
});
