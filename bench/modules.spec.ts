/*
 * Makes a test of its own for each `.bench.ts` file below `src`, run in `benchPage` and reported
 * as rows.
 */
import { readdirSync } from 'node:fs';
import { test } from './release.ts';

const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.bench.ts'))
  .sort();

for (const file of files) {
  test(file, async ({ benchPage, report }) => {
    await report(await benchPage.evaluate((path) => window.runBenchmarks(path), `src/${file}`));
  });
}
