/*
 * Puts the move question to a page that is already leaving: the answer is still 'moved', but no
 * reload may follow.
 */
import { expect, test, vi } from 'vitest';
import type { MoveQuestion } from '@/contract/workerMessages';
import { answerServiceWorker } from './serviceWorker';

test('a page that is being left for another address is not loaded again for a new release', async () => {
  // Only setInterval is faked, so the real setTimeout still ends the pause below.
  vi.useFakeTimers({ toFake: ['setInterval'] });
  answerServiceWorker();
  window.dispatchEvent(new Event('beforeunload'));
  const leave = vi.fn();
  // Added after the first beforeunload was sent, so only a further attempt to leave would call it.
  window.addEventListener('beforeunload', leave);
  const { port1, port2 } = new MessageChannel();
  const answer = new Promise((resolve) => {
    port1.onmessage = ({ data }) => resolve(data);
  });
  const data: MoveQuestion = { type: 'sw-move', url: null, version: 'the next one' };
  navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data, ports: [port2] }));
  expect(await answer).toBe('moved');
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(leave).not.toHaveBeenCalled();
  vi.useRealTimers();
});
