/*
 * Renders the source section in a browser with one real dialog, and searches it by the alias of
 * the other person. The dialogs are put into the query cache beforehand, so the list is there at
 * the first render.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { getDialogs } from '@/messaging/api/dialogs';
import { saveContact } from '@/messaging/api/people';
import { createTestDialog } from '@/testing/conversations';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { SourceSection } from './SourceSection';

test('a contact is found by the name under which they were saved, as everywhere else', async () => {
  // The display name does not contain "sister", so only the alias can match the search below.
  const { id: sister } = await registerTestAccount({ displayName: 'Bea' });
  const { id: me } = await signInNewAccount();
  await createTestDialog(me, sister);
  await saveContact({ userId: sister, alias: 'My sister' });
  // Fetched after the contact is saved, since the summaries have to carry the alias already.
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  const draft = { sourceId: 'all', allowAllDialogs: true, style: '', facts: '', entities: '' };
  await render(
    <QueryClientProvider client={queryClient}>
      <SourceSection draft={draft} onChange={() => undefined} providerLabel="AI" />
    </QueryClientProvider>,
  );
  await page.getByRole('textbox').fill('sister');
  await expect.element(page.getByRole('button', { name: 'My sister' })).toBeVisible();
});
