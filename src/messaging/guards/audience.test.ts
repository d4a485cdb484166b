/*
 * Plays a server that changes its story about who reads a conversation, and checks that Ada's
 * device then sends nothing there. A case first gives the device some knowledge of a conversation;
 * then lie() rewrites the server's answers, and send() builds its target from the rewritten detail
 * and meets the checks in audience.ts. beHonest() ends the lie, and a send that works afterwards
 * shows that the refusal left no lasting mark. The last two tests cover the opposite risk, that
 * real channels are refused or held up without need.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { CallPeer } from '@/calls/callStore';
import { startCall } from '@/calls/engine/placeCall';
import type { DialogDetail, DialogSummary } from '@/contract/dialogs';
import { sendTargetOf } from '@/conversation/actions/forwardMessages';
import { createFolder } from '@/conversation/categories/categoryChanges';
import { processAllSenderKeyDistributions } from '@/crypto/group/senderKeyReceipt';
import {
  createDialogWithUserId,
  createSavedMessages,
  getDialog,
  getDialogs,
} from '@/messaging/api/dialogs';
import { getMessages } from '@/messaging/api/messages';
import { decryptMessageText } from '@/messaging/decrypt/messageText';
import { readDialogsNow } from '@/messaging/dialogs/dialogsQuery';
import { changeGroupInfo, startGroup } from '@/messaging/dialogs/groupMembership';
import { sendTextMessage } from '@/messaging/send/sendText';
import { forgetConversation } from '@/messaging/store/forgetMessages';
import { useMessageStore } from '@/messaging/store/messageStore';
import {
  addTestMessages,
  createDirect,
  createTestChannel,
  createTestDialog,
  createTestGroup,
} from '@/testing/conversations';
import { meetPeople, notices, part, pendingOutboxMessages } from '@/testing/device';
import { deliver, writeMessage } from '@/testing/encryptedMessages';
import { write } from '@/testing/groupMembers';
import { serve } from '@/testing/network';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { controlServer } from '@/testing/world';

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
  // The type and the reader come from the server's present answer, so a lie told in the detail
  // reaches the checks.
  const target = await sendTargetOf(await getDialog(dialogId), ada.userId);
  return sendTextMessage({ ...target, text: 'secret' });
}

const list = '/api/chat/dialogs';

/** The server says something else of a conversation, where it is asked for it alone, or everywhere. */
function lie(dialogId: number, change: Partial<DialogDetail>, isEverywhere: boolean): void {
  serve<DialogDetail>(`${list}/${dialogId}`, (detail) => ({ ...detail, ...change }));
  if (!isEverywhere) return;
  // The last message in a row counts as evidence of something sealed. Without it, a case has to
  // rest on what the device itself has kept.
  const lastMessage = null;
  serve<{ dialogs: DialogSummary[] }>(list, ({ dialogs }) => ({
    dialogs: dialogs.map((row) =>
      row.dialogId === dialogId ? { ...row, ...change, lastMessage } : row,
    ),
  }));
  // A list cached before the lie would still contradict it, so it has to be asked for again.
  queryClient.removeQueries({ queryKey: queryKeys.dialogs });
}

function beHonest(dialogId: number): void {
  serve(list);
  serve(`${list}/${dialogId}`);
  queryClient.removeQueries({ queryKey: queryKeys.dialogs });
}

async function show(dialogId: number): Promise<number> {
  useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId));
  return dialogId;
}

const onScreen = async () => show((await writeFirst()).dialogId);

async function openedOnce(): Promise<number> {
  const message = await writeFirst();
  // Opened but not put into the message store: with the row's last message gone too, what speaks
  // against the lie is the sender remembered when it was decrypted.
  expect((await decryptMessageText(message, ada.userId)).state).toBe('ok');
  return message.dialogId;
}

// The first case lies in the detail alone, so the honest list contradicts it: direct there,
// channel here. The others lie in the list as well and need evidence from the device. In the last
// three nothing was written yet, so only the readers noted at the beginning, such as "group" for
// the new group, can differ from "channel".
test.each<[string, () => Promise<number>, isEverywhere?: boolean]>([
  ['of which this device has heard nothing', () => createTestDialog(bea.userId, ada.userId), false],
  ['whose messages stand on the screen', onScreen],
  [
    'from before there were sessions',
    async () => {
      const dialogId = await createTestDialog(bea.userId, ada.userId);
      // It names no protocol, but e2eeEncrypted alone makes it count as sealed, and a channel can
      // hold nothing sealed.
      const old = { e2eeEncrypted: true, e2eeProtocol: null, content: 'sealed with lost keys' };
      await addTestMessages(dialogId, bea.userId, [old]);
      return show(dialogId);
    },
  ],
  ['in which a message was opened once', openedOnce],
  [
    'that is said to be deleted',
    async () => {
      const dialogId = await openedOnce();
      await readDialogsNow();
      // Forgetting the messages must not forget who could read them, or a deletion would open the
      // way for the lie.
      await forgetConversation(ada.userId, dialogId);
      return dialogId;
    },
  ],
  [
    'whose keys have come',
    async () => {
      const group = await createTestGroup([bea.userId, ada.userId]);
      await write(bea, group, 'hello');
      await actAs(ada);
      // One key has arrived and no message was opened. The key alone stands for something sealed
      // with OGS1, which no channel can hold.
      expect(await processAllSenderKeyDistributions(ada.identity, ada.userId, group)).toBe(1);
      return group;
    },
  ],
  ['that has just begun', async () => (await createDialogWithUserId(bea.userId)).dialogId],
  ['with oneself', async () => (await createSavedMessages()).dialogId],
  ['of a new group', () => startGroup(ada.userId, { title: 'Hut', isPublic: true }, [])],
])(
  'a conversation %s is no channel, and goes on with an honest server',
  async (_, meet, isEverywhere = true) => {
    const dialogId = await meet();
    lie(dialogId, { type: 'channel', userRole: 'owner' }, isEverywhere);
    expect(await send(dialogId)).toBe(false);
    expect(notices).toEqual([expect.stringContaining('others than before can read this chat')]);
    beHonest(dialogId);
    // The refusal came before any readers were noted. Had "channel" been kept, the honest answer
    // would now be the one refused.
    expect(await send(dialogId)).toBe(true);
    await expect.poll(() => pendingOutboxMessages(dialogId)).toEqual([]);
    const { messages } = await getMessages(dialogId);
    expect(messages.filter(({ e2eeEncrypted }) => !e2eeEncrypted)).toEqual([]);
  },
);

// Without a lie in the list, its row still names Bea, who is not Eve. With one, the sender of a
// sealed message decides: Bea is neither Ada nor the claimed peer, so a direct conversation with
// Eve cannot hold it.
test.each<[string, () => Promise<number>, isEverywhere: boolean]>([
  [
    'whom the list names',
    async () => {
      const { dialogId } = await writeFirst();
      await readDialogsNow();
      return dialogId;
    },
    false,
  ],
  ['whose messages stand on the screen', onScreen, true],
  ['of whom a message was opened once', openedOnce, true],
])('nobody takes the place of somebody %s', async (_, meet, isEverywhere) => {
  const dialogId = await meet();
  const eve = await registerPerson();
  const withEve = await createTestDialog(eve.userId, ada.userId);
  await actAs(ada);
  const { participant } = await getDialog(withEve);
  lie(dialogId, { participant }, isEverywhere);
  expect(await send(dialogId)).toBe(false);
  // The call carries Bea's name with Eve's id. It is refused by the id, which accounts for the
  // second notice.
  await startCall(dialogId, 'audio', { id: eve.userId, name: 'Bea', username: 'bea' } as CallPeer);
  const refused = expect.stringContaining('others than before can read this chat');
  expect(notices).toEqual([refused, refused]);
  // With the level already cached as off, a folder name could go out in the clear. The check of
  // the readers has to stop it first.
  queryClient.setQueryData(queryKeys.dialogSecurity(dialogId), { level: 'off' } as never);
  await expect(createFolder(dialogId, { name: 'Party' })).rejects.toThrow('others than before');
  // With no participant the readers are unknown, and that check lets the conversation pass. The
  // refusal then has to come from the encryption, hence the other error.
  lie(dialogId, { participant: null }, isEverywhere);
  queryClient.removeQueries({ queryKey: queryKeys.dialog(dialogId) });
  await expect(createFolder(dialogId, { name: 'Party' })).rejects.toThrow('encryption setup');
  // Whoever begins to write to one is not led to the other.
  serve(`${list}/with/${eve.userId}`, () => ({ dialogId }));
  beHonest(dialogId);
  await readDialogsNow();
  await expect(createDialogWithUserId(eve.userId)).rejects.toThrow('others than before');
  // Takes away the level faked above, which would not fit a direct conversation.
  queryClient.removeQueries({ queryKey: queryKeys.dialogSecurity(dialogId) });
  expect(await send(dialogId)).toBe(true);
});

test('while nobody can read the list, only what would leave in the clear waits for it', async () => {
  const channel = await createTestChannel([ada.userId, bea.userId]);
  await readDialogsNow();
  // Created after the list was read, so this device has no row for it, unlike the first channel.
  const unknown = await createTestChannel([ada.userId, bea.userId]);
  const fault = { path: list, isRoute: true, kind: 'refuse', status: 503, times: 99 } as const;
  await controlServer({ fault });
  const post = (dialogId: number) =>
    sendTextMessage({ dialogId, dialogType: 'channel', text: 'news' });
  expect(await post(channel)).toBe(true);
  // A direct message is sealed in any case, so it does not wait for the list.
  expect(await sendTextMessage({ ...(await createDirect(ada, bea)), text: 'secret' })).toBe(true);
  expect(notices).toEqual([]);
  const waiting = post(unknown);
  // Time enough for a post that does not wait to fail and leave a notice.
  await new Promise((resolve) => setTimeout(resolve, 500));
  await controlServer({ clear: true });
  expect(await waiting).toBe(true);
  expect(notices).toEqual([]);
});

test('a channel stays one, whatever its owner has changed in it', async () => {
  await readDialogsNow();
  // The list of this device is older.
  const dialogId = await createTestChannel([ada.userId, bea.userId]);
  await changeGroupInfo(ada.userId, dialogId, { isPublic: false });
  // The first round sends with a list that lacks the channel. Before the second, the store and the
  // list hold the first post; it is plain, so it must not count as something sealed there.
  for (const count of [1, 2]) {
    expect(await send(dialogId)).toBe(true);
    await expect.poll(async () => (await getMessages(dialogId)).messages).toHaveLength(count);
    useMessageStore.getState().setInitial(dialogId, await getMessages(dialogId));
    queryClient.setQueryData(queryKeys.dialogs, await getDialogs());
  }
  expect(notices).toEqual([]);
});
