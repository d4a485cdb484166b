/*
 * Checks the lock from both sides: calls within one tab share a queue, while a copy of the module
 * loaded in another tab has queues of its own and meets this one only at the Web Lock. The tests
 * cover order, failures, a holder that disappears and a browser without Web Locks. Opened tabs are
 * kept in `tabs` and closed after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type OtherTab, openOtherTab } from '@/testing/otherTab';
import { CryptoLockUnavailableError, onCryptoLockAcquired, withCryptoLock } from './cryptoLock';

const tabs: OtherTab[] = [];

async function loadLockInOtherTab() {
  const tab = openOtherTab();
  tabs.push(tab);
  return tab.load<typeof import('./cryptoLock')>('/src/crypto/cryptoLock.ts');
}

afterEach(() => {
  for (const tab of tabs.splice(0)) tab.close();
  vi.restoreAllMocks();
});

const pause = () => new Promise((resolve) => setTimeout(resolve, 5));

test('work under one key never overlaps, and what a tab queues meanwhile runs before the next tab', async () => {
  const other = await loadLockInOtherTab();
  const log: string[] = [];
  const work = (name: string) => async () => {
    log.push(`${name} begins`);
    await pause();
    log.push(`${name} ends`);
  };
  let joined: Promise<void> | undefined;
  const first = withCryptoLock('omr1:1:2', async () => {
    await work('first')();
    // Not awaited here: the lock is not re-entrant, so `first` would wait for itself.
    joined = withCryptoLock('omr1:1:2', work('joined'));
  });
  // This one waits for the Web Lock, which the first tab holds.
  const elsewhere = other.withCryptoLock('omr1:1:2', work('elsewhere'));
  await Promise.all([first, elsewhere]);
  await joined;
  expect(log).toEqual(
    ['first', 'joined', 'elsewhere'].flatMap((n) => [`${n} begins`, `${n} ends`]),
  );
});

test('a failure reaches its caller alone, and other keys do not wait', async () => {
  const acquired: string[] = [];
  const unsubscribe = onCryptoLockAcquired((key) => acquired.push(key));
  let release = () => {};
  const held = withCryptoLock('a', () => new Promise<void>((resolve) => (release = resolve)));
  const failing = withCryptoLock('b', () => {
    throw new Error('broken');
  });
  // Queued behind the failing call, so both run under one acquisition of the lock.
  const following = withCryptoLock('b', () => 'fine');
  await expect(failing).rejects.toThrow('broken');
  expect(await following).toBe('fine');
  release();
  await held;
  expect(await withCryptoLock('b', () => 'again')).toBe('again');
  unsubscribe();
  await withCryptoLock('b', () => undefined);
  // One acquisition served `failing` and `following`, another `again`; the last call came after
  // unsubscribing.
  expect(acquired.filter((key) => key === 'b')).toHaveLength(2);
});

test('a closed tab leaves the lock to the next one', async () => {
  const other = await loadLockInOtherTab();
  await new Promise<void>((begun) => {
    void other.withCryptoLock('c', () => {
      begun();
      // Never settles, so that only closing the tab can free the lock.
      return new Promise(() => undefined);
    });
  });
  const next = withCryptoLock('c', () => 'next');
  tabs.pop()?.close();
  expect(await next).toBe('next');
});

test('without Web Locks nothing runs', async () => {
  vi.spyOn(navigator, 'locks', 'get').mockReturnValue(undefined as never);
  const work = vi.fn();
  // Without Web Locks the first call fails and removes its queue before it returns, so the second
  // fails in a queue of its own.
  const calls = [withCryptoLock('d', work), withCryptoLock('d', work)];
  for (const call of calls) await expect(call).rejects.toThrow(CryptoLockUnavailableError);
  expect(work).not.toHaveBeenCalled();
});
