/*
 * Runs `untilAnswered` on a fake clock against an attempt that is refused a set number of times,
 * with the connection status and an abort signal as the other inputs. The status lives in a store
 * shared by the tests, so it is set around each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useConnectionStatusStore } from '@/messaging/store/connectionStatusStore';
import { untilAnswered } from './untilAnswered';

const { setStatus } = useConnectionStatusStore.getState();
const busy = new Error('The server is busy');
let session: AbortController;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  session = new AbortController();
  setStatus('connected');
});
afterEach(() => {
  vi.useRealTimers();
  setStatus('connecting');
});

/**
 * The mock records a call before running it, so the count includes the current one: with
 * `refusals` 1, the first call throws and the second returns.
 */
function begin(refusals: number, isWatched: boolean) {
  const attempt = vi.fn(async () => {
    if (attempt.mock.calls.length <= refusals) throw busy;
    return 'sealed';
  });
  const isUnanswered = (error: unknown) => error === busy;
  const patience = { isUnanswered, ended: session.signal, isWatched };
  // A rejection becomes a value, so it is handled while the clock advances and compares like a
  // result.
  const outcome = untilAnswered(attempt, patience).catch((error: unknown) => error);
  return { attempt, outcome };
}

// Five attempts are the limit unwatched, four when watched.
test.each([
  ['what goes on by itself outlives', 4, false, 'sealed'],
  ['what goes on by itself does not wait for ever for', 5, false, busy],
  ['what somebody looks on at outlives', 3, true, 'sealed'],
  ['what somebody looks on at is over soon with', 4, true, busy],
] as const)('%s a server that refuses %s times', async (_, refusals, isWatched, expected) => {
  const { attempt, outcome } = begin(refusals, isWatched);
  await vi.advanceTimersByTimeAsync(250);
  expect(attempt).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(isWatched ? 5000 : 11_000);
  expect(await outcome).toBe(expected);
});

test('a line that breaks meanwhile is waited for, unless somebody looks on', async () => {
  const patient = begin(1, false);
  const watched = begin(1, true);
  await vi.advanceTimersByTimeAsync(100);
  setStatus('reconnecting');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await watched.outcome).toBe(busy);
  expect(patient.attempt).toHaveBeenCalledTimes(1);
  // The clock stands still from here, so the reconnection itself must set off the second attempt.
  setStatus('connected');
  expect(await patient.outcome).toBe('sealed');
});

test('a session that ends takes its pause with it', async () => {
  const { attempt, outcome } = begin(1, false);
  await vi.advanceTimersByTimeAsync(100);
  // No timer runs after this, so only the abort can end the pause.
  session.abort(busy);
  expect(await outcome).toBe(busy);
  expect(attempt).toHaveBeenCalledTimes(1);
});
