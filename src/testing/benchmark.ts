/** One line of the table that `npm run bench` prints. */
export interface BenchmarkRow {
  name: string;
  value: number;
  unit: string;
  /** The value must not be above it. */
  limit?: number;
}
