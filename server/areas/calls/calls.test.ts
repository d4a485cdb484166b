/*
 * Plays calls through between connected sockets, from ringing to the line left in the
 * conversation. The pages opened by a test gather in a shared list and are disconnected after it.
 * Where an event could arrive early, the test starts to listen before it acts.
 */
import { afterEach, expect, test } from 'vitest';
import type { AppSocket } from '@/api/sharedSocket';
import { getMessages } from '@/messaging/api/messages';
import { connectTestSocket, createTestDialog, nextEvent } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { enterFreshWorld } from '@/testing/world';

const sockets: AppSocket[] = [];
const page = async (userId: number) => {
  const socket = await connectTestSocket(userId);
  sockets.push(socket);
  return socket;
};
afterEach(() => {
  for (const socket of sockets.splice(0)) socket.disconnect();
});

test('of two pages that answer at once, one has the call, and its line tells of it', async () => {
  enterFreshWorld();
  const bea = (await registerTestAccount()).id;
  const ada = (await registerTestAccount()).id;
  const dialogId = await createTestDialog(ada, bea);
  const [caller, first, second] = [await page(ada), await page(bea), await page(bea)];
  const rings = Promise.all([
    nextEvent(first, 'call_incoming'),
    nextEvent(second, 'call_incoming'),
  ]);
  const sealedOfferV2 = 'sealed for Bea';
  caller.emit('call_initiate', { dialogId, callType: 'video', sealedOfferV2 });
  const [{ callId, ...call }] = await rings;
  expect(call).toMatchObject({ dialogId, callType: 'video', caller: { id: ada }, sealedOfferV2 });

  // The late page gets this event right behind the answer to its accept, so the listener has to
  // stand before that.
  const tooLate = nextEvent(second, 'call_ended');
  const accept = (socket: AppSocket) => socket.emitWithAck('call_accept', { callId, dialogId });
  expect(await accept(first)).toEqual({ success: true });
  expect(await accept(second)).toEqual({ success: false });
  await tooLate;
  // Neither the page that came too late nor a stranger ends it for the others.
  second.emit('call_end', { callId, dialogId });
  // That the mute still arrives proves the call alive after the second page's call_end, since
  // nothing is relayed for a call that is gone.
  const state = nextEvent(caller, 'call_mute_update');
  first.emit('call_mute_toggle', { callId, dialogId, sealedState: 'muted' });
  expect(await state).toEqual({ callId, dialogId, userId: bea, sealedState: 'muted' });

  const line = nextEvent(caller, 'new_message');
  const ended = nextEvent(first, 'call_ended');
  // Who hangs up without a line says so on the next one.
  caller.io.engine.close();
  // Socket.IO keeps what is emitted without a connection and sends it after reconnecting. It then
  // comes from a socket the call is not bound to, and counts because the bound one is no longer
  // connected.
  caller.emit('call_end', { callId, dialogId, duration: 0 });
  await ended;
  expect(JSON.parse((await line).payload ?? '')).toMatchObject({
    callType: 'video',
    status: 'ended',
  });
  // A single line, although two pages asked for the end: the first was ignored.
  const { messages } = await getMessages(dialogId, {});
  expect(messages.map(({ type }) => type)).toEqual(['call']);
});

test('a page that connects while it rings hears of the call, and of no other one', async () => {
  enterFreshWorld();
  const bea = (await registerTestAccount()).id;
  const ada = (await registerTestAccount()).id;
  const dialogId = await createTestDialog(ada, bea);
  const caller = await page(ada);
  const named = nextEvent(caller, 'call_initiated');
  caller.emit('call_initiate', { dialogId, callType: 'audio', sealedOfferV2: 'sealed for Bea' });
  const { callId } = await named;
  const hearsOf = async () => {
    const socket = await page(bea);
    const heard: string[] = [];
    socket.on('call_incoming', (call) => heard.push(call.callId));
    // No call has this id, so the accept changes nothing. Its answer follows whatever the server
    // sent on connecting, which makes the list complete by then.
    await socket.emitWithAck('call_accept', { callId: 'none', dialogId });
    return heard;
  };
  expect(await hearsOf()).toEqual([callId]);
  caller.emit('call_end', { callId, dialogId });
  // The message is announced after the call was taken away, so the next page surely connects to a
  // server where nothing rings.
  await nextEvent(caller, 'new_message');
  expect(await hearsOf()).toEqual([]);
});
