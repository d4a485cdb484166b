import { stopNativeCallSession } from '@/calls/media/nativeCallSession';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { setBusy } from '@/page/busy';
import type { Session } from '@/session/session';
import { KeyExchange } from './keys/keyExchange';
import type { MediaRoom, MediaSource } from './media/mediaRoom';

interface Stay {
  session: Session;
  dialogId: number;
  /** This device's name in the room. */
  identity: string;
  media: MediaRoom;
  /** Aborted when the room is left or over. */
  ended: AbortSignal;
  isRecorded: boolean;
}

/** What belongs to one stay in a room besides its record in the store. */
export class LiveRoom {
  readonly session: Session;
  readonly dialogId: number;
  readonly identity: string;
  readonly media: MediaRoom;
  readonly ended: AbortSignal;
  readonly keys: KeyExchange;
  /** Identities with the time at which each hand went up. */
  readonly raisedHands = new Map<string, number>();
  /** Sources that are being switched: the store shows already what was chosen. */
  readonly switching = new Map<MediaSource, symbol>();
  /** Whether they are on by the last press of their person, or off by that of a moderator. */
  readonly chosen = new Map<'microphone' | 'camera', boolean>();
  /** Elements that show pictures, by identity and source. */
  readonly elements = new Map<string, HTMLVideoElement>();
  nativeSession: string | null = null;

  constructor(stay: Stay, tellChange: (room: LiveRoom) => void) {
    this.session = stay.session;
    this.dialogId = stay.dialogId;
    this.identity = stay.identity;
    this.media = stay.media;
    this.ended = stay.ended;
    this.keys = new KeyExchange(this, stay.isRecorded, () => tellChange(this));
    this.ended.addEventListener('abort', () => {
      if (this.nativeSession !== null) stopNativeCallSession(this.nativeSession);
    });
  }

  get isOver(): boolean {
    return this.ended.aborted;
  }

  /** Runs unless the room is over by then, or the returned function was called. */
  after(delay: number, run: () => void): () => void {
    const timer = setTimeout(() => {
      if (!this.isOver) run();
    }, delay);
    return () => clearTimeout(timer);
  }
}

let stay = new AbortController();
let live: LiveRoom | null = null;

export const liveRoom = () => live;

/** The signal of a new stay, which begins before there is a room. */
export function beginStay(): AbortSignal {
  stay.abort();
  stay = new AbortController();
  return stay.signal;
}

export function setLiveRoom(room: LiveRoom): void {
  live = room;
}

/** Also ends a join that is on its way. Microphone and camera are off afterwards; the store stays as it is. */
export async function endStay(): Promise<void> {
  const room = live;
  live = null;
  stay.abort();
  await room?.media.disconnect();
}

// A new version of the app would reload the page, and everybody would have to come back.
useRoomStore.subscribe(({ status }) =>
  setBusy('room', status !== 'idle' && status !== 'ended' && status !== 'error'),
);
