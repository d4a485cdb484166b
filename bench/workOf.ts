import type { CDPSession } from '@playwright/test';

/** What a page does for itself, without painting and without what the browser does around it. */
export const ownWork = ['ScriptDuration', 'RecalcStyleDuration', 'LayoutDuration'];

/** Milliseconds that the page has worked so far: in all, or in the named parts. */
export async function workOf(devtools: CDPSession, parts = ['TaskDuration']): Promise<number> {
  const { metrics } = await devtools.send('Performance.getMetrics');
  const durations = metrics.filter(({ name }) => parts.includes(name));
  return durations.reduce((sum, { value }) => sum + value * 1000, 0);
}
