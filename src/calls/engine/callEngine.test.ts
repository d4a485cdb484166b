/*
 * Plays calls between two registered people over real sockets and reads the outcome from three
 * places: the call store, the collected notices and the events that reach Ada's phone. The page
 * ends up as Bea's, with the engine running in it, while Ada's phone is a bare socket that emits
 * raw events and answers nothing by itself. A test first lets prepareCall seal Ada's offer and
 * start the engine, then rings with callBea or dials with callAda. Store, live call and page
 * socket are shared by the whole file, so the order of cleanup after a test matters.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { queryClient } from '@/api/queryClient';
import type { AppSocket } from '@/api/sharedSocket';
import { getSocket } from '@/api/socket';
import { type CallType, useCallStore } from '@/calls/callStore';
import { sealCallSessionOffer } from '@/calls/signals/callSession';
import type { CallReference, SealedOffer } from '@/contract/calls';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { isBusy } from '@/page/busy';
import { useAuthStore } from '@/session/authStore';
import { connectTestSocket, createTestDialog, nextEvent } from '@/testing/conversations';
import { connect, disconnect } from '@/testing/device';
import { actAs, type Person, registerPerson, unlock } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { toggleAudio, toggleVideo } from './callControls';
import { initCallEngine } from './callEngine';
import { endCall, liveCall, resetCall } from './liveCall';
import { takeOffer } from './peerConnection';
import { acceptCall, startCall } from './placeCall';

let ada: Person;
let bea: Person;
let dialogId: number;
let adasPhone: AppSocket;
/**
 * Ends the engine that was started last. Tests that play a reload or a new tab call it and then
 * store the one of the next start, so that the cleanup reaches the engine still running.
 */
let stop: () => void;
const notices: string[] = [];

// People and dialog serve all the tests. A call that one test leaves open at the server can
// therefore get in the way of the next, which is why many tests end with `call_end` from Ada's
// phone.
beforeAll(async () => {
  enterFreshWorld();
  [ada, bea] = [await registerPerson(), await registerPerson()];
  dialogId = await createTestDialog(ada.userId, bea.userId);
});
beforeEach(async () => {
  notices.length = 0;
  // Set again before each test, because some put a mock in its place to see the description too.
  // This one keeps titles alone.
  setNoticeDisplay(({ title }) => notices.push(title));
  adasPhone = await connectTestSocket(ada.userId);
});
afterEach(() => {
  // Mocks go first, so that the rest of the cleanup runs on the real browser and socket functions.
  vi.restoreAllMocks();
  resetCall();
  // Undefined if setup failed before the first engine was started. A second call does no harm,
  // since aborting an aborted controller does nothing.
  stop?.();
  adasPhone.disconnect();
  disconnect();
});

const keysOf = ({ publicIdentity }: Person) => ({
  publicKey: publicIdentity.p256,
  pqPublicKey: publicIdentity.mlKem,
});

/** What Ada's device sends when she calls Bea. This page is Bea's afterwards, and follows her calls. */
async function prepareCall(
  callType: CallType = 'audio',
): Promise<{ offer: SealedOffer; sdp: string }> {
  // The sealing below is told the recipient but not the sender, so the page has to be Ada's until
  // the offer is sealed, and becomes Bea's after that.
  await actAs(ada);
  // Made for its description alone: a transceiver yields a media section without opening a device,
  // and the connection is closed at once. With nobody at the other end, an accepted call stays at
  // "connecting" in these tests.
  const connection = new RTCPeerConnection();
  connection.addTransceiver('audio');
  if (callType === 'video') connection.addTransceiver('video');
  const { sdp = '' } = await connection.createOffer();
  connection.close();
  const { wire } = await sealCallSessionOffer(bea.userId, keysOf(bea), {
    kind: 'offer',
    dialogId,
    callType,
    description: { type: 'offer', sdp },
  });
  await actAs(bea);
  await connect();
  // Comes after the sign-in, because the engine looks up the current session once, at its start,
  // to hang up when that session ends.
  stop = initCallEngine();
  return { offer: { sealedOfferV2: wire }, sdp };
}

function callAda(callType: CallType = 'audio'): Promise<void> {
  const peer = { id: ada.userId, name: 'Ada', username: 'ada', avatarUrl: null, ...keysOf(ada) };
  return startCall(dialogId, callType, peer);
}

/** From Ada's phone. Gives the names of the call. */
function callBea(offer: SealedOffer, callType: CallType = 'audio'): Promise<CallReference> {
  // Listening starts before the emit, as throughout this file: a socket event that comes while
  // nobody listens is lost.
  const named = nextEvent(adasPhone, 'call_initiated');
  adasPhone.emit('call_initiate', { dialogId, callType, ...offer });
  return named;
}

/**
 * Reads the store anew at each use, so that a poll sees changes instead of one old snapshot.
 */
const call = () => useCallStore.getState();
const rings = () => expect.poll(() => call().status).toBe('incoming');

test('what the caller has not sealed does not ring', async () => {
  const { offer } = await prepareCall();
  const rejected = nextEvent(adasPhone, 'call_rejected');
  // The offer was sealed for an audio call, while the event around it says video. Waiting for the
  // rejection gives the check for "idle" its meaning, as the store is idle before the call
  // arrives, too.
  adasPhone.emit('call_initiate', { dialogId, callType: 'video', ...offer });
  await rejected;
  expect(call().status).toBe('idle');
});

test('a device without the keys leaves the call to the others', async () => {
  const { offer } = await prepareCall();
  useE2eeStore.getState().setLocked(null, true);
  const heard = vi.fn();
  adasPhone.on('call_rejected', heard);
  const reference = await callBea(offer);
  // The notice shows that this page has dealt with the call. Before it, the absence of a rejection
  // would prove nothing.
  await expect.poll(() => notices).toContain('Blocked unauthenticated call');
  const elsewhere = await connectTestSocket(bea.userId);
  const rings = nextEvent(elsewhere, 'call_incoming');
  // A second device of Bea asks for the same call and is rung: the call lives on at the server,
  // though this page could not open it.
  elsewhere.emit('call_resume', reference);
  await rings;
  elsewhere.disconnect();
  expect(heard).not.toHaveBeenCalled();
  adasPhone.emit('call_end', reference);
  // Gives the keys back, as Bea goes on to serve the other tests.
  unlock(bea);
});

test('a tab that comes while it rings hears of the call from the others, and tells the next one', async () => {
  const { offer } = await prepareCall();
  // With the engine stopped, nobody on this page hears the `call_incoming` that follows. What
  // rings later must have come through the channel.
  stop();
  const ringing = await callBea(offer);
  const otherTab = new BroadcastChannel('osmire-ringing');
  const { userId } = bea;
  // Plays a tab that already rings: it answers whatever the new engine posts with the call. A
  // channel does not hear its own posts, so this cannot answer itself.
  otherTab.onmessage = () => otherTab.postMessage({ userId, ringing });
  stop = initCallEngine();
  await rings();

  const heard = vi.fn();
  otherTab.onmessage = ({ data }) => heard(data);
  // Now the roles are swapped: `null` is what a tab posts that knows of no call yet. The expected
  // list holds one entry, so a second reply would fail the test.
  otherTab.postMessage({ userId, ringing: null });
  await expect.poll(() => heard.mock.calls).toEqual([[{ userId, ringing }]]);
  otherTab.close();
  adasPhone.emit('call_end', ringing);
});

test('a page that is opened while a notification rings takes over from it', async () => {
  const { offer } = await prepareCall();
  stop();
  const reference = await callBea(offer);
  const data = { type: 'call', ...reference };
  // The notification of a message comes first, so that taking simply the first one would not ring.
  const registration = { getNotifications: async () => [{ data: { type: 'message' } }, { data }] };
  vi.spyOn(navigator.serviceWorker, 'getRegistration').mockResolvedValueOnce(
    registration as unknown as ServiceWorkerRegistration,
  );
  stop = initCallEngine();
  await rings();
  adasPhone.emit('call_end', reference);
  await expect.poll(() => call().status).toBe('idle');
});

test('a page that is loaded anew while it rings goes on ringing', async () => {
  const { offer } = await prepareCall();
  const named = callBea(offer);
  await rings();
  // On `pagehide` the engine hangs up in other states but spares a call that is still incoming.
  // The stop and the reset then clear what this page knew, so the second ringing cannot be a
  // remnant of the first.
  window.dispatchEvent(new Event('pagehide'));
  stop();
  resetCall();
  stop = initCallEngine();
  await rings();
  adasPhone.emit('call_end', await named);
  await expect.poll(() => call().status).toBe('idle');
});

test('whoever closes the page hangs up', async () => {
  await prepareCall();
  await callAda();
  // Once the call has its id, hanging up can name it to the server. The case without an id has a
  // test of its own below.
  await expect.poll(() => call().callId).not.toBeNull();
  const ended = nextEvent(adasPhone, 'call_ended');
  window.dispatchEvent(new Event('pagehide'));
  await ended;
  expect(call().status).toBe('idle');
});

test('who is on the phone is busy, and a caller who gives up stops ringing', async () => {
  const { offer } = await prepareCall();
  const first = callBea(offer);
  await rings();
  const busy = nextEvent(adasPhone, 'call_busy_response');
  // The first call has not been accepted, merely rings, and already counts as being on the phone.
  adasPhone.emit('call_initiate', { dialogId, callType: 'audio', ...offer });
  expect(await busy).toMatchObject({ reason: 'busy' });
  adasPhone.emit('call_end', await first);
  await expect.poll(() => call().status).toBe('idle');
});

test('of two calls that cross, one rings', async () => {
  const { offer } = await prepareCall();
  const fromBea = nextEvent(adasPhone, 'call_incoming');
  await callAda();
  // The id of Bea's own call, learned from Ada's side. It tells below that this call gave way, and
  // not the one from Ada.
  const { callId } = await fromBea;
  const given = nextEvent(adasPhone, 'call_ended');
  adasPhone.emit('call_initiate', { dialogId, callType: 'audio', ...offer });
  await rings();
  expect((await given).callId).toBe(callId);
  // Giving way is silent: neither "User is busy" nor another notice may appear for it.
  expect(notices).toEqual([]);
});

test('a call that does not begin names what the browser refused', async () => {
  await prepareCall();
  // The message is empty, so the description can only be derived from the name of the error.
  const refused = new DOMException('', 'NotAllowedError');
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValueOnce(refused);
  const described = vi.fn();
  setNoticeDisplay(described);
  await callAda();
  const description = 'Camera/microphone permission was denied.';
  expect(described).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ title: 'Could not start call', description }),
  );
  expect(call().status).toBe('idle');
});

test.each(['places', 'takes'])(
  'whoever %s a video call without a camera sees the other',
  async (does) => {
    const { offer } = await prepareCall('video');
    const { mediaDevices } = navigator;
    // Taken before the spy and bound, since the browser function needs its own object as `this`.
    // Through it the mock can still open a microphone.
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    const opening = vi.spyOn(mediaDevices, 'getUserMedia').mockImplementation(async (wanted) => {
      // Refuses each request that includes video. Sound therefore has to come from a further
      // request without it.
      if (wanted?.video) throw new DOMException('', 'NotFoundError');
      return open(wanted);
    });
    if (does === 'places') await callAda('video');
    else {
      const named = callBea(offer, 'video');
      await rings();
      const accepted = nextEvent(adasPhone, 'call_accepted');
      await acceptCall();
      await accepted;
      await named;
    }
    opening.mockRestore();
    expect(notices).toEqual(['Camera unavailable']);
    expect(call()).toMatchObject({ callType: 'video', videoOff: true });
    // Cuts before each line that begins with "m=" and keeps that line: a description with sound
    // and picture gives three parts, the session head, "m=audio…" and "m=video…". The last must
    // say `recvonly`, so that the other's picture arrives though none is sent.
    const said = liveCall().connection?.localDescription?.sdp.split(/^(?=m=)/m);
    expect(said?.find((part) => part.startsWith('m=video'))).toContain('a=recvonly');
    // A call that the server has not named yet would be in the way of the next one.
    await expect.poll(() => call().callId).not.toBeNull();
  },
);

test('a call that does not begin for want of an answer does not blame the camera', async () => {
  await prepareCall();
  // An answer already cached would spare the request, and the fault set up below would never be
  // met.
  queryClient.clear();
  const described = vi.fn();
  setNoticeDisplay(described);
  const path = `/api/e2ee/dialogs/${dialogId}`;
  await controlServer({ fault: { path, times: 1, kind: 'refuse', status: 500 } });
  await callAda();
  const description = 'Something went wrong on our end. Please try again in a moment.';
  expect(described).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ title: 'Could not start call', description }),
  );
});

test('a call that nobody takes ends after half a minute', async () => {
  await prepareCall();
  // The spy records the timers and lets them run as usual. Their callbacks are then called by
  // hand, which saves waiting for half a minute.
  const timers = vi.spyOn(window, 'setTimeout');
  await callAda();
  await expect.poll(() => call().callId).not.toBeNull();
  // Requests give up after the same time.
  const givingUp = timers.mock.calls.filter(([, time]) => time === 30_000);
  timers.mockRestore();
  const ended = nextEvent(adasPhone, 'call_ended');
  // Runs all that were recorded with this time, because the time alone does not tell the timer of
  // the call from those of requests.
  for (const [giveUp] of givingUp) (giveUp as () => void)();
  await ended;
  expect(notices).toEqual(['Could not connect']);
});

test('a call that is hung up before it has a name rings no longer', async () => {
  await prepareCall();
  const incoming = nextEvent(adasPhone, 'call_incoming');
  const ended = nextEvent(adasPhone, 'call_ended');
  const starting = callAda();
  expect(call().status).toBe('outgoing');
  await starting;
  // startCall is done once the call is on its way, not when the server has named it. Hanging up
  // now has no id to send: the engine ends the call when `call_initiated` brings one, with a
  // `call_end` for it.
  expect(call().callId).toBeNull();
  endCall();
  expect((await ended).callId).toBe((await incoming).callId);
});

test('a call that is placed without a line rings when the line is back, for as long as somebody calls', async () => {
  await prepareCall();
  const heard = vi.fn();
  adasPhone.on('call_incoming', heard);
  getSocket().disconnect();
  void callAda();
  // The first call has its microphone but no line. It is given up here, and of the two calls only
  // the second may ring once the line is back.
  await expect.poll(() => call().localStream).not.toBeNull();
  endCall();
  const calling = callAda();
  getSocket().connect();
  await calling;
  await expect.poll(() => call().callId).not.toBeNull();
  expect(call().status).toBe('outgoing');
  await expect.poll(() => heard.mock.calls).toHaveLength(1);
  // The reconnect finds an outgoing call without an id. "Call interrupted" would be shown only if
  // it had been announced before the drop, which this one was not.
  expect(notices).toEqual([]);
  endCall();
});

test('a device that still opens its microphone leaves the call to the one that has answered', async () => {
  const { offer } = await prepareCall();
  const named = callBea(offer);
  await rings();
  const opening = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  // Never settles, so accepting hangs at the microphone and no answer leaves this page. That is
  // why acceptCall is not awaited.
  opening.mockReturnValue(new Promise(() => undefined));
  void acceptCall();
  expect(call().status).toBe('connecting');
  const elsewhere = await connectTestSocket(bea.userId);
  const reference = await named;
  elsewhere.emit('call_accept', reference, () => undefined);
  // The status is "connecting" by now, yet the engine still counts the call as ringing until its
  // own answer is confirmed. Without that, the news from the other device would not end it here.
  await expect.poll(() => call().status).toBe('idle');
  opening.mockRestore();
  elsewhere.emit('call_end', reference);
  elsewhere.disconnect();
});

test('of two devices that accept at once, the slower one leaves the caller alone', async () => {
  const { offer } = await prepareCall();
  const [heard, accepted] = [vi.fn(), vi.fn()];
  adasPhone.on('ice_candidate', heard).on('call_accepted', accepted);
  const named = callBea(offer);
  await rings();
  const [elsewhere, reference] = await Promise.all([connectTestSocket(bea.userId), named]);
  const socket = getSocket();
  const { emit } = socket;
  const leaving = vi.spyOn(socket, 'emit').mockImplementation((...args) => {
    if (args[0] !== 'call_accept') return emit.apply(socket, args);
    // The page's answer is held back until the server has confirmed the other device's, which
    // makes this page the slower one on each run.
    elsewhere.emit('call_accept', reference, () => emit.apply(socket, args));
    return socket;
  });
  await acceptCall();
  leaving.mockRestore();
  expect(call().status).toBe('idle');
  // One acceptance, no candidates and no notices: the slower device must not disturb the
  // connection between the caller and the faster one.
  expect([accepted.mock.calls.length, heard.mock.calls, notices]).toEqual([1, [], []]);
  elsewhere.emit('call_end', reference);
  elsewhere.disconnect();
});

test('a camera that is turned on while the answer is on its way reaches the caller', async () => {
  const { offer } = await prepareCall();
  const named = callBea(offer);
  await rings();
  const offered = nextEvent(adasPhone, 'sdp_offer');
  const socket = getSocket();
  const { emit } = socket;
  const leaving = vi.spyOn(socket, 'emit').mockImplementation((...args) => {
    if (args[0] !== 'call_accept') return emit.apply(socket, args);
    // The camera comes on after the answer was written and before it leaves. The answer cannot
    // mention it, so the page has to follow up with an `sdp_offer`.
    toggleVideo().then(() => emit.apply(socket, args));
    return socket;
  });
  await acceptCall();
  leaving.mockRestore();
  expect(call()).toMatchObject({ status: 'connecting', videoOff: false });
  await offered;
  adasPhone.emit('call_end', await named);
  await expect.poll(() => call().status).toBe('idle');
});

test('an offer that comes twice undoes nothing, and one without an answer goes out again', async () => {
  const { offer, sdp } = await prepareCall();
  const named = callBea(offer);
  await rings();
  await acceptCall();
  const reference = await named;
  const offered = vi.fn();
  adasPhone.on('sdp_offer', offered);
  // The next one of the same side.
  const next = sdp.replace(/^(o=\S+ \S+) \d+/m, '$1 9');
  // Hands the offer straight to the connection, past sealing and queue. In `next` only the version
  // in the origin line differs: "o=- 77 2 IN" becomes "o=- 77 9 IN", the same session at a later
  // version.
  const takeNext = async () => {
    const answered = nextEvent(adasPhone, 'sdp_answer');
    await takeOffer(liveCall(), { type: 'offer', sdp: next });
    await answered;
  };
  await takeNext();
  await toggleVideo();
  await expect.poll(() => offered.mock.calls.length).toBe(1);
  // The same offer again, while the page's own offer for the camera waits for an answer that Ada's
  // phone never gives. It must be answered and leave the page's offer standing.
  await takeNext();
  // Time for a wrong, immediate repetition to show. The count must still be 1 here and reach 2
  // later, when the unanswered offer is repeated.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(offered).toHaveBeenCalledTimes(1);
  await expect.poll(() => offered.mock.calls.length, { timeout: 8000 }).toBe(2);
  adasPhone.emit('call_end', reference);
  await expect.poll(() => call().status).toBe('idle');
}, 15_000);

test('a camera that joins a call in its last moment is turned off with it', async () => {
  const { offer } = await prepareCall();
  const named = callBea(offer);
  await rings();
  await acceptCall();
  const cameras: MediaStreamTrack[] = [];
  const { addTransceiver } = RTCPeerConnection.prototype;
  const adding = vi
    .spyOn(RTCPeerConnection.prototype, 'addTransceiver')
    .mockImplementation(function add(this: RTCPeerConnection, track, init) {
      const transceiver = addTransceiver.call(this, track, init);
      cameras.push(track as MediaStreamTrack);
      // Hangs up from within the call that adds the camera: the track is already in the
      // connection, but toggleVideo has not finished.
      endCall();
      return transceiver;
    });
  await toggleVideo();
  adding.mockRestore();
  // A camera that stayed "live" here would go on filming after the call, with nothing left in the
  // store to stop it.
  expect(cameras.map(({ readyState }) => readyState)).toEqual(['ended']);
  expect(call()).toMatchObject({ status: 'idle', localStream: null });
  await named;
});

test('a microphone that is unplugged gives way to the next one; without one, both sides see it', async () => {
  const { offer } = await prepareCall();
  const named = callBea(offer);
  await rings();
  await acceptCall();
  const microphone = () => call().localStream?.getAudioTracks()[0];
  const unplug = () => {
    const lost = microphone();
    lost?.stop();
    // A track that is stopped by code fires no `ended` event, unlike one whose device is gone, so
    // the event is sent by hand.
    lost?.dispatchEvent(new Event('ended'));
    return lost;
  };
  const first = unplug();
  await expect.poll(microphone).toMatchObject({ readyState: 'live' });
  expect(microphone()).not.toBe(first);
  expect(call().audioMuted).toBe(false);

  const missing = new DOMException('', 'NotFoundError');
  // Refuses one request, the search for a replacement. toggleAudio below asks again and gets a
  // working microphone.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValueOnce(missing);
  const told = nextEvent(adasPhone, 'call_mute_update');
  unplug();
  await told;
  expect(call().audioMuted).toBe(true);
  expect(notices).toEqual(['Microphone unavailable']);
  toggleAudio();
  await expect.poll(() => call().audioMuted).toBe(false);
  expect(microphone()?.readyState).toBe('live');
  adasPhone.emit('call_end', await named);
  await expect.poll(() => call().status).toBe('idle');
});

test.each([
  ['an answer whose confirmation is lost with the line connects with the next one', true],
  ['an answer that is lost with the line reaches the caller on the next one', false],
])(
  '%s',
  async (_, hasArrived) => {
    const { offer } = await prepareCall();
    const named = callBea(offer);
    await rings();
    const accepted = nextEvent(adasPhone, 'call_accepted');
    const socket = getSocket();
    const { emit } = socket;
    const leaving = vi.spyOn(socket, 'emit').mockImplementation((...args) => {
      if (args[0] !== 'call_accept') return emit.apply(socket, args);
      // Restored at once, so that the repeated answer leaves through the real function.
      leaving.mockRestore();
      // Cutting the arguments to two drops the callback: the server gets the answer, but its
      // confirmation has nowhere to go. In the other row nothing is sent at all.
      if (hasArrived) emit.apply(socket, args.slice(0, 2) as typeof args);
      // Closes the transport beneath the socket, after which the client reconnects by itself.
      // `disconnect()` on the socket would keep it offline.
      void (hasArrived ? accepted : Promise.resolve()).then(() => socket.io.engine.close());
      return socket;
    });
    await acceptCall();
    await accepted;
    expect(call()).toMatchObject({ status: 'connecting', pendingOffer: null });
    adasPhone.emit('call_end', await named);
    await expect.poll(() => call().status).toBe('idle');
    expect(notices).toEqual([]);
  },
  10_000,
);

test('an answer that the server does not hear is given again, while the caller still waits', async () => {
  const { offer } = await prepareCall();
  const named = callBea(offer);
  await rings();
  const accepted = nextEvent(adasPhone, 'call_accepted');
  // Here the line holds and just the first `call_accept` is refused, so the second try cannot be
  // owed to a reconnect.
  await controlServer({ fault: { path: 'socket:call_accept', kind: 'refuse', times: 1 } });
  await acceptCall();
  await accepted;
  expect(call()).toMatchObject({ status: 'connecting', pendingOffer: null });
  adasPhone.emit('call_end', await named);
  await expect.poll(() => call().status).toBe('idle');
  expect(notices).toEqual([]);
}, 10_000);

test('an answer that is given as the line goes reaches the caller on the next one', async () => {
  const { offer } = await prepareCall();
  const named = callBea(offer);
  await rings();
  const accepted = nextEvent(adasPhone, 'call_accepted');
  const answering = acceptCall();
  // Runs before acceptCall has got past its first wait, so the line is gone by the time the answer
  // is ready.
  getSocket().io.engine.close();
  await answering;
  await accepted;
  expect(call()).toMatchObject({ status: 'connecting', pendingOffer: null });
  adasPhone.emit('call_end', await named);
  await expect.poll(() => call().status).toBe('idle');
});

test('a call is answered once, and ends when its account leaves', async () => {
  const { offer } = await prepareCall();
  const accepted = vi.fn();
  adasPhone.on('call_accepted', accepted);
  adasPhone.emit('call_initiate', { dialogId, callType: 'audio', ...offer });
  await rings();
  expect(isBusy()).toBe(true);

  // Like a double click: the second call must neither send another answer nor disturb the first.
  await Promise.all([acceptCall(), acceptCall()]);
  expect(call()).toMatchObject({ status: 'connecting', pendingOffer: null });
  await expect.poll(() => accepted.mock.calls.length).toBe(1);
  // Kept in a variable, because the store lets go of the stream when the call ends and the track
  // is checked after that.
  const microphone = call().localStream?.getAudioTracks()[0];
  expect(microphone?.readyState).toBe('live');

  const ended = nextEvent(adasPhone, 'call_ended');
  useAuthStore.getState().invalidateSession();
  // Follows without a pause, so Ada hears of the end only if the engine sends it while the session
  // is being ended, before the line closes.
  disconnect();
  await ended;
  expect(microphone?.readyState).toBe('ended');
  expect(call().status).toBe('idle');
  expect(isBusy()).toBe(false);
});
