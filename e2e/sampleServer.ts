import { readFileSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, BrowserContextOptions } from '@playwright/test';
import { preview } from 'vite';
import { restoreKeys, signIn } from './signIn.ts';

/** The server of `npm start -- --mode sample`, with the build of the journeys and a fresh copy of its world. */
export async function startSampleServer() {
  process.env.OSMIRE_TEST_SERVER = '';
  const server = await preview({
    mode: 'sample',
    logLevel: 'silent',
    build: { outDir: join(tmpdir(), `osmire-e2e-${process.env.OSMIRE_E2E_PORT}`) },
    preview: { port: 0 },
  });
  const { port } = server.httpServer.address() as AddressInfo;
  return {
    origin: `http://localhost:${port}`,
    close: async () => {
      await server.close();
      rmSync(join('.local-server', String(port)), { recursive: true, force: true });
    },
  };
}

/** What the README says of somebody in the sample world. */
export function sampleAccount(username: string) {
  const row = readFileSync('README.md', 'utf8').match(
    new RegExp(`^\\| \`${username}\` \\|.*\`(.+)\` \\| \`(.+)\` \\|$`, 'm'),
  );
  const [, password = '', recoveryKey = ''] = row ?? [];
  return { username, password, recoveryKey };
}

/** The whole app of somebody with a past, in a world of its own. */
export async function openSampleApp(browser: Browser, options: BrowserContextOptions = {}) {
  const server = await startSampleServer();
  const context = await browser.newContext({
    baseURL: server.origin,
    reducedMotion: 'reduce',
    serviceWorkers: 'block',
    permissions: ['camera', 'microphone'],
    ...options,
  });
  const close = async () => {
    await context.close();
    await server.close();
  };
  try {
    const page = await context.newPage();
    const mina = sampleAccount('mina');
    await signIn(page, mina);
    await restoreKeys(page, mina.recoveryKey);
    return { page, close };
  } catch (error) {
    await close();
    throw error;
  }
}
