/*
 * Exercises sending, receipts, edits and deletion through real client sockets and the HTTP API.
 * Every test registers its own accounts and conversation, connects sockets for them, and compares
 * what comes back over the socket with what the API then returns. Listeners are set up before the
 * action that triggers them, because an event that arrives earlier would be missed. HTTP requests
 * speak for one account at a time, which controlServer switches with actAs.
 */
import type { Socket } from 'socket.io-client';
import { afterEach, expect, test } from 'vitest';
import { apiDelete, apiGet, apiPatch } from '@/api/client';
import type { DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import {
  connectTestSocket,
  createTestChannel,
  createTestDialog,
  createTestGroup,
  nextEvent,
} from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';

/**
 * Filled by connect and emptied after each test.
 */
const sockets: Socket[] = [];
afterEach(() => {
  // The splice empties the shared list while handing over its sockets, so the next test starts
  // with none and no socket is disconnected twice.
  for (const socket of sockets.splice(0)) socket.disconnect();
});

async function connect(userId: number): Promise<Socket> {
  const socket = await connectTestSocket(userId);
  sockets.push(socket);
  return socket;
}

interface Ack {
  tempId: string;
  message: ChatMessage;
}
interface Refused {
  operationId: string;
  retryable: boolean;
}

/**
 * Sends one message and resolves with whichever answer carries its id, the acknowledgement or the
 * refusal. A fresh id for each call keeps the answers of consecutive sends apart.
 */
async function send(socket: Socket, fields: object): Promise<Ack | Refused> {
  const tempId = crypto.randomUUID();
  const answer = Promise.race([
    nextEvent(socket, 'message_ack', (ack) => ack.tempId === tempId),
    nextEvent(socket, 'operation_failed', (failed) => failed.operationId === tempId),
  ]);
  // The given fields come last and may replace the defaults, as the case with type 'call' does. A
  // tempId among them would break the match with the answer awaited above.
  socket.emit('send_message', { type: 'text', content: 'sealed', tempId, ...fields });
  return answer;
}

const messagesOf = async (dialogId: number, query = '') =>
  apiGet<{ messages: ChatMessage[]; hasMore: boolean; nextBeforeId: number | null }>(
    `/api/chat/dialogs/${dialogId}/messages${query}`,
  );

test('a message sent again from several tabs exists once and is acknowledged each time', async () => {
  // The accounts are registered one after the other, since each await finishes before the next
  // call begins.
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const dialogId = await createTestDialog(ali.id, bea.id);
  // Two sockets of the same user stand for two tabs.
  const tabs = [await connect(ali.id), await connect(ali.id)];
  const beas = await connect(bea.id);
  const received: ChatMessage[] = [];
  beas.on('new_message', (message: ChatMessage) => received.push(message));

  const fields = {
    ...{ dialogId, tempId: 'operation-1', content: 'ratchet text', type: 'text' },
    ...{
      e2eeProtocol: 'OMR1',
      e2eeSenderPublicKey: 'A+/=',
      e2eePeerPublicKey: 'B',
      e2eeSelfCopy: '{}',
    },
  };
  const acks = tabs.map((tab) => nextEvent(tab, 'message_ack'));
  // Both tabs send the same tempId. The server finds the second one by its operation id and
  // acknowledges the stored row instead of storing another.
  for (const tab of tabs) tab.emit('send_message', fields);
  const [first, second] = await Promise.all(acks);
  expect(second?.message.id).toBe(first?.message.id);
  expect(first?.message).toMatchObject({
    operationId: 'operation-1',
    e2eeSenderPublicKeyAtSend: 'A+/=',
    e2eePeerPublicKeyAtSend: 'B',
    e2eeSelfCopy: '{}',
    e2eeEncrypted: true,
    revision: 1,
  });
  const { messages } = await messagesOf(dialogId);
  expect(messages.map((message) => message.id)).toEqual([first?.message.id]);
  // Bea was connected when the message was announced, and that alone marks it as delivered.
  expect(messages[0]?.deliveredAt).not.toBeNull();
  // A repeat is acknowledged but not announced again, so the recipient hears of it once.
  expect(received).toHaveLength(1);
});

test('each kind of conversation takes only messages of its own protection, from those who may write', async () => {
  const [ali, bea, cem] = [
    await registerTestAccount(),
    await registerTestAccount(),
    await registerTestAccount(),
  ];
  const direct = await createTestDialog(ali.id, bea.id);
  const group = await createTestGroup([ali.id, bea.id]);
  const channel = await createTestChannel([ali.id, bea.id]);
  const [alis, beas, cems] = [await connect(ali.id), await connect(bea.id), await connect(cem.id)];
  // Only a refusal with status 429 is retryable; a wrong protocol, a missing right or an unknown
  // type is final.
  const refused = { retryable: false };
  const stored = { message: { content: 'sealed' } };
  // Each case names the sending socket, the fields and the expected answer. Direct conversations
  // take OMR1, groups OGS1, and channels only messages without a protocol. Cem belongs to none of
  // them, and bea may not write in the channel.
  const cases: [Socket, object, object][] = [
    [alis, { dialogId: direct }, refused],
    [alis, { dialogId: direct, e2eeProtocol: 'OGS1' }, refused],
    [alis, { dialogId: direct, e2eeProtocol: 'OMR1' }, stored],
    [cems, { dialogId: direct, e2eeProtocol: 'OMR1' }, refused],
    [beas, { dialogId: group, e2eeProtocol: 'OMR1' }, refused],
    [beas, { dialogId: group, e2eeProtocol: 'OGS1' }, stored],
    [alis, { dialogId: channel, e2eeProtocol: 'OMR1' }, refused],
    [alis, { dialogId: channel }, stored],
    [beas, { dialogId: channel }, refused],
    [beas, { dialogId: group, e2eeProtocol: 'OGS1', type: 'call' }, refused],
    [beas, { dialogId: group, e2eeProtocol: 'OGS1', fileUrl: '/uploads/chat/none' }, refused],
  ];
  for (const [socket, fields, expected] of cases) {
    // One send is awaited before the next starts, and the fields serve as the message that tells
    // which case failed.
    expect(await send(socket, fields), JSON.stringify(fields)).toMatchObject(expected);
  }

  await controlServer({ actAs: ali.id });
  await apiPatch(`/api/chat/groups/${group}/settings`, { slowModeSeconds: 60 });
  const groupText = { dialogId: group, e2eeProtocol: 'OGS1' };
  // Bea's stored message from the cases above started her waiting time, so 60 seconds have not
  // passed. Ali sent nothing here before and manages the group, which is exempt from slow mode.
  expect(await send(beas, groupText)).toMatchObject({ retryable: true });
  expect(await send(alis, groupText)).toMatchObject(stored);
  // Slow mode has to be off before the last send, or bea would still be held back once her mute is
  // lifted.
  await apiPatch(`/api/chat/groups/${group}/settings`, { slowModeSeconds: 0 });
  const restrictions = `/api/chat/groups/${group}/members/${bea.id}/restrictions`;
  await apiPatch(restrictions, { muteSeconds: 60 });
  // A mute is a missing right to write, so unlike slow mode it is not retryable.
  expect(await send(beas, groupText)).toMatchObject(refused);
  await apiPatch(restrictions, { muteSeconds: 0 });
  expect(await send(beas, groupText)).toMatchObject(stored);
});

test('reading, edits and deletion reach the other side and the list of conversations', async () => {
  const [ali, bea] = [await registerTestAccount(), await registerTestAccount()];
  const dialogId = await createTestDialog(ali.id, bea.id);
  const [alis, beas] = [await connect(ali.id), await connect(bea.id)];
  // Reads the list afresh on each call, for the account the API acts as at that moment.
  const summary = async () => {
    const { dialogs } = await apiGet<{ dialogs: DialogSummary[] }>('/api/chat/dialogs');
    return dialogs.find((dialog) => dialog.dialogId === dialogId);
  };
  const sent = { dialogId, e2eeProtocol: 'OMR1' };
  // The cast checks nothing: a refusal has no message, and the test would then fail at first.id or
  // second.id.
  const first = ((await send(alis, { ...sent, content: 'one' })) as Ack).message;
  const second = ((await send(alis, { ...sent, content: 'two' })) as Ack).message;
  expect(await summary()).toMatchObject({ unreadCount: 2, lastMessage: { content: 'two' } });

  const seen = nextEvent(alis, 'messages_seen');
  beas.emit('messages_seen', { dialogId, messageIds: [first.id, second.id] });
  expect(await seen).toMatchObject({ dialogId, messageIds: [first.id, second.id] });
  // The mark_read event has no answer of its own, so its journal entry shows that the server is
  // done. The filter passes over other entries, such as those for receipts.
  const read = nextEvent(
    beas,
    'sync_event',
    (event: { eventType?: string }) => event.eventType === 'dialog.read',
  );
  beas.emit('mark_read', { dialogId });
  await read;
  expect((await summary())?.unreadCount).toBe(0);

  await controlServer({ actAs: ali.id });
  const path = `/api/chat/messages/${second.id}`;
  const edit = { content: 'two!', expectedRevision: 1, e2eeProtocol: 'OMR1' };
  const edited = nextEvent(beas, 'message_edited');
  await apiPatch(path, edit);
  expect(await edited).toMatchObject({ messageId: second.id, content: 'two!', revision: 2 });
  // The first edit raised the revision from 1 to 2, so the same request still expecting 1 is a
  // conflict.
  await expect(apiPatch(path, edit)).rejects.toMatchObject({ status: 409 });

  const deleted = nextEvent(beas, 'message_deleted');
  await apiDelete(path);
  expect(await deleted).toMatchObject({ dialogId, messageId: second.id });
  // The list falls back to the newest message that is left, while the history below keeps the
  // deleted one in its place with its content emptied.
  expect((await summary())?.lastMessage?.content).toBe('one');
  const { messages } = await messagesOf(dialogId);
  expect(messages.at(-1)).toMatchObject({ id: second.id, isDeleted: true, content: '' });
  await controlServer({ actAs: bea.id });
  // Bea can read the message but did not write it, so she may not delete it.
  await expect(apiDelete(`/api/chat/messages/${first.id}`)).rejects.toMatchObject({ status: 403 });
});
