import { afterAll, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import type { AppSocket } from '@/api/sharedSocket';
import { getSocket } from '@/api/socket';
import { getDialogs } from '@/messaging/api/dialogs';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { connectTestSocket, createTestDialog, nextEvent } from '@/testing/conversations';
import { connect, disconnect } from '@/testing/device';
import { actAs, registerPerson } from '@/testing/people';
import { enterFreshWorld } from '@/testing/world';
import { useCallStore } from './callStore';

let adasPhone: AppSocket;
afterAll(() => {
  adasPhone.disconnect();
  disconnect();
});

test('whoever has talked finds nothing unread afterwards, whoever has missed a call does', async () => {
  enterFreshWorld();
  const [ada, bea] = [await registerPerson(), await registerPerson()];
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  adasPhone = await connectTestSocket(ada.userId);
  await actAs(bea);
  await connect();
  await queryClient.fetchQuery(dialogsQuery());

  const callBea = async (isAnswered: boolean) => {
    const named = nextEvent(adasPhone, 'call_initiated');
    adasPhone.emit('call_initiate', { dialogId, callType: 'audio' });
    const call = await named;
    if (isAnswered) {
      await getSocket().emitWithAck('call_accept', call);
      useCallStore.getState().patch({ status: 'active', dialogId });
    }
    const line = nextEvent(getSocket(), 'new_message');
    adasPhone.emit('call_end', { ...call, duration: 1 });
    await line;
    useCallStore.getState().reset();
  };
  const unread = async () => (await getDialogs())[0]?.unreadCount;
  await callBea(true);
  await expect.poll(unread).toBe(0);
  await callBea(false);
  await expect.poll(unread).toBe(1);
});
