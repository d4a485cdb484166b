import '@/appearance/styles.css';
import { QueryClientProvider } from '@tanstack/react-query';
import { afterAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { getAiCategories, putAiCategories } from '@/conversation/categories/categoriesApi';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { createTestDialog } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { findBarriers } from '@/testing/findBarriers';
import { ChatCategoriesModal } from './ChatCategoriesModal';

afterAll(part);

test('categories that cannot be opened are cleared for both people only after a question', async () => {
  const [ada, bea] = await meetPeople();
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  useAiSettingsStore.setState({ enabled: false });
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
  const clear = page.getByRole('button', { name: 'Clear categories' });
  await clear.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('for both of you?');
  expect(await findBarriers()).toEqual([]);
  const keep = page.getByRole('button', { name: 'Keep categories' });
  await expect.element(keep).toHaveFocus();
  await keep.click();
  await expect.element(clear).toHaveFocus();
  expect(await getAiCategories(dialogId)).not.toBeNull();
  await clear.click();
  await clear.click();
  await expect.element(page.getByText('No categories yet')).toBeVisible();
  expect(await getAiCategories(dialogId)).toBeNull();
});
