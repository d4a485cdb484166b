import '@/app/liveFeatures';
import { QueryClientProvider } from '@tanstack/react-query';
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { isSocketConnected } from '@/api/socket';
import { ownMessagesKnown } from '@/messaging/send/overtakenKeys';
import { signInNewAccount } from '@/testing/people';
import { AuthedShell } from './AuthedShell';

test('messages can leave where the live features were loaded before the frame, as by the sign-in page', async () => {
  const { id } = await signInNewAccount();
  await ownMessagesKnown(id);
});

test('a tab that nobody has looked at yet is connected', async () => {
  // Browsers draw no frames for it.
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  await signInNewAccount();
  await render(
    <QueryClientProvider client={queryClient}>
      <MemoryRouter initialEntries={['/chat']}>
        <AuthedShell />
      </MemoryRouter>
    </QueryClientProvider>,
  );
  await expect.poll(isSocketConnected, { timeout: 10_000 }).toBe(true);
  vi.restoreAllMocks();
});
