/*
 * Plays the browser page of one member, Bea, against a test server and media server, while Ada and
 * Cid take part as guests or bare sockets. Most checks poll the room store; whether a voice gets
 * through is measured at the guest's end, by packets that arrive and by sound that can be
 * decrypted. The tests share one group, made once, so after each of them the screen is closed, the
 * guests leave and the socket is cut: somebody left over would count as already present in the
 * next. A typical run signs in, connects the socket, opens the lobby and then joins.
 */
import { SignalResponse } from '@livekit/protocol';
import { type LocalTrack, Track } from 'livekit-client';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { useCallStore } from '@/calls/callStore';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { encryptDirectMessage } from '@/crypto/direct/directMessages';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { isBusy } from '@/page/busy';
import { useAuthStore } from '@/session/authStore';
import { connectTestSocket, createTestGroup, nextEvent } from '@/testing/conversations';
import { connect, disconnect } from '@/testing/device';
import { actAs, type Person, registerPerson, unlock } from '@/testing/people';
import { emptyRooms, enterRoom, type Guest, soundFrom } from '@/testing/roomGuest';
import { controlServer, enterFreshWorld } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { joinRoom } from './joinRoom';
import { createRoomKey, encodeRoomKey } from './keys/roomKey';
import { closeRoomScreen, leaveRoom } from './leaveRoom';
import { liveRoom } from './liveRoom';
import { openLobby, setLobbyCam } from './lobby';
import { toggleMic } from './mediaControls';
import { moderateParticipant } from './moderation';
import { toggleRoomRecording } from './recording';
import { toggleHand } from './signals';

const room = () => useRoomStore.getState();

/** This page is Bea's. Her identity is the lowest one, which replaces keys. */
let bea: Person;
let ada: Person;
let cid: Person;
let dialogId: number;

beforeAll(async () => {
  enterFreshWorld();
  // The awaits run one after another, so Bea is registered first.
  [bea, ada, cid] = [await registerPerson(), await registerPerson(), await registerPerson()];
  dialogId = await createTestGroup([bea.userId, ada.userId, cid.userId]);
});
afterEach(async () => {
  closeRoomScreen();
  await emptyRooms();
  disconnect();
});

const microphoneOf = ({ room: kit }: Guest, identity: string) =>
  kit.remoteParticipants.get(identity)?.getTrackPublication(Track.Source.Microphone)?.track;

/**
 * Packets are counted whether or not they can be decrypted, which tells an unreadable voice from
 * one that is not sent. Without a track or an entry for incoming RTP the count is 0.
 */
async function packetsFrom(listener: Guest, identity: string): Promise<number> {
  const report = await microphoneOf(listener, identity)?.getRTCStatsReport();
  const entries = [...(report?.values() ?? [])];
  return entries.find(({ type }) => type === 'inbound-rtp')?.packetsReceived ?? 0;
}

const pass = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** What comes of somebody's voice now. What was on its way before is still heard to its end. */
async function listen(listener: Guest, speaker: Guest) {
  const measure = () =>
    Promise.all([soundFrom(listener, speaker), packetsFrom(listener, speaker.identity)]);
  const [heard, received] = await measure();
  await pass(1500);
  const [heardByNow, receivedByNow] = await measure();
  // Both measures are compared with their earlier value. Packets going from 400 to 475 while sound
  // grows from 0.2 to 0.20005 give `arrives` true and `isUnderstood` false, as 0.00005 is below
  // the threshold.
  return { arrives: receivedByNow > received, isUnderstood: heardByNow - heard >= 0.0001 };
}

// Ada's device is played by hand: her guest holds the key and her socket hands it over when the
// test says so. That leaves time to look at Bea's voice before the key, with it, and after Ada has
// been removed.
test('nobody hears a newcomer without the key, nor with the key of somebody who was removed', async () => {
  const key = createRoomKey(null);
  // The key is sealed in Ada's name, so the page acts as her until that is done and becomes Bea's
  // further down.
  await actAs(ada);
  const text = encodeRoomKey(dialogId, key);
  const { wire: sealed } = await encryptDirectMessage(ada.identity, ada.userId, bea.userId, text);
  const adas = await enterRoom(ada.userId, dialogId, key.key);
  const cids = await enterRoom(cid.userId, dialogId, key.key);
  const adasPhone = await connectTestSocket(ada.userId);
  // Arrivals are told by the second. Within the same one, Bea would be taken for the first, who makes the key.
  const arrival = Number(cids.room.localParticipant.joinedAt);
  // An arrival at 5.000 seconds lets Bea in from 6.000 on, so her second is a later one.
  await expect.poll(() => Date.now()).toBeGreaterThanOrEqual(arrival + 1000);
  await actAs(bea);
  await connect();

  await openLobby(dialogId, 'Hike', 'group');
  const preview = room().lobbyPreview;
  expect(preview?.getAudioTracks()).toHaveLength(1);
  // The wait is set up before joining, since the request goes out during it and would otherwise be
  // missed.
  const request = nextEvent(adasPhone, 'room_key_request');
  await joinRoom();
  // `micOn` is the state of the control. It is on although nothing may leave yet, which the packet
  // count further down confirms.
  expect(room()).toMatchObject({ status: 'connected', e2ee: 'pending', micOn: true });
  expect(preview?.active).toBe(false);
  expect(isBusy()).toBe(true);

  const { fromIdentity: beas } = await request;
  await expect.poll(() => microphoneOf(adas, beas)).toBeDefined();
  await pass(1000);
  // Not merely silence: without a key, no packet of the microphone may have reached Ada.
  expect(await packetsFrom(adas, beas)).toBe(0);

  const { keyIndex, epoch } = key;
  const share = { dialogId, toUserId: bea.userId, toIdentity: beas, sealed, keyIndex, epoch };
  adasPhone.emit('room_key_share', { ...share, fromIdentity: adas.identity });
  await expect.poll(() => room().e2ee).toBe('ready');
  // The helpers read a speaker by identity, so an object with nothing else stands for Bea.
  const speaker = { identity: beas } as Guest;
  await expect.poll(() => soundFrom(cids, speaker)).toBeGreaterThan(0.001);

  await moderateParticipant(adas.identity, 'remove');
  await expect.poll(() => room()).toMatchObject({ e2ee: 'ready', keyIndex: 1 });
  // With Ada gone, Bea replaces the key and the index becomes 1. Cid's guest still holds the old
  // key and nobody hands it the new one, so packets go on arriving there but are no longer
  // understood.
  await expect.poll(() => listen(cids, speaker)).toEqual({ arrives: true, isUnderstood: false });

  adasPhone.disconnect();
});

test('whose microphone goes off without their press is told; the media server cannot open it again', async () => {
  const lines: WebSocket[] = [];
  // Keeps hold of the sockets that lead to the media server, so that messages can be dispatched on
  // them as if the server had sent them. The app's other sockets work as before and are not
  // collected.
  vi.stubGlobal(
    'WebSocket',
    class extends WebSocket {
      constructor(...address: ConstructorParameters<typeof WebSocket>) {
        super(...address);
        if (this.url.includes('/rtc')) lines.push(this);
      }
    },
  );
  await actAs(bea);
  await connect();
  await openLobby(dialogId, 'Hike', 'group');
  await joinRoom();
  await expect.poll(() => room().e2ee).toBe('ready');

  const sid = liveRoom()?.media.findTrack(room().identity ?? '', 'microphone')?.sid;
  // Builds the binary mute message of the LiveKit protocol for Bea's own microphone track. It goes
  // to the newest socket, as a reconnection would have left the older ones dead.
  const order = (muted: boolean) => {
    const data = new SignalResponse({ message: { case: 'mute', value: { sid, muted } } });
    const message = new MessageEvent('message', { data: data.toBinary().buffer });
    lines.at(-1)?.dispatchEvent(message);
  };
  const notices: string[] = [];
  setNoticeDisplay(({ title }) => notices.push(title));
  order(true);
  await expect.poll(() => room().micOn).toBe(false);
  expect(notices).toEqual(['A moderator turned off your microphone']);
  order(false);
  // Nothing is expected to change, so there is nothing to poll for; half a second gives a wrong
  // reaction time to show.
  await pass(500);
  expect(room().micOn).toBe(false);
  await toggleMic();
  expect(room().micOn).toBe(true);

  const missing = new DOMException('', 'NotFoundError');
  // `NotFoundError` is what browsers give where no device fits. With it, no other microphone can
  // take the place of the one that ends below.
  const opening = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(missing);
  const published = liveRoom()?.media.findTrack(room().identity ?? '', 'microphone');
  const microphone = published?.track as LocalTrack | undefined;
  microphone?.mediaStreamTrack.stop();
  // Stopping a track from code fires no `ended` event, so the one that an unplugged device would
  // cause is dispatched by hand.
  microphone?.mediaStreamTrack.dispatchEvent(new Event('ended'));
  await expect.poll(() => room().micOn).toBe(false);
  expect(notices.slice(1)).toEqual(['Microphone unavailable']);
  opening.mockRestore();
  vi.unstubAllGlobals();
});

test('whoever is not let in reads why; the preview runs until they leave', async () => {
  await actAs(bea);
  await openLobby(dialogId, 'Hike', 'group');
  await setLobbyCam(true);
  const preview = room().lobbyPreview;
  expect(preview?.getTracks()).toHaveLength(2);
  const refusal = { kind: 'refuse', status: 503, code: 'ROOM_DISABLED' } as const;
  // The refusal is used up by one request for a token, so it does not reach into later tests.
  await controlServer({
    fault: { path: `/api/rooms/${dialogId}/token`, times: 1, ...refusal },
  });
  await joinRoom();
  const error = 'Rooms are not available on this server yet.';
  // The very same preview must still be in the store: joining stops it after a successful
  // connection, not before.
  expect(room()).toMatchObject({ status: 'error', error, lobbyPreview: preview });
  expect(preview?.active).toBe(true);
  closeRoomScreen();
  expect(preview?.active).toBe(false);
});

test.each([
  ['camera is told and shown as off', 'video', ['Camera unavailable']],
  ['microphone stays chosen until somebody joins', 'audio', []],
] as const)('in a lobby, a missing %s', async (_, missing, told) => {
  const notices: string[] = [];
  setNoticeDisplay(({ title }) => notices.push(title));
  const { mediaDevices } = navigator;
  // Bound before the spy takes its place: the browser's method needs its own object as `this`, and
  // the spy passes the other kind of device on to it.
  const open = mediaDevices.getUserMedia.bind(mediaDevices);
  const opening = vi.spyOn(mediaDevices, 'getUserMedia').mockImplementation((wanted) => {
    return wanted?.[missing] ? Promise.reject(new DOMException('', 'NotFoundError')) : open(wanted);
  });
  await actAs(bea);
  // The camera has to be wanted before the lobby opens, or its absence would never come up. The
  // microphone is wanted in both cases.
  room().patch({ camOn: missing === 'video' });
  await openLobby(dialogId, 'Hike', 'group');
  expect(room()).toMatchObject({ camOn: false, micOn: true });
  expect(notices).toEqual(told);
  opening.mockRestore();
});

test('a line that stays away is told before the media fails too', async () => {
  const lines: WebSocket[] = [];
  let isCut = false;
  vi.stubGlobal(
    'WebSocket',
    class extends WebSocket {
      constructor(address: string, ...more: unknown[]) {
        // While `isCut` is set, new connections go to a path that does not answer as the media
        // server, so attempts to reconnect fail until it is cleared.
        super(isCut ? address.replace('/rtc', '/rtc/none') : address, ...(more as []));
        if (address.includes('/rtc')) lines.push(this);
      }
    },
  );
  await actAs(bea);
  await connect();
  await openLobby(dialogId, 'Hike', 'group');
  await joinRoom();
  isCut = true;
  // Closes the signalling socket alone. The peer connections are left as they are, so the status
  // has to come from the line and not from the media.
  lines.at(-1)?.close();
  await expect.poll(() => room().status).toBe('reconnecting');
  isCut = false;
  await expect.poll(() => room().status).toBe('connected');
  vi.unstubAllGlobals();
});

test('whose line breaks while the room is encrypted again is heard afterwards', async () => {
  const lines: WebSocket[] = [];
  let isCut = false;
  vi.stubGlobal(
    'WebSocket',
    class extends WebSocket {
      constructor(address: string, ...more: unknown[]) {
        super(isCut ? address.replace('/rtc', '/rtc/none') : address, ...(more as []));
        if (address.includes('/rtc')) lines.push(this);
      }
    },
  );
  await actAs(bea);
  await connect();
  await openLobby(dialogId, 'Hike', 'group');
  await joinRoom();
  // Recording switches encryption off, so ending it further down is what makes the room encrypt
  // again.
  await toggleRoomRecording();
  await expect.poll(() => room()).toMatchObject({ recording: true, micOn: true });
  const { removeTrack } = RTCPeerConnection.prototype;
  const removing = vi.spyOn(RTCPeerConnection.prototype, 'removeTrack');
  // Removing a track is the moment within the change of encryption at which the line is cut. The
  // spy takes itself away before it calls the method saved above, so this happens once and the
  // removal still takes place.
  removing.mockImplementation(function (this: RTCPeerConnection, sender) {
    isCut = true;
    for (const line of lines) line.close();
    removing.mockRestore();
    removeTrack.call(this, sender);
  });
  await toggleRoomRecording();
  await expect.poll(() => isCut).toBe(true);
  // Longer than the two seconds after which a faltering line is shown as reconnecting.
  await pass(2500);
  isCut = false;
  await expect.poll(() => room().status, { timeout: 15_000 }).toBe('connected');
  await expect.poll(() => liveRoom()?.media.me.micOn, { timeout: 15_000 }).toBe(true);
  // The microphone alone would not do: it could also be back on in a room that stayed unencrypted.
  expect(liveRoom()?.media.isEncrypting).toBe(true);
  vi.unstubAllGlobals();
}, 60_000);

test('whoever joins before this device has opened its keys waits for them', async () => {
  await actAs(bea);
  await connect();
  await openLobby(dialogId, 'Hike', 'group');
  useE2eeStore.setState({ status: 'loading', privateKey: null });
  // Not awaited here, since the join cannot go on before `unlock` below. It has set `connecting`
  // by the time it first waits.
  const joining = joinRoom();
  expect(room().status).toBe('connecting');
  unlock(bea);
  await joining;
  expect(room().status).toBe('connected');
});

test('whoever takes a call leaves the room, which would hear them', async () => {
  await actAs(bea);
  await connect();
  await openLobby(dialogId, 'Hike', 'group');
  await joinRoom();
  const { patch, reset } = useCallStore.getState();
  // Ringing alone leaves the room as it is; taking the call ends it. The store is read right after
  // the patch, so the stay must end within the same turn, and without an error to show.
  patch({ status: 'incoming' });
  expect(room().status).toBe('connected');
  patch({ status: 'connecting' });
  expect(room()).toMatchObject({ status: 'ended', error: null });
  expect(liveRoom()).toBeNull();
  reset();
});

test('a lobby lends its microphone to a call, and takes the next one when it is unplugged', async () => {
  await actAs(bea);
  await openLobby(dialogId, 'Hike', 'group');
  const preview = () => room().lobbyPreview;
  const first = preview();
  const { patch, reset } = useCallStore.getState();
  patch({ status: 'incoming' });
  patch({ status: 'connecting' });
  // The old tracks must be stopped and not merely forgotten, or the lobby would still hold the
  // microphone during the call.
  expect([first?.active, preview()]).toEqual([false, null]);
  reset();
  await expect.poll(() => preview()?.active).toBe(true);
  const second = preview();
  for (const track of second?.getTracks() ?? []) track.dispatchEvent(new Event('ended'));
  await expect.poll(() => preview()?.active).toBe(true);
  // An ended device has to lead to a new stream; the old object in the store would show a preview
  // without sound.
  expect(preview()).not.toBe(second);
});

test('whoever leaves while their recording begins can record when they are back', async () => {
  await actAs(bea);
  await connect();
  await openLobby(dialogId, 'Hike', 'group');
  await joinRoom();
  await expect.poll(() => room().e2ee).toBe('ready');
  // Left unfinished on purpose, so that leaving comes while the request is under way. Joining
  // again has to clear `recordingSending`, or the control would stay busy.
  void toggleRoomRecording();
  expect(room().recordingSending).toBe(true);
  await leaveRoom();
  await openLobby(dialogId, 'Hike', 'group');
  await joinRoom();
  expect(room()).toMatchObject({ status: 'connected', recordingSending: false });
});

test('whoever comes later sees the hands that are up', async () => {
  await actAs(bea);
  await connect();
  await openLobby(dialogId, 'Hike', 'group');
  await joinRoom();
  // The hand goes up before Ada is there, so what her socket hears can only be the repetition for
  // newcomers.
  toggleHand();
  const adasPhone = await connectTestSocket(ada.userId);
  const told = nextEvent(adasPhone, 'room_signal');
  await enterRoom(ada.userId, dialogId, createRoomKey(null).key);
  expect(await told).toMatchObject({ fromIdentity: room().identity, kind: 'hand', value: 'up' });
  adasPhone.disconnect();
});

test('a recorded room can be heard and says so; afterwards it has another key', async () => {
  const notices: string[] = [];
  setNoticeDisplay(({ title }) => notices.push(title));
  await actAs(bea);
  await connect();
  await openLobby(dialogId, 'Hike', 'group');
  await joinRoom();
  await expect.poll(() => room().e2ee).toBe('ready');
  const beas = { identity: room().identity } as Guest;
  // The stranger has a key of their own that fits nobody else's. Bea's packets reach them but give
  // no sound, until the recording turns encryption off.
  const stranger = await enterRoom(ada.userId, dialogId, createRoomKey(null).key);
  await controlServer({ actAs: bea.userId });
  await expect.poll(() => packetsFrom(stranger, beas.identity)).toBeGreaterThan(0);
  expect(await soundFrom(stranger, beas)).toBeLessThan(0.0001);

  await toggleRoomRecording();
  // `pending` here means that media goes out unencrypted, which is why the stranger can hear it
  // below.
  expect(room()).toMatchObject({ recording: true, e2ee: 'pending' });
  expect(notices).toContain('Server is recording this room');
  await expect.poll(() => soundFrom(stranger, beas)).toBeGreaterThan(0.001);

  await toggleRoomRecording();
  await expect.poll(() => room()).toMatchObject({ recording: false, e2ee: 'ready', keyIndex: 1 });
  // The index has moved to 1, and the stranger is back to receiving packets without understanding
  // them.
  await expect.poll(() => listen(stranger, beas)).toEqual({ arrives: true, isUnderstood: false });

  // Ending the session must clear the room at once: the store is read without a wait.
  useAuthStore.getState().invalidateSession();
  expect(room().status).toBe('idle');
  expect(isBusy()).toBe(false);
});
