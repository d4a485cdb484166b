/*
 * Checks with real timers that steady news neither keep a slow reading from ending nor get lost.
 */
import { QueryObserver } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { refreshQueries } from './refreshQueries';

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test('while news keep coming, what takes longer to read is still read to its end', async () => {
  const queryKey = ['long list'];
  let news = 0;
  const queryFn = async () => {
    const known = news;
    await wait(1200);
    return known;
  };
  const leave = new QueryObserver(queryClient, { queryKey, queryFn }).subscribe(() => undefined);
  await expect.poll(() => queryClient.getQueryData(queryKey), { timeout: 5000 }).toBe(0);
  // News come every 200 ms for 2.5 seconds, while a reading takes 1.2. Begun anew each time, none
  // would end in this loop.
  const end = performance.now() + 2500;
  while (performance.now() < end) {
    news += 1;
    refreshQueries(queryKey);
    await wait(200);
  }
  expect(queryClient.getQueryData(queryKey)).toBeGreaterThan(0);
  // The last news came during a reading, so one more has to follow.
  await expect.poll(() => queryClient.getQueryData(queryKey), { timeout: 5000 }).toBe(news);
  leave();
});
