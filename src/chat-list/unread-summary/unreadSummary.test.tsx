/*
 * Follows the unread summary banner from the rendered component to the requests that it causes.
 * Each run starts with a new reader and a channel in which somebody else has written one message,
 * so there is something unread. The test then opens the conversation to AI, adds a message, shows
 * and hides the conversation beside the list, and takes the consent back. The request log proves
 * that nothing was asked too early.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { dialogListChanged } from '@/messaging/api/dialogChanged';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { addTestMessages, createTestChannel } from '@/testing/conversations';
import { requestLog } from '@/testing/network';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { UnreadSummaryBanner } from './UnreadSummaryBanner';

let writer: number;
let channel: number;

beforeEach(async () => {
  // The writer is registered before the reader signs in, and the message is sent in the writer's
  // name, because one's own messages are not unread.
  writer = (await registerTestAccount()).id;
  const { id } = await signInNewAccount();
  channel = await createTestChannel([writer, id], 'News');
  await addTestMessages(channel, writer, ['The bridge is closed']);
});

afterEach(() => queryClient.clear());

const asked = () => requestLog.filter((line) => line === 'POST /api/ai/modules').length;

test('unread messages are summed up once their conversation is open to AI, and as long as it is', async () => {
  requestLog.length = 0;
  const list = (openDialogId: number | null) => (
    <QueryClientProvider client={queryClient}>
      <UnreadSummaryBanner openDialogId={openDialogId} />
    </QueryClientProvider>
  );
  const { getByRole, container, rerender } = await render(list(null));
  await expect.poll(() => requestLog).toContain('GET /api/chat/dialogs');
  // Gives a summary request time to appear after the dialogs have been asked for, since its
  // absence cannot be awaited.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(asked()).toBe(0);

  const { enableForDialog, revokeE2eeConsent } = useAiSettingsStore.getState();
  enableForDialog(channel);
  const banner = getByRole('status');
  await expect.element(banner).toHaveTextContent('The bridge is closed');
  // Measured with the first summary in place, to compare with the moment in which the next one is
  // pending.
  const { height } = banner.element().getBoundingClientRect();

  await addTestMessages(channel, writer, ['The road, too']);
  await dialogListChanged();
  // An outdated text only turns invisible and keeps its room, so the rows below the banner do not
  // jump.
  expect(banner.element().getBoundingClientRect().height).toBe(height);
  await expect.element(banner).toHaveTextContent('2 new messages');

  // Who has the conversation before them needs no summary of it.
  await rerender(list(channel));
  await expect.poll(() => container.textContent).toBe('');
  await rerender(list(null));
  await expect.element(banner).toHaveTextContent('2 new messages');

  // Taking the consent back must remove a summary that is already on screen, not just prevent the
  // next.
  revokeE2eeConsent(channel);
  await expect.poll(() => container.textContent).toBe('');
});
