/*
 * Puts the fill functions and `runBenchmarks` on `window`, where a test can reach them through
 * `page.evaluate`.
 */
import type { BenchmarkRow } from '@/testing/benchmark';
import { fillCaches } from './fillCaches';
import { fillConversation } from './fillConversation';
import { fillDay } from './fillDay';
import { fillList, sealMessages } from './fillList';
import { fillMemory } from './fillMemory';

type Benchmark = () => BenchmarkRow[] | Promise<BenchmarkRow[]>;

/**
 * Holds a loader for each file, not its exports: a module is loaded when its benchmarks are asked
 * for.
 */
const files = import.meta.glob<Record<string, Benchmark>>('/src/**/*.bench.ts');

declare global {
  interface Window {
    /** Calls what a file exports, one after the other. */
    runBenchmarks: (file: string) => Promise<BenchmarkRow[]>;
    fillCaches: typeof fillCaches;
    fillConversation: typeof fillConversation;
    fillDay: typeof fillDay;
    fillList: typeof fillList;
    fillMemory: typeof fillMemory;
    sealMessages: typeof sealMessages;
  }
}

Object.assign(window, {
  fillCaches,
  fillConversation,
  fillDay,
  fillList,
  fillMemory,
  sealMessages,
});

window.runBenchmarks = async (file) => {
  const rows: BenchmarkRow[] = [];
  // The keys begin with a slash, so `src/a.bench.ts` is looked up as `/src/a.bench.ts`. An unknown
  // path gives no rows and no error.
  for (const benchmark of Object.values((await files[`/${file}`]?.()) ?? {})) {
    rows.push(...(await benchmark()));
  }
  return rows;
};
