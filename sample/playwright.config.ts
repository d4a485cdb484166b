/*
 * Runs the sample as two projects on one worker, `world` before the `pictures` that depend on it.
 * The browser gets a fake microphone, fed by the WAV file that writeTune writes whenever this
 * configuration is loaded.
 */
import { defineConfig } from '@playwright/test';
import base from '../playwright.config.ts';
import { writeTune } from './tune.ts';

export default defineConfig({
  ...base,
  testDir: '.',
  projects: [
    { name: 'world', testMatch: 'world.make.ts' },
    { name: 'pictures', testMatch: 'pictures.make.ts', dependencies: ['world'] },
  ],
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
