/*
 * Runs several engines in one page, each with a store of its own, and links them over real peer
 * connections by handing codes from one to the other. The tests follow messages through pairs,
 * rows and rings, then try codes that are misplaced, forged or broken. The later ones take over
 * the clock to see silence and resending, and end with the shared engine that the app itself uses.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createStore } from 'zustand/vanilla';
import {
  type DirectConnectMode,
  directConnectState,
  useDirectConnectStore,
} from '@/calls/direct/directConnectStore';
import { isBusy } from '@/page/busy';
import { resetAccountLocalState } from '@/preferences/localState';
import { decodeDirectConnectCode, encodeDirectConnectCode } from './codes';
import { DirectConnect, directConnect } from './directConnect';

const engines: DirectConnect[] = [];

/** A device of its own, in the same page. */
function openDevice() {
  // The same state creator as in the app, but a separate store, so that devices do not see each
  // other's messages.
  const store = createStore(directConnectState);
  const engine = new DirectConnect(store);
  engines.push(engine);
  const read = () => store.getState().messages.map(({ text }) => text);
  return { engine, store, read };
}

type Device = ReturnType<typeof openDevice>;

async function connect(inviter: Device, other: Device, mode: DirectConnectMode = 'mesh') {
  // The whole handshake: the invite goes over, the reply comes back, and the inviter applies it.
  // Both sides then open on their own time, which is why each store is waited for.
  const reply = await other.engine.acceptInvite(await inviter.engine.createInvite(mode));
  await inviter.engine.applyReply(reply);
  for (const { store } of [inviter, other]) {
    await vi.waitFor(() => expect(store.getState().status).toBe('connected'), 10_000);
  }
}

afterEach(() => {
  vi.useRealTimers();
  // Empties the list while resetting, so that no connection or interval reaches into the next
  // test.
  for (const engine of engines.splice(0)) engine.resetDirectConnect();
});

test('a pair writes to each other, sees the same code, and keeps the page from being loaded anew', async () => {
  const [ada, ben] = [openDevice(), openDevice()];
  await connect(ada, ben, 'lan');
  expect(isBusy()).toBe(true);
  // Read anew at each attempt, since the code is computed after the link has opened and is null
  // until then.
  const codes = () => [ada, ben].map(({ store }) => store.getState().verificationCode);
  await vi.waitFor(() => expect(codes()[0]).toMatch(/^[\dA-F]{4} [\dA-F]{4} [\dA-F]{4}$/));
  await vi.waitFor(() => expect(codes()[1]).toBe(codes()[0]));

  expect(ada.engine.sendDirectConnectMessage('  Are you there? ')).toBe(true);
  await vi.waitFor(() => expect(ben.read()).toEqual(['Are you there?']));
  await vi.waitFor(() => expect(ada.store.getState().messages[0]?.delivery).toBe('delivered'));
  expect(ada.engine.sendDirectConnectMessage(' ')).toBe(false);

  // Ada's link stays in her list as closed. With links left but none of them open, the whole
  // counts as failed, and the page is free to reload.
  ben.engine.resetDirectConnect();
  await vi.waitFor(() => expect(ada.store.getState().status).toBe('failed'));
  // No open link takes the message, so it does not enter the history either.
  expect(ada.engine.sendDirectConnectMessage('Gone?')).toBe(false);
  expect(ada.read()).toEqual(['Are you there?']);
  expect(isBusy()).toBe(false);

  // The next pair begins with an empty page.
  await ada.engine.createInvite();
  expect(ada.read()).toEqual([]);
});

test('in a row of devices the last one reads what the first one writes, and in a ring nobody reads it twice', async () => {
  const row = [openDevice(), openDevice(), openDevice(), openDevice()] as const;
  const [first, second, third, fourth] = row;
  await connect(first, second);
  await connect(second, third);
  await connect(third, fourth);
  first.engine.sendDirectConnectMessage('Over the hill');
  await vi.waitFor(() => expect(fourth.read()).toEqual(['Over the hill']));
  // The name of a sender is the first 8 characters of its node id, which is a UUID.
  expect(fourth.store.getState().messages[0]?.sender).toMatch(/^[\da-f]{8}$/);

  // Closes the ring. Both devices are in the same cluster already, so their other links stay.
  await connect(fourth, first);
  // The message leaves in both directions and reaches the first device twice, over the second and
  // over the fourth. The ids already seen stop the second copy.
  third.engine.sendDirectConnectMessage('Round the lake');
  const both = ['Over the hill', 'Round the lake'];
  for (const { read } of row) await vi.waitFor(() => expect(read()).toEqual(both));
  await vi.waitFor(() => expect(third.store.getState().messages[1]?.delivery).toBe('delivered'));

  await expect(
    first.engine.acceptInvite(await openDevice().engine.createInvite('mesh')),
  ).rejects.toThrow('This invite belongs to another cluster. Disconnect first.');
  // The refusal comes before anything is reset, because a link of the old cluster is open.
  expect(first.store.getState().status).toBe('connected');
});

test('refuses codes that belong elsewhere', async () => {
  const [ada, ben] = [openDevice(), openDevice()];
  const invite = await ada.engine.createInvite('mesh');
  await expect(ada.engine.acceptInvite(invite)).rejects.toThrow('You cannot join your own invite.');
  const reply = await ben.engine.acceptInvite(invite);
  // The link made for the first acceptance still holds the id that the invite names.
  await expect(ben.engine.acceptInvite(invite)).rejects.toThrow(
    'This invite was already used on this device.',
  );
  // Ben made this reply himself, and a reply from the own node matches nothing.
  await expect(ben.engine.applyReply(reply)).rejects.toThrow(
    'Reply does not match a pending invite.',
  );
  // Encoded again without its mesh member, the reply looks like that of a pair, which a device in
  // a mesh does not take.
  const pairReply = encodeDirectConnectCode(decodeDirectConnectCode(reply, 'answer'));
  await expect(ada.engine.applyReply(pairReply)).rejects.toThrow(
    'Reply does not match a pending invite.',
  );
  await ada.engine.applyReply(reply);
  // The link is found this time as well, but its connection no longer waits for an answer.
  await expect(ada.engine.applyReply(reply)).rejects.toThrow(
    'This reply has already been applied.',
  );
});

test('refuses a code that names a second certificate: people would compare the wrong one', async () => {
  const [ada, ben] = [openDevice(), openDevice()];
  const { type, sdp } = decodeDirectConnectCode(await ada.engine.createInvite(), 'offer');
  // A well-formed fingerprint of 32 bytes, put in front of the real one, which the replacement
  // keeps.
  const decoy = `a=fingerprint:sha-256 ${'AB:'.repeat(31)}AB\r\n`;
  const forged = encodeDirectConnectCode({ type, sdp: sdp.replace('a=fingerprint', `${decoy}$&`) });
  await expect(ben.engine.acceptInvite(forged)).rejects.toThrow('Invalid Direct Connect code');
});

test.each([
  ['no words that a browser knows', (sdp: string) => sdp.replace('t=0 0', 'nonsense')],
  ['no line for messages', (sdp: string) => sdp.slice(0, sdp.indexOf('m=application'))],
])('an offer with %s costs nothing that was there before', async (_, breakSdp) => {
  const [ada, ben] = [openDevice(), openDevice()];
  const { type, sdp } = decodeDirectConnectCode(await ben.engine.createInvite(), 'offer');
  const print = /^a=fingerprint.*$/m.exec(sdp)?.[0];
  // The fingerprint is added at the end again, because cutting the description short may have
  // taken it away. The offer then fails for what the case names.
  const broken = encodeDirectConnectCode({ type, sdp: `${breakSdp(sdp)}${print}\r\n` });
  const invite = await ada.engine.createInvite();
  await expect(ada.engine.acceptInvite(broken)).rejects.toThrow('Invalid Direct Connect code');
  // Ada's invite is still waiting, since the broken offer was tried out before her links were
  // touched.
  await ada.engine.applyReply(await ben.engine.acceptInvite(invite));
  await vi.waitFor(() => expect(ada.store.getState().status).toBe('connected'), 10_000);
});

test('a reset ends an invite that is being made, and the next one can begin', async () => {
  const { engine, store } = openDevice();
  // Not awaited: the engine is busy from this call on, and the second invite has to meet it in
  // that state.
  const invite = engine.createInvite();
  await expect(engine.createInvite()).rejects.toThrow('Wait for the current invite to finish.');
  engine.resetDirectConnect();
  const next = engine.createInvite();
  // The cancelled work ends while the next one is running and must not release the lock that now
  // belongs to that one.
  await expect(invite).rejects.toThrow('Connection cancelled');
  await next;
  expect(store.getState().status).toBe('waiting');
});

test('a message that nobody acknowledges is sent again, and in the end called not delivered', async () => {
  const [ada, ben] = [openDevice(), openDevice()];
  // Puts the keepalive and its sense of time into the hands of the test, and leaves timeouts real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  await connect(ada, ben, 'lan');
  // The prototype is shared, so both devices fall silent: messages, acknowledgements and pings all
  // vanish without an error.
  const sent = vi.spyOn(RTCDataChannel.prototype, 'send').mockImplementation(() => undefined);
  ada.engine.sendDirectConnectMessage('Hello?');
  const delivery = () => ada.store.getState().messages[0]?.delivery;
  // Eight ticks of 5 seconds send the message again eight times. The ninth gives it up, which
  // makes 9 sendings with the first. The link is degraded long before, after more than 20 seconds
  // without a pong.
  vi.advanceTimersByTime(40_000);
  expect(delivery()).toBe('pending');
  expect(ada.store.getState().status).toBe('degraded');
  vi.advanceTimersByTime(5000);
  expect(delivery()).toBe('failed');
  expect(sent.mock.calls.filter(([frame]) => String(frame).includes('Hello?'))).toHaveLength(9);

  sent.mockRestore();
  // One tick sends a ping that gets through again, and the pong makes the link connected.
  vi.advanceTimersByTime(5000);
  await vi.waitFor(() => expect(ada.store.getState().status).toBe('connected'));
});

test('whoever leaves takes the links along', async () => {
  const ben = openDevice();
  const own = { engine: directConnect, store: useDirectConnectStore, read: () => [] };
  await connect(own, ben, 'lan');
  directConnect.sendDirectConnectMessage('A secret');
  vi.useFakeTimers();
  resetAccountLocalState();
  vi.advanceTimersByTime(10_000);
  // Idle and not closed: the store is cleared after the engine has published its empty list of
  // links.
  expect(useDirectConnectStore.getState()).toMatchObject({
    status: 'idle',
    links: [],
    messages: [],
  });
});
