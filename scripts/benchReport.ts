/*
 * Collects benchmark rows in a JSON file and prints them as one table at the end. The file carries
 * the state between module instances: setup creates it and adds the first-load figures, addRows
 * appends, and teardown reads, empties and prints it. So setup has to run before anything else
 * here.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { BenchmarkRow } from '../src/testing/benchmark.ts';
import { measureFirstLoad } from './firstLoad.ts';

// The browser's results and the report at the end run in module instances of their own.
const file = 'node_modules/.cache/osmire-bench.json';

function readRows(): BenchmarkRow[] {
  return JSON.parse(readFileSync(file, 'utf8')) as BenchmarkRow[];
}

export function addRows(rows: readonly BenchmarkRow[]): void {
  writeFileSync(file, JSON.stringify([...readRows(), ...rows]));
}

function format(value: number): string {
  // About three digits: 123.4 gives 123, 12.34 gives 12.3 and 1.234 gives 1.23.
  return value >= 100 ? String(Math.round(value)) : value.toFixed(value >= 10 ? 1 : 2);
}

function printTable(rows: readonly BenchmarkRow[]): void {
  const lines = [
    ['what', 'value', 'unit', 'limit'],
    ...rows.map(({ name, value, unit, limit }) => [
      name,
      format(value),
      unit,
      limit === undefined ? '' : `${format(limit)}${value > limit ? ' EXCEEDED' : ''}`,
    ]),
  ];
  const widths = [0, 1, 2, 3].map((column) =>
    Math.max(...lines.map((line) => line[column]?.length ?? 0)),
  );
  const print = (cells: readonly string[]) =>
    console.log(`| ${cells.map((cell, i) => cell.padEnd(widths[i] ?? 0)).join(' | ')} |`);
  console.log();
  for (const [index, line] of lines.entries()) {
    print(line);
    if (index === 0) print(widths.map((width) => '-'.repeat(width)));
  }
}

export async function setup(): Promise<void> {
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, '[]');
  addRows(await measureFirstLoad());
}

export function teardown(): void {
  const rows = readRows();
  // Called once more for every browser.
  if (rows.length === 0) return;
  // Emptied before printing, so a further call finds no rows and returns early.
  writeFileSync(file, '[]');
  printTable(rows);
  // Sets the exit code instead of exiting, so the run can still finish; a value equal to its limit
  // passes.
  if (rows.some(({ value, limit }) => limit !== undefined && value > limit)) process.exitCode = 1;
}
