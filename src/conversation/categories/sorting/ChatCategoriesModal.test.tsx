/*
 * Renders the categories modal and a single row in a real browser and checks what people see. The
 * first test talks to the test server, because clearing must really remove the stored document;
 * the second needs only the stores and a category made by hand.
 */
import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { afterAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { getAiCategories, putAiCategories } from '@/conversation/categories/categoriesApi';
import type { DialogCategory } from '@/conversation/categories/categoriesDocument';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { createTestDialog } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { findBarriers } from '@/testing/findBarriers';
import { testMessage } from '@/testing/messages';
import { CategoryRow } from './CategoryRow';
import { ChatCategoriesModal } from './ChatCategoriesModal';

afterAll(part);

test('categories that cannot be opened are cleared for both people only after a question', async () => {
  const [ada, bea] = await meetPeople();
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  // With AI off the modal skips the consent card and goes straight to the stored categories. It
  // also decides the words for an empty list that are expected at the end.
  useAiSettingsStore.setState({ enabled: false });
  // None of these values can be opened with the device's keys, so the document arrives as locked.
  await putAiCategories(dialogId, {
    payload: 'sealed',
    iv: 'for',
    hmac: 'keys',
    pqEnvelope: 'gone',
  });
  await render(
    <QueryClientProvider client={queryClient}>
      <main>
        <h1>Osmire</h1>
        <ChatCategoriesModal open onClose={() => undefined} dialogId={dialogId} />
      </main>
    </QueryClientProvider>,
  );
  // A locator searches anew at each use. The first button goes away while the question is open, so
  // the same name then finds the button that confirms.
  const clear = page.getByRole('button', { name: 'Clear categories' });
  await clear.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('for both of you?');
  expect(await findBarriers()).toEqual([]);
  const keep = page.getByRole('button', { name: 'Keep categories' });
  await expect.element(keep).toHaveFocus();
  await keep.click();
  // Keeping the categories removes the focused button, so focus has to return to the one that
  // opened the question.
  await expect.element(clear).toHaveFocus();
  expect(await getAiCategories(dialogId)).not.toBeNull();
  await clear.click();
  // The first click only asks; this second one lands on the confirming button inside the alert.
  await clear.click();
  await expect.element(page.getByText('No categories yet')).toBeVisible();
  expect(await getAiCategories(dialogId)).toBeNull();
});

test('a folder tells nothing of what somebody has deleted for themselves', async () => {
  const dialogId = 7;
  const messages = ['The hotel costs 90 euros', 'Tell nobody'].map((content, place) =>
    testMessage({ id: place + 1, dialogId, content }),
  );
  useMessageStore.getState().setInitial(dialogId, { messages, hasMore: false, nextBeforeId: null });
  // Message 2 stays in the store and in the category's ids; only this person's view hides it.
  useHiddenMessagesStore.getState().hide(2);
  const category: DialogCategory = {
    id: 'money',
    emoji: '💳',
    name: 'Money',
    summary: '',
    messageIds: [1, 2],
    source: 'ai',
    createdAt: '',
  };
  const nothing = () => undefined;
  const actions = { onToggle: nothing, onOpen: nothing, onDelete: nothing, onJump: nothing };
  const { container } = await render(
    <ul>
      <CategoryRow dialogId={dialogId} category={category} isExpanded isBusy={false} {...actions} />
    </ul>,
  );
  // The visible text proves that the row is expanded and filled, without which the next check
  // would pass on an empty list.
  expect(container.textContent).toContain('The hotel');
  expect(container.textContent).not.toContain('Tell nobody');
});
