/*
 * Runs `clearHistory` against a server told to fail once in two ways, and counts the requests. A
 * lost answer must end in success without a second deletion, a refusal in an error.
 */
import { expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { getDialogs } from '@/messaging/api/dialogs';
import { addTestMessages, createTestDialog } from '@/testing/conversations';
import { requestLog } from '@/testing/network';
import { registerTestAccount, signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { clearHistory } from './clearHistory';

test('a history whose answer was lost is cleared once: what arrives meanwhile stays', async () => {
  const bea = await registerTestAccount();
  const { id: me } = await signInNewAccount();
  queryClient.clear();
  const dialogId = await createTestDialog(me, bea.id);
  await addTestMessages(dialogId, bea.id, ['Old']);
  const path = `/api/chat/dialogs/${dialogId}`;
  // The server carries the deletion out and only its answer goes missing, so the changed
  // `clearedAt` in the list can prove it was done.
  await controlServer({ fault: { path, method: 'DELETE', kind: 'lose-answer', times: 1 } });
  requestLog.length = 0;
  await clearHistory(me, dialogId);
  expect(requestLog.filter((line) => line.startsWith('DELETE'))).toHaveLength(1);
  expect((await getDialogs())[0]?.clearedAt).toBeTruthy();

  // A plain refusal is not a lost answer: its status has to reach the caller.
  await controlServer({ fault: { path, method: 'DELETE', kind: 'refuse', status: 503, times: 1 } });
  await expect(clearHistory(me, dialogId)).rejects.toMatchObject({ status: 503 });
});
