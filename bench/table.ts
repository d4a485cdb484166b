/*
 * Gathers the rows that tests attach as JSON and prints them as one table when the run ends.
 * `onTestEnd` collects, `onEnd` formats and decides the status, and `isExceeded` serves both the
 * table and that decision, so a row marked there also fails the run. Errors are printed as they
 * come in.
 */
import { cpus, loadavg } from 'node:os';
import type { FullResult, Reporter, TestCase, TestResult } from '@playwright/test/reporter';
import type { BenchmarkRow } from '../src/testing/benchmark.ts';

function format(value: number): string {
  if (!Number.isFinite(value)) return 'none';
  // Keeps about three digits: 123.4 becomes 123, 12.34 becomes 12.3 and 1.234 becomes 1.23.
  return value >= 100 ? String(Math.round(value)) : value.toFixed(value >= 10 ? 1 : 2);
}

/**
 * Negated on purpose: NaN compares false with everything, so `value > limit` would let it pass. A
 * value equal to its limit is within it, and a limit of 0 counts as one.
 */
const isExceeded = ({ value, limit }: BenchmarkRow) => limit !== undefined && !(value <= limit);

/** The names stay from release to release, so that two tables can be laid side by side. */
function formatTable(rows: readonly BenchmarkRow[]): string {
  const lines = [
    ['what', 'value', 'unit', 'limit'],
    ['', '', '', ''],
    ...rows.map((row) => [
      row.name,
      format(row.value),
      row.unit,
      row.limit === undefined ? '' : `${format(row.limit)}${isExceeded(row) ? ' EXCEEDED' : ''}`,
    ]),
  ];
  const widths = [0, 1, 2, 3].map((column) =>
    Math.max(...lines.map((line) => line[column]?.length ?? 0)),
  );
  return lines
    .map((line, index) => {
      const cells = widths.map((width, column) => {
        // The second line is empty in the data and becomes the rule under the heading, as wide as
        // each column.
        if (index === 1) return '-'.repeat(width);
        const cell = line[column] ?? '';
        return column === 1 ? cell.padStart(width) : cell.padEnd(width);
      });
      return `| ${cells.join(' | ')} |`;
    })
    .join('\n');
}

/** Prints what the benchmarks have measured; a limit that is exceeded fails the run. */
export default class TableReporter implements Reporter {
  private readonly rows: BenchmarkRow[] = [];

  onTestEnd({ title }: TestCase, { attachments, errors }: TestResult): void {
    for (const { body } of attachments) {
      // An attachment with a body is parsed as rows whatever its name, so tests may attach other
      // things only as files.
      if (body === undefined) continue;
      // What is no number travels as null, which would be within every limit.
      const rows: BenchmarkRow[] = JSON.parse(body.toString());
      this.rows.push(...rows.map((row) => ({ ...row, value: row.value ?? Number.NaN })));
    }
    for (const { stack, message } of errors) console.error(`${title}: ${stack ?? message}`);
  }

  onError({ stack, message }: { stack?: string; message?: string }): void {
    console.error(stack ?? message);
  }

  async onEnd({ status }: FullResult): Promise<{ status: FullResult['status'] }> {
    console.log(`\n${cpus().length} cores, load ${loadavg()[0]?.toFixed(1)}\n`);
    console.log(formatTable(this.rows));
    // Only ever turns the result to failed: without an exceeded row, the status of the run stays
    // as it was.
    return { status: this.rows.some(isExceeded) ? 'failed' : status };
  }
}
