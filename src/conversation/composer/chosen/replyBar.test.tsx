/*
 * Checks in a browser that the bar follows the message store and not just its prop: the rendered
 * message is changed in the store alone, and the new words have to appear.
 */
import { afterAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useMessageStore } from '@/messaging/store/messageStore';
import { createTestDialog } from '@/testing/conversations';
import { meetPeople, part } from '@/testing/device';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { ReplyBar } from './TargetBar';

afterAll(part);

test('what is answered stands over the field as it reads now, also when it is edited meanwhile', async () => {
  const [ada, bea] = await meetPeople();
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const say = async (words: string) =>
    deliver(dialogId, bea, ada, await writeMessage(bea, ada, words));
  const said = await say('Meet at five');
  const { addOptimistic, patchMessage } = useMessageStore.getState();
  addOptimistic(dialogId, said);
  await render(<ReplyBar message={said} />);
  await expect.element(page.getByText('Meet at five')).toBeVisible();
  // The new words come from a second delivered message; putting the first id over its own makes
  // them an edit of what is answered, with revision 2 to mark the change.
  patchMessage(dialogId, said.id, { ...(await say('Meet at six')), id: said.id, revision: 2 });
  await expect.element(page.getByText('Meet at six')).toBeVisible();
});
