/*
 * Checks that `Awaited` shows the offline message when a read fails without a network, and that
 * the answer appears once the network is back. `Answer` joins a real query to `Awaited`, and
 * `read` fails or succeeds by the state of `onlineManager`.
 */
import { onlineManager, QueryClientProvider, useQuery } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { Awaited } from './Awaited';

// The manager is shared by the whole module, so a test that stops halfway must not leave it
// offline.
afterEach(() => onlineManager.setOnline(true));

async function read(): Promise<string> {
  if (!onlineManager.isOnline()) throw new ApiError(0);
  return 'Here it is';
}

function Answer() {
  const reading = useQuery({ queryKey: ['profile'], queryFn: read, retryDelay: 10 });
  return reading.data === undefined ? <Awaited {...reading} /> : <p>{reading.data}</p>;
}

test('without a network it says so instead of turning for hours, and goes on with the next one', async () => {
  onlineManager.setOnline(false);
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await render(
    <QueryClientProvider client={queryClient}>
      <Answer />
    </QueryClientProvider>,
  );
  await expect.element(page.getByText('You appear to be offline.')).toBeVisible();
  // The browser's own flag is restored first, because setting the manager online can start the
  // next read immediately.
  network.mockRestore();
  onlineManager.setOnline(true);
  await expect.element(page.getByText('Here it is')).toBeVisible();
});
