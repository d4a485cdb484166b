/*
 * Tests the cache of object URLs, the load queue and the detection of fast scrolling. All three
 * keep their state in their modules, so it outlives a test: the cache is emptied after each one,
 * but pins are not, and a test has to undo its own.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  dropAllBlobUrls,
  evictBlobUrls,
  getCachedBlobUrl,
  heldMedia,
  pinBlobUrl,
  putCachedBlobUrl,
  unpinBlobUrl,
} from './blobUrls';
import { isFastScrolling, reportScrollPosition } from './fastScroll';
import { enqueueMediaLoad } from './loadQueue';

const MB = 2 ** 20;
const put = (key: string, bytes = 1) =>
  putCachedBlobUrl(key, URL.createObjectURL(new Blob()), bytes, new Blob());

afterEach(() => {
  vi.useRealTimers();
  dropAllBlobUrls();
});

test('the files in memory stay within their limits, those on the screen always', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  pinBlobUrl('shown');
  // Three times 40 MB is more than the 96 MB allowed. 'shown' is the oldest but pinned, so 'a'
  // goes and 80 MB stay.
  for (const key of ['shown', 'a', 'b']) put(key, 40 * MB);
  expect(getCachedBlobUrl('shown')).toBeDefined();
  expect([getCachedBlobUrl('a'), heldMedia().bytes]).toEqual([undefined, 80 * MB]);
  for (let i = 0; i < 130; i += 1) put(`small ${i}`);
  expect(heldMedia().files).toBe(120);
  // Just over the ten minutes that an unused file may stay.
  vi.setSystemTime(Date.now() + 601_000);
  evictBlobUrls();
  expect(heldMedia()).toEqual({ files: 1, bytes: 40 * MB });
  // Unpinning evicts by itself, and 'shown' has been idle too long by now.
  unpinBlobUrl('shown');
  expect(heldMedia().files).toBe(0);
});

test('two loads run at a time, the newest first; one that nobody wants any more never starts', async () => {
  const started: string[] = [];
  const finish: (() => void)[] = [];
  const leaving = new AbortController();
  const load = (name: string, signal = new AbortController().signal) =>
    enqueueMediaLoad(() => {
      started.push(name);
      return new Promise<void>((resolve) => finish.push(resolve));
    }, signal);
  // '1' and '2' take both places at once; the others wait, and the last to come is the first to
  // go.
  const loads = ['1', '2', 'A', 'B', 'C'].map((name) => load(name));
  const unwanted = load('D', leaving.signal);
  leaving.abort();
  await expect(unwanted).rejects.toThrow('Media loading was aborted.');
  for (let i = 0; i < 5; i += 1) {
    await expect.poll(() => finish.length).toBeGreaterThan(i);
    finish[i]?.();
  }
  await Promise.all(loads);
  expect(started).toEqual(['1', '2', 'C', 'B', 'A']);
});

test('a list that flies is noticed until it rests', () => {
  vi.useFakeTimers();
  const scroll = (offset: number) => {
    vi.advanceTimersByTime(20);
    reportScrollPosition(offset);
    return isFastScrolling();
  };
  // At 20 ms a step, 50 pixels make 2.5 per millisecond, above the 1.1 that count as fast. The
  // slow last step does not end it; only rest does.
  expect([scroll(0), scroll(10), scroll(60), scroll(61)]).toEqual([false, false, true, true]);
  vi.advanceTimersByTime(130);
  expect(isFastScrolling()).toBe(false);
});
