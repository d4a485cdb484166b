import {
  BaseKeyProvider,
  createKeyMaterialFromBuffer,
  DisconnectReason,
  Room,
  RoomEvent,
  setLogLevel,
  Track,
} from 'livekit-client';
import EncryptionWorker from 'livekit-client/e2ee-worker?worker';
import { apiPost } from '@/api/client';
import type { RoomToken } from '@/contract/rooms';
import { controlServer } from './world';

setLogLevel('silent');

class SharedKey extends BaseKeyProvider {
  constructor() {
    super({ sharedKey: true, ratchetWindowSize: 0, failureTolerance: -1, keySize: 128 });
  }

  async set(key: Uint8Array<ArrayBuffer>): Promise<void> {
    this.onSetEncryptionKey(await createKeyMaterialFromBuffer(key.slice().buffer), undefined, 0);
  }
}

/** Somebody in a room, with the kit that the app uses. */
export interface Guest {
  room: Room;
  identity: string;
  /** Why the connection ended, in the words of the kit. */
  dismissed: Promise<string | undefined>;
}

const guests: Guest[] = [];

/** From here on this page acts as that account. */
export async function askForToken(userId: number, dialogId: number): Promise<RoomToken> {
  await controlServer({ actAs: userId });
  return apiPost(`/api/rooms/${dialogId}/token`, { deviceTag: 'abc123' });
}

export async function enterRoom(
  userId: number,
  dialogId: number,
  key: Uint8Array<ArrayBuffer>,
  /** Without, a page has room for many who only speak. */
  autoSubscribe = true,
): Promise<Guest> {
  const { url, token, identity } = await askForToken(userId, dialogId);
  const keyProvider = new SharedKey();
  const room = new Room({ e2ee: { keyProvider, worker: new EncryptionWorker() } });
  await keyProvider.set(key);
  await room.setE2EEEnabled(true);
  const dismissed = new Promise<string | undefined>((resolve) => {
    room.once(RoomEvent.Disconnected, (reason = 0) => resolve(DisconnectReason[reason]));
  });
  room.on(RoomEvent.TrackSubscribed, (track) => track.attach());
  const guest = { room, identity, dismissed };
  guests.push(guest);
  await room.connect(url, token, { autoSubscribe });
  return guest;
}

export async function emptyRooms(): Promise<void> {
  await Promise.all(guests.splice(0).map(({ room }) => room.disconnect()));
}

function trackOf({ room }: Guest, { identity }: Guest, source: Track.Source) {
  return room.remoteParticipants.get(identity)?.getTrackPublication(source)?.track;
}

/** How much sound of somebody has reached this guest. */
export async function soundFrom(listener: Guest, speaker: Guest): Promise<number> {
  const report = await trackOf(listener, speaker, Track.Source.Microphone)?.getRTCStatsReport();
  const entries = [...(report?.values() ?? [])];
  return entries.find(({ type }) => type === 'inbound-rtp')?.totalAudioEnergy ?? 0;
}

/** The colour in the middle of what this guest sees now: red, green, blue. */
export function colourFrom(viewer: Guest, owner: Guest, source: Track.Source): number[] {
  const [video] = trackOf(viewer, owner, source)?.attachedElements ?? [];
  const canvas = new OffscreenCanvas(1, 1).getContext('2d');
  if (!(video instanceof HTMLVideoElement) || canvas === null) return [];
  const { videoWidth, videoHeight } = video;
  canvas.drawImage(video, videoWidth / 2, videoHeight / 2, 1, 1, 0, 0, 1, 1);
  return [...canvas.getImageData(0, 0, 1, 1).data.slice(0, 3)];
}

/** Shares a picture of one colour, that changes a little all the time as cameras do. */
export async function shareColour({ room }: Guest, source: Track.Source, colour: string) {
  const canvas = document.createElement('canvas');
  canvas.width = 1280;
  canvas.height = 720;
  const context = canvas.getContext('2d');
  let count = 0;
  const paint = () => {
    if (context === null) return;
    context.fillStyle = colour;
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.fillStyle = 'white';
    context.fillRect(count++ % 100, 0, 20, 20);
  };
  paint();
  const painting = setInterval(paint, 50);
  room.once(RoomEvent.Disconnected, () => clearInterval(painting));
  const [track] = canvas.captureStream(20).getVideoTracks();
  if (track === undefined) throw new Error('The canvas gives no picture.');
  await room.localParticipant.publishTrack(track, { source, simulcast: true });
}
