import { defineConfig } from '@playwright/test';
import { findChromium } from '../scripts/chromium.ts';

export default defineConfig({
  testDir: '.',
  outputDir: '../test-results/bench',
  reporter: './table.ts',
  // Nothing else may run beside what is measured.
  workers: 1,
  timeout: 600_000,
  use: {
    launchOptions: {
      executablePath: findChromium(),
      args: [
        // Benchmarks tell the memory that is held.
        '--enable-precise-memory-info',
        '--js-flags=--expose-gc',
        // Rooms are measured with a microphone.
        '--use-fake-device-for-media-stream',
        '--use-fake-ui-for-media-stream',
      ],
    },
    serviceWorkers: 'block',
  },
});
