import { afterEach, beforeEach, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { DialogDetail } from '@/contract/dialogs';
import { processAllSenderKeyDistributions } from '@/crypto/group/senderKeyReceipt';
import {
  createDialogWithUserId,
  createSavedMessages,
  getDialog,
  getDialogs,
} from '@/messaging/api/dialogs';
import { getMessages } from '@/messaging/api/messages';
import { decryptMessageText } from '@/messaging/decrypt/messageText';
import { changeGroupInfo, startGroup } from '@/messaging/dialogs/groupMembership';
import { sendTextMessage } from '@/messaging/send/sendText';
import { useMessageStore } from '@/messaging/store/messageStore';
import { createTestChannel, createTestDialog, createTestGroup } from '@/testing/conversations';
import { meetPeople, notices, part, pendingOutboxMessages } from '@/testing/device';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { write } from '@/testing/groupMembers';
import { serve } from '@/testing/network';
import { actAs, type Person } from '@/testing/people';

let ada: Person;
let bea: Person;

beforeEach(async () => {
  [ada, bea] = await meetPeople();
});
afterEach(part);

/** What Bea writes to Ada, who has never answered. */
async function writeFirst() {
  const dialogId = await createTestDialog(bea.userId, ada.userId);
  return deliver(dialogId, bea, ada, await writeMessage(bea, ada, 'hello'));
}

async function send(dialogId: number): Promise<boolean> {
  const { type: dialogType, savedMessages } = await getDialog(dialogId);
  const peer = savedMessages ? ada : bea;
  return sendTextMessage({
    dialogId,
    dialogType,
    peerUserId: peer.userId,
    peerPublicKey: peer.identity.publicKeyB64,
    peerPqPublicKey: peer.pqPublicKeyB64,
    text: 'secret',
  });
}

test.each<[string, () => Promise<number>]>([
  [
    'whose messages stand on the screen',
    async () => {
      const { dialogId } = await writeFirst();
      useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId));
      return dialogId;
    },
  ],
  [
    'of which only the list is known',
    async () => {
      const { dialogId } = await writeFirst();
      queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
      return dialogId;
    },
  ],
  [
    'in which a message was opened once',
    async () => {
      const message = await writeFirst();
      expect((await decryptMessageText(message, ada.userId)).state).toBe('ok');
      return message.dialogId;
    },
  ],
  [
    'whose keys have come',
    async () => {
      const group = await createTestGroup([bea.userId, ada.userId]);
      await write(bea, group, 'hello');
      await actAs(ada);
      expect(await processAllSenderKeyDistributions(ada.identity, ada.userId, group)).toBe(1);
      return group;
    },
  ],
  ['that has just begun', async () => (await createDialogWithUserId(bea.userId)).dialogId],
  ['with oneself', async () => (await createSavedMessages()).dialogId],
  ['of a new group', () => startGroup(ada.userId, { title: 'Hut', isPublic: true }, [])],
])('a conversation %s is no channel, and goes on with an honest server', async (_, meet) => {
  const dialogId = await meet();
  const path = `/api/chat/dialogs/${dialogId}`;
  serve<DialogDetail>(path, (detail) => ({ ...detail, type: 'channel', userRole: 'owner' }));
  expect(await send(dialogId)).toBe(false);
  expect(notices).toEqual([expect.stringContaining('others than before can read this chat')]);
  serve(path);
  expect(await send(dialogId)).toBe(true);
  await expect.poll(() => pendingOutboxMessages(dialogId)).toEqual([]);
  const { messages } = await getMessages(dialogId);
  expect(messages.filter(({ e2eeEncrypted }) => !e2eeEncrypted)).toEqual([]);
});

test('a channel stays one, whatever its owner has changed in it', async () => {
  const dialogId = await createTestChannel([ada.userId, bea.userId]);
  await actAs(ada);
  await changeGroupInfo(ada.userId, dialogId, { isPublic: false });
  for (const count of [1, 2]) {
    expect(await send(dialogId)).toBe(true);
    await expect.poll(async () => (await getMessages(dialogId)).messages).toHaveLength(count);
    useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId));
    queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  }
  expect(notices).toEqual([]);
});
