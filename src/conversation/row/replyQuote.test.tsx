/*
 * Renders the quote of a voice message in a group, whose stored sender is a saved contact, and
 * expects the label of a room recording. The contacts and dialogs go into the query cache and the
 * message into its store before the render, so that the quote could find the alias if it looked
 * for one.
 */
import { afterAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { getDialogs } from '@/messaging/api/dialogs';
import { getContacts, saveContact } from '@/messaging/api/people';
import { useMessageStore } from '@/messaging/store/messageStore';
import { createTestGroup } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { testMessage } from '@/testing/messages';
import { ReplyQuote } from './ReplyQuote';

afterAll(part);

test('an answer to the recording of a room names no contact, whoever the server says has sent it', async () => {
  const [ada, bea] = await meetPeople();
  const dialogId = await createTestGroup([ada.userId, bea.userId]);
  await saveContact({ userId: bea.userId, alias: 'My sister' });
  queryClient.setQueryData(queryKeys.contacts, await getContacts());
  queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  const said = { id: 3, dialogId, senderId: bea.userId, e2eeEncrypted: false };
  useMessageStore.getState().addOptimistic(dialogId, testMessage({ ...said, type: 'voice' }));
  // Has the id of the stored message but no sender's name; only the stored one points to the
  // contact.
  const replyTo = { id: 3, content: null, type: 'voice' as const, senderUsername: null };
  await render(<ReplyQuote id="quote" dialogId={dialogId} replyTo={replyTo} direct={false} />);
  await expect.element(page.getByRole('button')).toHaveTextContent('Room recording');
});
