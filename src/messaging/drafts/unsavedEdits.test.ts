import { afterEach, expect, test } from 'vitest';
import type { CurrentUser } from '@/contract/users';
import { meetPeople, part } from '@/testing/device';
import { openOtherTab } from '@/testing/otherTab';
import { bindDraftAccount } from './composerDrafts';
import { loadLeavingTexts } from './draftRecords';
import { endUnsavedEdit, keepUnsavedWords } from './unsavedEdits';

afterEach(part);

test('of two tabs that edit the same message, one that ends leaves the words of the other', async () => {
  const [ada] = await meetPeople();
  bindDraftAccount(ada.userId, () => undefined);
  const message = { id: 3, dialogId: 7, revision: 1 };
  const stored = async () => (await loadLeavingTexts(ada.userId)).map(({ text }) => text);
  const tab = openOtherTab();
  const device = await tab.load<typeof import('@/testing/device')>('/src/testing/device.ts');
  const other = await tab.load<typeof import('./unsavedEdits')>(
    '/src/messaging/drafts/unsavedEdits.ts',
  );
  await tab.load('/src/app/features.ts');
  device.signIn({ id: ada.userId, username: ada.username } as CurrentUser);
  other.keepUnsavedWords(message, 'theirs');
  await expect.poll(stored).toEqual(['theirs']);
  keepUnsavedWords(message, 'mine');
  await expect.poll(stored).toEqual(['mine']);
  other.endUnsavedEdit(message);
  // The words go with its edit, and come back as it lets go of them.
  await new Promise((resolve) => setTimeout(resolve, 600));
  await expect.poll(stored).toEqual(['mine']);
  endUnsavedEdit(message);
  await expect.poll(stored).toEqual([]);
  tab.close();
});
