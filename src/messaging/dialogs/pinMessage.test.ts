/*
 * Pins and unpins a message as the signed-in account and reads the conversation back through the
 * query client after each step, with no wait in between.
 */
import { expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { dialogQuery } from '@/messaging/api/queries';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { pinMessage } from './pinMessage';

test('whoever pins a message sees so without any news of the server', async () => {
  const bea = await registerTestAccount();
  const { id: userId } = await signInNewAccount();
  const dialogId = await createTestDialog(userId, bea.id);
  const [messageId = 0] = await addTestMessages(dialogId, userId, ['At noon']);
  const pinned = async () =>
    (await queryClient.fetchQuery(dialogQuery(dialogId))).pinnedMessageId ?? null;
  // Null comes first, while nothing is pinned, and again last: the id set in between has to be
  // cleared.
  for (const chosen of [null, messageId, null]) {
    await pinMessage(userId, dialogId, chosen);
    expect(await pinned()).toBe(chosen);
  }
});
