/*
 * Checks that user and dialog search treat different spellings of Persian names alike, and that an
 * empty search finds nothing.
 */
import { expect, test } from 'vitest';
import { searchDialogDirectory, searchUserDirectory } from '@/messaging/api/searchApi';
import { createTestDialog, createTestGroup } from '@/testing/conversations';
import { registerTestAccount, signInNewAccount } from '@/testing/people';

test('people and groups are found however a keyboard writes Persian words and digits', async () => {
  const ali = await registerTestAccount({ displayName: 'علی\u200cرضا کریمی' });
  const { id: me } = await signInNewAccount();
  const direct = await createTestDialog(me, ali.id);
  const group = await createTestGroup([me], 'بچه\u200cهای دانشگاه ۹۸');

  // The variants use a space for the joiner, no joiner but Arabic forms of two letters, and a
  // leading @ with the joiner kept.
  for (const typed of ['علی رضا', 'علیرضا كريمي', '@علی\u200cرضا']) {
    expect(await searchUserDirectory(typed)).toMatchObject([{ id: ali.id }]);
    expect(await searchDialogDirectory(typed)).toMatchObject([{ dialogId: direct }]);
  }
  expect(await searchDialogDirectory('بچه های دانشگاه 98')).toMatchObject([{ dialogId: group }]);
  expect(await searchDialogDirectory('')).toEqual([]);
});
