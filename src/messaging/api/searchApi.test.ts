/*
 * Sets up two accounts, a direct dialog and a channel, then runs each of the searches over them
 * with text that would break an address if it were left unencoded.
 */
import { expect, test } from 'vitest';
import { addTestMessages, createTestChannel, createTestDialog } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import {
  resolveMention,
  searchDialogDirectory,
  searchDialogMessages,
  searchUserDirectory,
} from './searchApi';

test('finds people, conversations and messages by what was typed', async () => {
  const ada = await registerTestAccount({ username: 'ada_love', displayName: 'Ada & Co' });
  const me = await registerTestAccount();
  const direct = await createTestDialog(me.id, ada.id);
  const channel = await createTestChannel([me.id], 'News');
  // The second message must stay out of the result below: toMatchObject also compares the length
  // of arrays.
  const [id] = await addTestMessages(channel, me.id, ['50% off? #1', 'nothing']);

  const target = { kind: 'user', id: ada.id, username: 'ada_love' };
  expect(await resolveMention('@ada_love')).toMatchObject(target);
  expect(await resolveMention('ada_love')).toMatchObject(target);
  // Encoded, this is the single path part ..%2Fusers, so it is looked up as a name and does not
  // lead to the user search.
  await expect(resolveMention('../users')).rejects.toMatchObject({ code: 'NOT_FOUND' });
  expect(await searchUserDirectory('ada & c')).toMatchObject([{ id: ada.id }]);
  expect(await searchDialogDirectory('ada_love')).toMatchObject([{ dialogId: direct }]);
  expect(await searchDialogMessages(channel, '50% off? #')).toMatchObject([{ id }]);
});
