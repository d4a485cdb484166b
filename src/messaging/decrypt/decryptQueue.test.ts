/*
 * Exercises the decryption queue from outside: first its limit, order and withdrawal with jobs
 * that end on command, then its pauses with jobs that block the thread. The queue's state is
 * shared by the whole module, so each test has to let its jobs finish.
 */
import { expect, test } from 'vitest';
import { runDecryptJob } from './decryptQueue';

test('three jobs run at a time, in their order; what nobody waits for any more is left out', async () => {
  const started: number[] = [];
  const finish = new Map<number, () => void>();
  let finished = 0;
  const leaving = new AbortController();
  const start = (n: number, signal?: AbortSignal) =>
    runDecryptJob(() => {
      started.push(n);
      return new Promise<number>((resolve, reject) => {
        finish.set(n, () => (n === 2 ? reject(new Error('broken')) : resolve(n)));
      });
    }, signal);
  // Odd numbers carry the signal. By the abort 1 and 3 are running and finish; 5 to 19 still wait
  // and are withdrawn.
  const jobs = Array.from({ length: 20 }, (_, i) =>
    start(i + 1, i % 2 ? undefined : leaving.signal).catch((error: Error) => error.message),
  );
  await expect.poll(() => started).toEqual([1, 2, 3]);
  leaving.abort();
  // Those that run go on; their places are given to the next ones, also after a failure.
  for (const n of [1, 2, 3, 4, 6, 8, 10, 12, 14, 16, 18, 20]) {
    await expect.poll(() => started).toContain(n);
    expect(started.length - finished).toBeLessThanOrEqual(3);
    finish.get(n)?.();
    await jobs[n - 1];
    finished += 1;
  }
  expect(started).toEqual([1, 2, 3, 4, 6, 8, 10, 12, 14, 16, 18, 20]);
  const gone = 'Decryption was no longer needed.';
  expect((await Promise.all(jobs)).slice(0, 7)).toEqual([1, 'broken', 3, 4, gone, 6, gone]);
  await expect(start(21, leaving.signal)).rejects.toMatchObject({ name: 'AbortError' });
});

test('the page has its turn between jobs that never wait for anything', async () => {
  const work = async () => {
    for (const until = performance.now() + 4; performance.now() < until; );
  };
  let turns = 0;
  const { port1, port2 } = new MessageChannel();
  // Each message posts the next, so `turns` counts how often the event loop got through.
  port1.onmessage = () => {
    turns += 1;
    port2.postMessage(null);
  };
  port2.postMessage(null);
  // Two jobs of 4 ms fill a turn of 8 ms; the third must wait for the page.
  await Promise.all(Array.from({ length: 10 }, () => runDecryptJob(work)));
  expect(turns).toBeGreaterThan(2);
  turns = 0;
  // Here nothing queues up, so the turn's start must outlast each single job.
  for (let i = 0; i < 10; i += 1) await runDecryptJob(work);
  expect(turns).toBeGreaterThan(2);
  port1.close();
});
