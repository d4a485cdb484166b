import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useCallStore } from '@/calls/callStore';
import { CallOverlay } from './CallUI';

afterEach(() => {
  vi.useRealTimers();
  useCallStore.getState().reset();
});

test('the controls step back from a picture, but not from under the keyboard', async () => {
  const remoteStream = document.createElement('canvas').captureStream();
  useCallStore.getState().patch({ status: 'active', callType: 'video', remoteStream });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await render(<CallOverlay />);
  const view = page.getByRole('dialog').element() as HTMLElement;
  const aWhileLater = async () => {
    vi.advanceTimersByTime(5000);
    await new Promise(requestAnimationFrame);
    return view.dataset.controls;
  };
  (page.getByRole('button', { name: 'Mute' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Tab}');
  expect([await aWhileLater(), await aWhileLater()]).toEqual(['shown', 'shown']);
  (document.activeElement as HTMLElement).blur();
  await expect.poll(aWhileLater).toBe('hidden');
});
