/*
 * Puts test users into real rooms through livekit-client, with end-to-end encryption on, and
 * measures what sound reaches them. Entering fetches a token as the given user, sets the key,
 * connects and adds the guest to a shared list, which emptyRooms later disconnects and clears.
 */
import {
  BaseKeyProvider,
  createKeyMaterialFromBuffer,
  type RemoteTrackPublication,
  Room,
  RoomEvent,
  setLogLevel,
  Track,
} from 'livekit-client';
import EncryptionWorker from 'livekit-client/e2ee-worker?worker';
import { apiPost } from '@/api/client';
import type { RoomToken } from '@/contract/rooms';
import { controlServer } from '@/testing/world';

setLogLevel('error');

class SharedKey extends BaseKeyProvider {
  constructor() {
    super({ sharedKey: true, ratchetWindowSize: 0, failureTolerance: -1, keySize: 128 });
  }

  async set(key: Uint8Array<ArrayBuffer>): Promise<void> {
    // The copy has a buffer of exactly the key's bytes; a 32-byte view into a larger buffer would
    // otherwise hand over all of it.
    this.onSetEncryptionKey(await createKeyMaterialFromBuffer(key.slice().buffer), undefined, 0);
  }
}

/** Somebody in a room, with the kit that the app uses. */
export interface Guest {
  room: Room;
  identity: string;
  /** Why the server ended the connection. */
  dismissed: Promise<number | undefined>;
  setEncrypted: (isOn: boolean) => Promise<void>;
}

const guests: Guest[] = [];

export async function fetchToken(userId: number, dialogId: number): Promise<RoomToken> {
  // The acting account stays switched afterwards, so later API calls are made as whoever entered
  // last.
  await controlServer({ actAs: userId });
  return apiPost(`/api/rooms/${dialogId}/token`, { deviceTag: 'abc123' });
}

export async function enterRoom(
  userId: number,
  dialogId: number,
  key: Uint8Array<ArrayBuffer>,
): Promise<Guest> {
  const { url, token, identity } = await fetchToken(userId, dialogId);
  const keyProvider = new SharedKey();
  const room = new Room({ e2ee: { keyProvider, worker: new EncryptionWorker() }, dynacast: true });
  // Key and encryption are in place before connecting, so nothing is published in the clear first.
  await keyProvider.set(key);
  await room.setE2EEEnabled(true);
  const dismissed = new Promise<number | undefined>((resolve) => {
    // Listens before connecting, so an early disconnect is not missed.
    room.once(RoomEvent.Disconnected, resolve);
  });
  room.on(RoomEvent.TrackSubscribed, (track) => track.attach());
  await room.connect(url, token);
  const setEncrypted = (isOn: boolean) => room.setE2EEEnabled(isOn);
  const guest = { room, identity, dismissed, setEncrypted };
  guests.push(guest);
  return guest;
}

export async function emptyRooms(): Promise<void> {
  // Taking all entries out at once leaves the list empty for the next test, and a second call has
  // nothing to do.
  await Promise.all(guests.splice(0).map(({ room }) => room.disconnect()));
}

/** How much sound of somebody has reached this guest. */
export async function soundFrom({ room }: Guest, { identity }: Guest): Promise<number> {
  const publication: RemoteTrackPublication | undefined = room.remoteParticipants
    .get(identity)
    ?.getTrackPublication(Track.Source.Microphone);
  const report = await publication?.track?.getRTCStatsReport();
  for (const entry of report?.values() ?? []) {
    // This total only grows, so callers compare two readings; without a microphone track the
    // result is 0.
    if (entry.type === 'inbound-rtp') return entry.totalAudioEnergy;
  }
  return 0;
}
