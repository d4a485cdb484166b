/*
 * Checks how server lists are cleaned and how fetchIceServers caches them, with a stubbed fetch
 * and a clock moved by hand. The cache is module state that nothing here resets, so the steps of
 * the second test build on each other and must keep their order.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { publicStunServers } from '@/lib/buildSettings';
import { fetchIceServers, sanitizeIceServers } from './iceServers';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('takes from the server only what a connection can use', () => {
  const turn = { username: 'ada', credential: 'secret' };
  // The mixed entry splits in two, stun first, and loses 'http:c', 4 and credentialType; 'turn:d'
  // has no credential.
  expect(
    sanitizeIceServers([
      { urls: ['turns:b', 'stun:a', 'http:c', 4], ...turn, credentialType: 'x' },
      { urls: 'turn:d', username: 'ada' },
      { urls: 5 },
      null,
    ]),
  ).toEqual([{ urls: ['stun:a'] }, { urls: ['turns:b'], ...turn }]);
  expect(sanitizeIceServers({ urls: 'stun:a' })).toEqual([]);
});

test('keeps the servers while they are good, and does without the server when it fails', async () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const answer = vi.fn<() => Response>();
  vi.stubGlobal('fetch', async () => answer());
  const ask = async () => (await fetchIceServers()).flatMap(({ urls }) => urls);
  const failing = () => new Response('', { status: 500 });
  const naming = (url: string) => () => Response.json({ iceServers: [{ urls: url }] });

  answer.mockImplementation(failing);
  expect(await ask()).toEqual(publicStunServers);
  // Asked anew at once.
  answer.mockImplementation(naming('stun:a'));
  expect(await ask()).toEqual(['stun:a']);
  answer.mockImplementation(naming('stun:b'));
  // Without an expiresAt the list lasts 300 s, less the 60 s margin: at 239 s it is still reused.
  vi.setSystemTime(1_000_000 + 239_000);
  expect(await ask()).toEqual(['stun:a']);
  vi.setSystemTime(1_000_000 + 240_000);
  // Due for renewal at 240 s but not expired until 300 s, so a failure keeps it.
  answer.mockImplementation(failing);
  expect(await ask()).toEqual(['stun:a']);
  answer.mockImplementation(naming('stun:b'));
  expect(await ask()).toEqual(['stun:b']);
});
