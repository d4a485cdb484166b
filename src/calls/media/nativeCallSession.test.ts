/*
 * Runs the session functions against a simulated Android shell and checks which requests reach it
 * and which error the caller gets.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { enterAndroidShell, leaveAndroidShell } from '@/testing/androidShell';
import { startNativeCallSession, stopNativeCallSession } from './nativeCallSession';

afterEach(() => {
  leaveAndroidShell();
  vi.useRealTimers();
});

test('the shell holds the microphone as long as a call lasts, and says why it cannot', async () => {
  const shell = enterAndroidShell(({ session }) => {
    if (session === 'direct-2') throw new Error('The microphone is in use.');
  }, 'OsmireNativeCall');
  await startNativeCallSession('direct-1');
  stopNativeCallSession('direct-1');
  expect(shell.requests).toMatchObject([
    { id: '1', action: 'start', session: 'direct-1', microphone: true },
    { id: '2', action: 'stop', session: 'direct-1', microphone: true },
  ]);
  await expect(startNativeCallSession('direct-2')).rejects.toThrow('The microphone is in use.');
});

test('a session that starts too late is stopped', async () => {
  vi.useFakeTimers();
  // This shell never replies, so only a timeout can end the request; the stop that follows comes
  // from the failed start itself.
  const shell = enterAndroidShell(() => new Promise(() => undefined), 'OsmireNativeCall');
  // The expectation is attached before the clock moves, or the rejection would find nobody
  // listening.
  const late = expect(startNativeCallSession('room-1')).rejects.toThrow('timed out');
  await vi.advanceTimersByTimeAsync(60_000);
  await late;
  expect(shell.actions).toEqual(['start', 'stop']);
});
