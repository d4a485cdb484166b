/*
 * Runs the call screen in a real browser against the shared call store: each test patches the
 * store into a state, renders, and watches what the screen does.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useCallStore } from '@/calls/callStore';
import { CallOverlay, CallUI } from './CallUI';

// The store outlives a test, so a call left in it would appear in the next one.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  useCallStore.getState().reset();
});

test('the controls step back from a picture, and come back to the keyboard', async () => {
  const remoteStream = document.createElement('canvas').captureStream();
  useCallStore.getState().patch({ status: 'active', callType: 'video', remoteStream });
  // Only the timeouts are faked; `Date` and the rest go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await render(<CallOverlay />);
  const view = page.getByRole('dialog').element() as HTMLElement;
  (page.getByRole('button', { name: 'Mute' }).element() as HTMLElement).focus();
  // More than the 4500 ms after which the controls hide. Focus on a button shows them, but does
  // not hold them.
  vi.advanceTimersByTime(5000);
  await expect.poll(() => view.dataset.controls).toBe('hidden');
  // Tab moves the focus within the footer, whose focus handler shows the controls again.
  await userEvent.keyboard('{Tab}');
  await expect.poll(() => view.dataset.controls).toBe('shown');
});

test('a press that was on its way when it began to ring neither declines nor answers', async () => {
  useCallStore.getState().patch({ status: 'incoming', callType: 'audio' });
  await render(<CallOverlay />);
  const decline = page.getByRole('button', { name: 'Decline' }).element();
  // Asks which element a press on the middle of the button would hit. A button that is covered, or
  // takes no pointer events, is not found there.
  const isReached = () => {
    const { x, y, width, height } = decline.getBoundingClientRect();
    return decline.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  };
  // Has to be asked right after the render, before the sheet opens up to presses.
  expect(isReached()).toBe(false);
  await expect.poll(isReached).toBe(true);
});

test('a call that rings behind other windows is notified until it is over', async () => {
  const close = vi.fn();
  const shown = vi.fn();
  class FakeNotification {
    static permission = 'granted';
    close = close;
    constructor(title: string, { body }: NotificationOptions) {
      shown(title, body);
    }
  }
  vi.stubGlobal('Notification', FakeNotification);
  // The page has to look hidden before the call begins to ring.
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  await render(<CallUI missed={null} />);
  const peer = {
    id: 2,
    name: 'Omid',
    username: '',
    avatarUrl: null,
    publicKey: '',
    pqPublicKey: '',
  };
  useCallStore.getState().patch({ status: 'incoming', callId: 'omids-call', dialogId: 1, peer });
  await expect.poll(() => shown.mock.calls).toEqual([['Omid', 'Incoming audio call']]);
  expect(close).not.toHaveBeenCalled();
  // Ends the ringing, which aborts the signal that was handed to the notification.
  useCallStore.getState().reset();
  await expect.poll(() => close.mock.calls.length).toBe(1);
});
