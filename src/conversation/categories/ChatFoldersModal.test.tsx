/*
 * Checks in a real browser that folders cannot be opened or created before the first messages are
 * in the store. The folder list is put into the query cache beforehand, so the messages are what
 * the dialog waits for.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { useMessageStore } from '@/messaging/store/messageStore';
import { testMessage } from '@/testing/messages';
import { useActiveBranchStore } from './activeBranchStore';
import { ChatFoldersModal } from './ChatFoldersModal';

test('a folder opens once the messages are known that are older than that', async () => {
  const dialogId = 7;
  const folder = { id: 'tents', name: 'Tents', messageIds: [] };
  queryClient.setQueryData(['ai-categories', dialogId], {
    document: { categories: [folder] },
  });
  const nothing = () => undefined;
  await render(
    <QueryClientProvider client={queryClient}>
      <ChatFoldersModal open onClose={nothing} dialogId={dialogId} onSortWithAi={nothing} />
    </QueryClientProvider>,
  );
  await expect.element(page.getByRole('button', { name: 'New folder' })).toBeDisabled();
  // This looks once without waiting, so it has to follow the awaited check above, which proves
  // that the dialog is drawn.
  expect(page.getByRole('button', { name: 'Tents' }).query()).toBeNull();

  const messages = [testMessage({ id: 41, dialogId })];
  useMessageStore.getState().setInitial(dialogId, { messages, hasMore: false, nextBeforeId: null });
  await page.getByRole('button', { name: 'Tents' }).click();
  // The only loaded message has id 41, which therefore becomes the mark after which messages count
  // as new.
  expect(useActiveBranchStore.getState().active[dialogId]).toEqual({
    categoryId: 'tents',
    since: 41,
  });
});
