/*
 * Reuses the test configuration for benchmarks: one file runs in the browser, and its rows reach
 * `addRows` through a command.
 */
import { defineConfig, mergeConfig } from 'vitest/config';
import { addRows } from './scripts/benchReport.ts';
import type { BenchmarkRow } from './src/testing/benchmark.ts';
import testConfig from './vitest.config.ts';

/**
 * Scalars replace those of the tests, so the timeout grows from 20 seconds to ten minutes; the
 * browser settings stay and gain the command.
 */
const config = mergeConfig(
  testConfig,
  defineConfig({
    test: {
      globalSetup: ['scripts/benchReport.ts'],
      fileParallelism: false,
      testTimeout: 600_000,
      browser: {
        commands: {
          // Runs in Node, though the page calls it, so the rows must be serializable.
          reportBenchmark: (_context, rows: BenchmarkRow[]) => addRows(rows),
        },
      },
    },
  }),
);
// Merging would add to the list of tests.
config.test.include = ['src/testing/benchmarks.run.ts'];
export default config;
