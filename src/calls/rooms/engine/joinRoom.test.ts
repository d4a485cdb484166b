import { Track } from 'livekit-client';
import { afterEach, beforeAll, expect, test } from 'vitest';
import { type AppSocket, disconnectSocket } from '@/api/sharedSocket';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { encryptDirectMessage } from '@/crypto/direct/directMessages';
import { isBusy } from '@/page/busy';
import { useAuthStore } from '@/session/authStore';
import { connectTestSocket, createTestGroup, nextEvent } from '@/testing/conversations';
import { connect } from '@/testing/device';
import { actAs, type Person, registerPerson } from '@/testing/people';
import { emptyRooms, enterRoom, type Guest, soundFrom } from '@/testing/roomGuest';
import { enterFreshWorld } from '@/testing/world';
import { joinRoom } from './joinRoom';
import { createRoomKey, encodeRoomKey } from './keys/roomKey';
import { openLobby } from './lobby';
import { moderateParticipant } from './moderation';

const room = () => useRoomStore.getState();

/** This page is Bea's. Her identity is the lowest one, which replaces keys. */
let bea: Person;
let ada: Person;
let cid: Person;
let dialogId: number;
let adasPhone: AppSocket;

beforeAll(async () => {
  enterFreshWorld();
  [bea, ada, cid] = [await registerPerson(), await registerPerson(), await registerPerson()];
  dialogId = await createTestGroup([bea.userId, ada.userId, cid.userId]);
});
afterEach(async () => {
  useAuthStore.getState().invalidateSession();
  await emptyRooms();
  adasPhone.disconnect();
  disconnectSocket();
});

const microphoneOf = ({ room: kit }: Guest, identity: string) =>
  kit.remoteParticipants.get(identity)?.getTrackPublication(Track.Source.Microphone)?.track;

async function packetsFrom(listener: Guest, identity: string): Promise<number> {
  const report = await microphoneOf(listener, identity)?.getRTCStatsReport();
  const entries = [...(report?.values() ?? [])];
  return entries.find(({ type }) => type === 'inbound-rtp')?.packetsReceived ?? 0;
}

const pass = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

test('nobody hears a newcomer without the key, nor with the key of somebody who was removed', async () => {
  const key = createRoomKey(null);
  await actAs(ada);
  const text = encodeRoomKey(dialogId, key);
  const { wire: sealed } = await encryptDirectMessage(ada.identity, ada.userId, bea.userId, text);
  const adas = await enterRoom(ada.userId, dialogId, key.key);
  const cids = await enterRoom(cid.userId, dialogId, key.key);
  adasPhone = await connectTestSocket(ada.userId);
  await actAs(bea);
  await connect();

  await openLobby(dialogId, 'Hike', 'group');
  const preview = room().lobbyPreview;
  expect(preview?.getAudioTracks()).toHaveLength(1);
  const request = nextEvent(adasPhone, 'room_key_request');
  await joinRoom();
  expect(room()).toMatchObject({ status: 'connected', e2ee: 'pending', micOn: true });
  expect(preview?.active).toBe(false);
  expect(isBusy()).toBe(true);

  const { fromIdentity: beas } = await request;
  await expect.poll(() => microphoneOf(adas, beas)).toBeDefined();
  await pass(1000);
  expect(await packetsFrom(adas, beas)).toBe(0);

  const { keyIndex, epoch } = key;
  const share = { dialogId, toUserId: bea.userId, toIdentity: beas, sealed, keyIndex, epoch };
  adasPhone.emit('room_key_share', { ...share, fromIdentity: adas.identity });
  await expect.poll(() => room().e2ee).toBe('ready');
  const speaker = { identity: beas } as Guest;
  await expect.poll(() => soundFrom(cids, speaker)).toBeGreaterThan(0.001);

  await moderateParticipant(adas.identity, 'remove');
  await pass(5000);
  const [heard, received] = [await soundFrom(cids, speaker), await packetsFrom(cids, beas)];
  await pass(2000);
  expect(await packetsFrom(cids, beas)).toBeGreaterThan(received);
  expect((await soundFrom(cids, speaker)) - heard).toBeLessThan(0.0001);
  expect(room()).toMatchObject({ e2ee: 'ready', keyIndex: 1 });

  useAuthStore.getState().invalidateSession();
  expect(room().status).toBe('idle');
  expect(isBusy()).toBe(false);
});
