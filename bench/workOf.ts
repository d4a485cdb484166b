import type { CDPSession } from '@playwright/test';

/** Milliseconds that the page has worked so far, drawing included. */
export async function workOf(devtools: CDPSession): Promise<number> {
  const { metrics } = await devtools.send('Performance.getMetrics');
  return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0) * 1000;
}
