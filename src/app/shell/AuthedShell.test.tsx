/*
 * Renders the frame at `/chat` in a browser for a newly signed-in account and watches the socket,
 * the call store and the banner store. The order of the imports matters to the first test: the
 * live features are evaluated before the frame hands its loader to `learnOwnMessages`.
 */
import '@/app/liveFeatures';
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { isSocketConnected } from '@/api/socket';
import { useCallStore } from '@/calls/callStore';
import { useMessageBannerStore } from '@/messaging/notifications/messageBannerStore';
import { ownMessagesKnown } from '@/messaging/send/overtakenKeys';
import { signInNewAccount } from '@/testing/people';
import { AuthedShell } from './AuthedShell';

const showFrame = () =>
  render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={['/chat']}>
        <AuthedShell />
      </MemoryRouter>
    </QueryClientProvider>,
  );

test('messages can leave where the live features were loaded before the frame, as by the sign-in page', async () => {
  const { id } = await signInNewAccount();
  await ownMessagesKnown(id);
});

test('a tab that nobody has looked at yet is connected', async () => {
  // Browsers draw no frames for it.
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  await signInNewAccount();
  await showFrame();
  // The frame settles by timers alone, so the connection has to come although no animation frame
  // ever runs.
  await expect.poll(isSocketConnected, { timeout: 10_000 }).toBe(true);
  vi.restoreAllMocks();
});

test('who is in a call is told of a message, too', async () => {
  await signInNewAccount();
  const frame = await showFrame();
  const { patch } = useCallStore.getState();
  // Patching the store is enough to bring up the call controls; no real call is placed.
  patch({ status: 'active' });
  await expect.element(frame.getByRole('button', { name: 'End call' })).toBeVisible();
  const news = { dialogId: 7, title: 'Ada', body: 'See you at five', avatarUrl: null };
  useMessageBannerStore.getState().push(news);
  const link = frame.getByRole('button', { name: 'Open Ada: See you at five' });
  await link.click();
  await expect.element(link).not.toBeInTheDocument();
  // The store outlives the rendered frame, so the call is ended by hand.
  patch({ status: 'idle' });
});
