/*
 * Checks with a fake clock that whatever is read ahead waits out one endless reading only once.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { readFirst, whenLineIsFree } from './readFirst';

afterEach(() => {
  vi.useRealTimers();
});

test('a long download holds up what is read ahead once, not each reading anew', async () => {
  vi.useFakeTimers();
  void readFirst(new Promise(() => undefined));
  const read = vi.fn();
  const readAhead = async () => {
    for (const dialogId of [1, 2, 3]) {
      await whenLineIsFree();
      read(dialogId);
    }
  };
  void readAhead();
  // At 9 seconds the patience of 10 still holds; at 11 it has run out for all three.
  await vi.advanceTimersByTimeAsync(9000);
  expect(read).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  expect(read).toHaveBeenCalledTimes(3);
});
