/*
 * Runs the reminders link in a browser, with the router in memory, while the server refuses the
 * request for saved messages.
 */
import { MemoryRouter, useLocation } from 'react-router';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { createSavedMessages, getDialogs } from '@/messaging/api/dialogs';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { useReminderLink } from './useReminderLink';

// Runs after a failed test too, so that its fault does not reach the next one.
afterEach(() => controlServer({ clear: true }));

/**
 * Prints the current address, which lets the test read where the hook has led.
 */
function Address() {
  useReminderLink(true);
  const { pathname, search } = useLocation();
  return pathname + search;
}

test('the link to the reminders works without the server, once the list has been read', async () => {
  await signInNewAccount();
  const { dialogId } = await createSavedMessages();
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  // Set only once the conversation exists and the list is cached, as both steps need the server.
  await controlServer({
    fault: { path: '/api/chat/dialogs/saved', kind: 'refuse', status: 503, times: 9 },
  });
  await render(<Address />, {
    wrapper: ({ children }) => (
      <MemoryRouter initialEntries={['/chat?reminders=1']}>{children}</MemoryRouter>
    ),
  });
  await expect.element(page.getByText(`/chat/${dialogId}?tab=reminders`)).toBeVisible();
});
