/*
 * Runs rooms end to end: real LiveKit clients join through the app's API, and the checks look at
 * what arrives, as sound energy, pixel colours, socket events and stored messages. Each test gets
 * a fresh world with a group of Ada and Bea and a socket for Bea. API calls are made as the acting
 * account, which entering a room switches, so the order of joining decides who a later request
 * comes from. Waits for events are set up before the action that causes them.
 */
import { RoomEvent, Track } from 'livekit-client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { apiDelete, apiGet, apiPost } from '@/api/client';
import type { AppSocket } from '@/api/sharedSocket';
import type { RoomDetail, RoomToken } from '@/contract/rooms';
import type { ServerUser } from '@/contract/users';
import { registerE2eeDevice, removeE2eeDevice } from '@/crypto/keyServer';
import { getMessages } from '@/messaging/api/messages';
import { connectTestSocket, createTestGroup, nextEvent } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import {
  askForToken,
  colourFrom,
  emptyRooms,
  enterRoom,
  type Guest,
  shareColour,
  soundFrom,
} from '@/testing/roomGuest';
import { createIdentity, createSigner } from '@/testing/signedKeys';
import { controlServer, enterFreshWorld } from '@/testing/world';

const { Camera, ScreenShare } = Track.Source;
const key = crypto.getRandomValues(new Uint8Array(32));
let ada: number;
let bea: number;
let dialogId: number;
let socket: AppSocket;

// The world comes first, since accounts, group and socket all live in it. The socket is Bea's, so
// the events that tests wait for are those a plain member gets.
beforeEach(async () => {
  enterFreshWorld();
  ada = (await registerTestAccount({ displayName: 'Ada' })).id;
  bea = (await registerTestAccount({ displayName: 'Bea' })).id;
  dialogId = await createTestGroup([ada, bea]);
  socket = await connectTestSocket(bea);
});

afterEach(async () => {
  socket.disconnect();
  // Guests are kept in a list outside the world, so they have to be disconnected here or they
  // would run on into the next test.
  await emptyRooms();
});

async function expectToHear(listener: Guest, speaker: Guest): Promise<void> {
  // The energy is a running total, so hearing means growth since now: from 0.020 it has to pass
  // 0.021. Sound heard earlier in the test does not count.
  const before = await soundFrom(listener, speaker);
  await expect.poll(() => soundFrom(listener, speaker)).toBeGreaterThan(before + 0.001);
}

async function expectToSee(viewer: Guest, owner: Guest, encrypted = true): Promise<void> {
  const seen = () => {
    const publications = viewer.room.remoteParticipants.get(owner.identity)?.trackPublications;
    // The owner shares a red camera and a blue screen. Pure red gives about 255 - 0, well over
    // 150, while swapped pictures give about -255 and fail both checks. A colour that is not there
    // yet counts as 0, so the poll goes on.
    const [red = 0, , blue = 0] = colourFrom(viewer, owner, Camera);
    const [screenRed = 0, , screenBlue = 0] = colourFrom(viewer, owner, ScreenShare);
    return {
      camera: red - blue > 150,
      screen: screenBlue - screenRed > 150,
      encrypted: Array.from(publications?.values() ?? [], ({ isEncrypted }) => isEncrypted),
    };
  };
  // The list is compared whole, so the owner must have exactly two publications, both in the
  // expected state.
  const both = [encrypted, encrypted];
  await expect.poll(seen).toEqual({ camera: true, screen: true, encrypted: both });
}

test('people hear each other if they share a key, and the group sees who is there', async () => {
  // Waits for the count of 2, because Ada's arrival alone already changes the presence.
  const isLive = nextEvent(
    socket,
    'room_presence',
    ({ participantCount }) => participantCount === 2,
  );
  const line = nextEvent(socket, 'new_message');
  const adas = await enterRoom(ada, dialogId, key);
  const beas = await enterRoom(bea, dialogId, key);
  // A member like the others, but not given the shared key: being admitted is not enough to hear.
  const strangers = await enterRoom(await addMember(), dialogId, new Uint8Array(32));
  // Participants are matched by position and number, so Ada, who entered first, has to come first.
  expect(await isLive).toMatchObject({
    dialogId,
    active: true,
    participants: [{ identity: adas.identity, userId: ada, name: 'Ada' }, { userId: bea }],
  });
  expect(JSON.parse((await line).payload ?? '')).toMatchObject({ kind: 'room', status: 'live' });

  // Set up before the microphone goes on. Only the first event settles the promise; later ones
  // change nothing.
  const isSpeaking = new Promise<string | undefined>((resolve) => {
    beas.room.on(RoomEvent.ActiveSpeakersChanged, ([speaker]) => resolve(speaker?.identity));
  });
  await adas.room.localParticipant.setMicrophoneEnabled(true);
  await expectToHear(beas, adas);
  expect(await isSpeaking).toBe(adas.identity);
  // Checked after Bea has heard Ada, so silence here does not just mean that the sound has yet to
  // arrive.
  expect(await soundFrom(strangers, adas)).toBeLessThan(0.0001);

  // With the last guest gone the room ends, which the detail route and the message in the
  // conversation must both show.
  await emptyRooms();
  expect(await apiGet<RoomDetail>(`/api/rooms/${dialogId}`)).toMatchObject({ active: false });
  const [message] = (await getMessages(dialogId, {})).messages;
  expect(JSON.parse(message?.payload ?? '')).toMatchObject({ kind: 'room', status: 'ended' });
});

async function addMember(): Promise<number> {
  const { id, username } = await registerTestAccount();
  // Ada made part of the group from the start and may add people. Entering a room as the new
  // member afterwards switches the acting account again.
  await controlServer({ actAs: ada });
  await apiPost(`/api/chat/groups/${dialogId}/members`, { username });
  return id;
}

test('camera and screen stay apart, also when encryption is switched and for who comes late', async () => {
  const adas = await enterRoom(ada, dialogId, key);
  const beas = await enterRoom(bea, dialogId, key);
  await shareColour(adas, Camera, 'red');
  await shareColour(adas, ScreenShare, 'blue');
  await expectToSee(beas, adas);
  for (const isOn of [false, true]) {
    // Both sides switch together, first off and then on again, and the pictures have to survive
    // each change without being shared anew.
    await Promise.all([adas, beas].map(({ room }) => room.setE2EEEnabled(isOn)));
    await expectToSee(beas, adas, isOn);
  }
  // Joins after the switching, so the tracks are already running and were not published while this
  // guest was there.
  const late = await enterRoom(await addMember(), dialogId, key);
  await expectToSee(late, adas);
});

test('a line that breaks comes back without a pause in the sound', async () => {
  const adas = await enterRoom(ada, dialogId, key);
  const beas = await enterRoom(bea, dialogId, key);
  await adas.room.localParticipant.setMicrophoneEnabled(true);
  await expectToHear(beas, adas);
  // Both listeners are in place before the sockets drop, or a quick reconnect would be missed and
  // the wait would never end.
  const isBack = Promise.all(
    [adas, beas].map(
      ({ room }) => new Promise<void>((resolve) => room.once(RoomEvent.Reconnected, resolve)),
    ),
  );
  await controlServer({ dropSockets: true });
  // Sound is expected before the reconnect is awaited, so it need not wait for the line to be
  // back.
  await expectToHear(beas, adas);
  await isBack;

  // The same device again, as after a crash of the page: it takes the place of the earlier one.
  const again = await enterRoom(ada, dialogId, key);
  // Both entries of Ada use the same device tag, so the server sees one identity and lets the
  // newer connection win.
  expect(await adas.dismissed).toBe('DUPLICATE_IDENTITY');
  await again.room.localParticipant.setMicrophoneEnabled(true);
  await expectToHear(beas, again);
});

test('who joins after a line has broken sees the camera: its owner can still be asked for a whole picture', async () => {
  const adas = await enterRoom(ada, dialogId, key);
  const beas = await enterRoom(bea, dialogId, key);
  await shareColour(adas, Camera, 'red');
  const seesRed = (viewer: Guest) => {
    const [red = 0, , blue = 0] = colourFrom(viewer, adas, Camera);
    return red - blue > 150;
  };
  // The picture has to be running before the break; otherwise the late guest might get the first
  // whole picture by chance of timing.
  await expect.poll(() => seesRed(beas)).toBe(true);
  const isBack = new Promise<void>((resolve) => adas.room.once(RoomEvent.Reconnected, resolve));
  await controlServer({ dropSockets: true });
  await isBack;
  // Video mostly sends changes to earlier pictures, so a newcomer sees nothing until the owner
  // sends a whole one. That request has to reach Ada over the line that has come back.
  const late = await enterRoom(await addMember(), dialogId, key);
  await expect.poll(() => seesRed(late)).toBe(true);
});

test('moderators mute, remove and end; nobody else does', async () => {
  const adas = await enterRoom(ada, dialogId, key);
  const beas = await enterRoom(bea, dialogId, key);
  const publication = await beas.room.localParticipant.setMicrophoneEnabled(true);
  const moderate = (action: object) => apiPost(`/api/rooms/${dialogId}/moderate`, action);
  const remove = { action: 'remove', identity: beas.identity };
  // Bea entered last and is the acting account, so this request is hers and is refused. The same
  // request succeeds further down as Ada.
  await expect(moderate(remove)).rejects.toMatchObject({ status: 403 });
  await controlServer({ actAs: ada });
  await moderate({ action: 'mute', identity: beas.identity, trackSid: publication?.trackSid });
  // The mute reaches Bea's client on its own time, after the answer to the request, hence the
  // poll.
  await expect.poll(() => beas.room.localParticipant.isMicrophoneEnabled).toBe(false);
  await moderate(remove);
  expect(await beas.dismissed).toBe('PARTICIPANT_REMOVED');
  await expect.poll(() => adas.room.remoteParticipants.size).toBe(0);
  // Ends the room for Ada as well, though she is the one who asks; no identity is needed for this
  // action.
  await moderate({ action: 'end' });
  expect(await adas.dismissed).toBe('ROOM_DELETED');
});

test('only members get in, by a token for this room alone', async () => {
  const isAdmitted = async (token: string) =>
    (await fetch(`/rtc/validate?access_token=${token}`)).ok;
  const { token } = await askForToken(bea, dialogId);
  expect(await isAdmitted(token)).toBe(true);
  const otherRoom = await createTestGroup([ada, bea]);
  const [head, claims = '', signature] = token.split('.');
  // Rewrites the room in the claims, for example from "7" to "8", and keeps the old signature. Bea
  // belongs to both groups, so membership is no reason to refuse the token.
  const forged = btoa(atob(claims).replace(`"room":"${dialogId}"`, `"room":"${otherRoom}"`));
  expect(await isAdmitted(`${head}.${forged}.${signature}`)).toBe(false);

  const beas = await enterRoom(bea, dialogId, key);
  await controlServer({ actAs: ada });
  await apiDelete(`/api/chat/groups/${dialogId}/members/${bea}`);
  expect(await beas.dismissed).toBe('PARTICIPANT_REMOVED');
  // The token itself has not changed since it was admitted above; leaving the group is what makes
  // it useless. Asking for a new one gives 404.
  expect(await isAdmitted(token)).toBe(false);
  await expect(askForToken(bea, dialogId)).rejects.toMatchObject({ status: 404 });
});

test.each([
  {
    what: 'a ban',
    carryOut: async ({ id, username }: ServerUser) => {
      // The new owner account is the one that sends the ban below.
      await registerTestAccount({ platformRole: 'owner' });
      await apiPost(`/api/admin/members/${id}/ban`, { confirmUsername: username, reason: '' });
    },
  },
  {
    what: 'the removal of the device',
    carryOut: async ({ id }: ServerUser) => {
      const keys = await createIdentity(await createSigner());
      // The device has to be registered before there is one to remove.
      await registerE2eeDevice({ deviceId: 'phone', deviceLabel: 'Phone', ...keys });
      await controlServer({ actAs: id });
      await removeE2eeDevice('phone');
    },
  },
])('$what ends the line to the room, and its token opens none again', async ({ carryOut }) => {
  const user = await registerTestAccount();
  const room = await createTestGroup([ada, user.id]);
  const guest = await enterRoom(user.id, room, key);
  // Entering left the user as the acting account, so this token is theirs. It is shown to be valid
  // first, so that the refusal at the end can only come from what was carried out.
  const { token } = await apiPost<RoomToken>(`/api/rooms/${room}/token`, { deviceTag: 'abc123' });
  const validity = async () => (await fetch(`/rtc/validate?access_token=${token}`)).ok;
  expect(await validity()).toBe(true);
  await carryOut(user);
  expect(await guest.dismissed).toBe('PARTICIPANT_REMOVED');
  expect(await validity()).toBe(false);
});

test('keys are passed on in the name of whoever sends them', async () => {
  const sender = await connectTestSocket(ada);
  const received = nextEvent(socket, 'room_key_share');
  const share = { dialogId, toUserId: bea, toIdentity: `${bea}.x`, keyIndex: 1, epoch: 1 };
  // Ada's socket claims an identity of Bea's, which has to be dropped. It is sent first on
  // purpose: if it were passed on, it would be the event received, and the check for 'honest'
  // would fail.
  sender.emit('room_key_share', { ...share, fromIdentity: `${bea}.y`, sealed: 'forged' });
  sender.emit('room_key_share', { ...share, fromIdentity: `${ada}.y`, sealed: 'honest' });
  expect(await received).toMatchObject({ fromUserId: ada, sealed: 'honest' });
  sender.disconnect();
});

test('a recording plays in the conversation, and holds nothing that was encrypted', async () => {
  const adas = await enterRoom(ada, dialogId, key);
  await adas.room.localParticipant.setMicrophoneEnabled(true);
  const recording = { key: btoa(String.fromCharCode(...key)), keyIndex: 0 };
  const start = () => apiPost(`/api/rooms/${dialogId}/recording/start`, recording);
  const stop = () => apiPost(`/api/rooms/${dialogId}/recording/stop`, {});
  await start();
  await expect(start()).rejects.toMatchObject({ serverCode: 'ROOM_RECORDING_ACTIVE' });
  // A second of encrypted sound passes while recording, and still there is nothing to post.
  await new Promise((resolve) => setTimeout(resolve, 1000));
  expect(await stop()).toEqual({ posted: false });

  // Filtered by type, because the room writes its own message in the same conversation.
  const posted = nextEvent(socket, 'new_message', ({ type }) => type === 'voice');
  await start();
  // From here on the sound arrives in the clear, so this second recording does capture it.
  await adas.room.setE2EEEnabled(false);
  await new Promise((resolve) => setTimeout(resolve, 2500));
  expect(await stop()).toEqual({ posted: true });
  const file = await fetch((await posted).fileUrl ?? '');
  // Decoding resamples to the rate of the context, 48,000 a second, whatever the file uses.
  const sound = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(
    await file.arrayBuffer(),
  );
  expect(sound.duration).toBeGreaterThan(1);
  const samples = sound.getChannelData(0);
  // 96,000 samples are the first two seconds; a shorter file just gives fewer. The bound also
  // limits how many arguments the spread passes to Math.max.
  expect(Math.max(...samples.subarray(0, 96_000))).toBeGreaterThan(0.05);
});
