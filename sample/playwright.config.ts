import { defineConfig } from '@playwright/test';
import base from '../playwright.config.ts';
import { writeTune } from './tune.ts';

/** Makes the sample world (`world.make.ts`), then the pictures of the README in it (`pictures.make.ts`). */
export default defineConfig({
  ...base,
  testDir: '.',
  testMatch: '*.make.ts',
  outputDir: '../test-results/sample',
  reporter: 'list',
  fullyParallel: false,
  workers: 1,
  timeout: 900_000,
  use: {
    ...base.use,
    launchOptions: {
      ...base.use?.launchOptions,
      args: [
        '--use-fake-ui-for-media-stream',
        '--use-fake-device-for-media-stream',
        `--use-file-for-fake-audio-capture=${writeTune()}`,
      ],
    },
  },
});
