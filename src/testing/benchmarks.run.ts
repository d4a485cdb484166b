/*
 * Makes one test of every `.bench.ts` file under `/src`: it imports the file, runs the exports
 * whose names begin with `bench` one after another and passes their rows to the `reportBenchmark`
 * browser command.
 */
import { test } from 'vitest';
import { commands } from 'vitest/browser';
import type { BenchmarkRow } from './benchmark';

type Benchmark = () => BenchmarkRow[] | Promise<BenchmarkRow[]>;

declare module 'vitest/browser' {
  interface BrowserCommands {
    reportBenchmark: (rows: BenchmarkRow[]) => Promise<void>;
  }
}

/**
 * Without `eager` the glob gives loaders, so a file is imported only inside its own test.
 */
const files = import.meta.glob<Record<string, unknown>>('/src/**/*.bench.ts');

for (const [file, load] of Object.entries(files)) {
  test(file, async () => {
    for (const [name, exported] of Object.entries(await load())) {
      if (name.startsWith('bench')) await commands.reportBenchmark(await (exported as Benchmark)());
    }
  });
}
