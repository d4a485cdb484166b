import {
  ConnectionQuality,
  ConnectionState,
  DisconnectReason,
  isE2EESupported,
  type LocalTrackPublication,
  type Participant,
  Room,
  RoomEvent,
  type RoomOptions,
  ScreenSharePresets,
  setLogLevel,
  Track,
  VideoPresets,
} from 'livekit-client';
import { buildMicrophoneConstraints, CALL_AUDIO_BITRATE } from '@/calls/media/callAudio';
import type { RoomDevices, RoomParticipant } from '@/calls/rooms/roomStore';
import type { Bytes } from '@/lib/bytes';
import { reconnectDelay } from './reconnectDelay';
import { RoomKeyProvider } from './roomKeyProvider';

/*
 * Everything that the app knows of the kit of the media server. The rest of the engine speaks of members, sources and
 * tracks.
 */

export type MediaSource = 'microphone' | 'camera' | 'screen';

export interface MediaTrack {
  attach(): HTMLMediaElement;
  attach(element: HTMLMediaElement): HTMLMediaElement;
  detach(): HTMLMediaElement[];
  detach(element: HTMLMediaElement): HTMLMediaElement;
}

/** Somebody in the room, as the media server tells of them. */
export interface MediaMember {
  identity: string;
  name: string;
  /** What the server says of the account, as JSON. */
  metadata: string;
  joinedAt: number | null;
  isSpeaking: boolean;
  audioLevel: number;
  quality: RoomParticipant['quality'];
  micOn: boolean;
  camOn: boolean;
  screenOn: boolean;
  /** Null while nothing is sent. */
  isEncrypted: boolean | null;
}

export interface MediaEvents {
  joined: (identity: string) => void;
  left: (identity: string) => void;
  soundArrived: (track: MediaTrack) => void;
  pictureArrived: (identity: string, source: MediaSource, track: MediaTrack) => void;
  trackGone: (track: MediaTrack) => void;
  /** Anything else that is seen of the members. */
  changed: () => void;
  /** The line to the server is gone; what people say and show may go on. */
  faltering: () => void;
  reconnecting: () => void;
  reconnected: () => void;
  disconnected: (why: 'removed' | 'ended' | 'replaced' | 'lost') => void;
  /** Without a press of this device's person: unplugged, or muted by somebody else. */
  switchedOff: (source: MediaSource, isUnplugged: boolean) => void;
  undecryptable: (identity: string, message: string) => void;
  deviceFailed: (message: string) => void;
  devicesChanged: () => void;
  /** The browser wants a press before anything is heard. */
  silenced: () => void;
}

export interface MediaChoices {
  noiseSuppression: boolean;
  devices: RoomDevices;
}

// It tells the console of every step.
setLogLevel('error');

const CONFIRM_WITHIN = 10_000;

export const canEncryptMedia = isE2EESupported;

const kitSources: Readonly<Record<MediaSource, Track.Source>> = {
  microphone: Track.Source.Microphone,
  camera: Track.Source.Camera,
  screen: Track.Source.ScreenShare,
};

const qualities: Partial<Record<ConnectionQuality, RoomParticipant['quality']>> = {
  [ConnectionQuality.Excellent]: 'excellent',
  [ConnectionQuality.Good]: 'good',
  [ConnectionQuality.Poor]: 'poor',
  [ConnectionQuality.Lost]: 'lost',
};

const reasons: Partial<Record<DisconnectReason, 'removed' | 'ended' | 'replaced'>> = {
  [DisconnectReason.PARTICIPANT_REMOVED]: 'removed',
  [DisconnectReason.ROOM_DELETED]: 'ended',
  [DisconnectReason.DUPLICATE_IDENTITY]: 'replaced',
};

function describeMember(participant: Participant): MediaMember {
  const { identity, name, metadata, joinedAt, isSpeaking, audioLevel } = participant;
  const find = (source: MediaSource) => participant.getTrackPublication(kitSources[source]);
  const [microphone, camera, screen] = [find('microphone'), find('camera'), find('screen')];
  const isOn = (each = microphone) => each !== undefined && !each.isMuted && !!each.track;
  const sent = [microphone, camera, screen].filter((each) => each !== undefined);
  return {
    identity,
    name: name ?? '',
    metadata: metadata ?? '',
    joinedAt: joinedAt?.getTime() ?? null,
    isSpeaking,
    audioLevel,
    quality: qualities[participant.connectionQuality] ?? 'unknown',
    micOn: isOn(microphone),
    camOn: camera !== undefined && isOn(camera),
    screenOn: screen !== undefined && !screen.isMuted,
    isEncrypted:
      participant.trackPublications.size === 0 ? null : sent.some((each) => each.isEncrypted),
  };
}

function describeOptions({ noiseSuppression, devices }: MediaChoices): RoomOptions {
  const { audioInputId, videoInputId, audioOutputId } = devices;
  return {
    adaptiveStream: { pixelDensity: 'screen', pauseVideoInBackground: true },
    dynacast: true,
    reconnectPolicy: {
      nextRetryDelayInMs: ({ retryCount, elapsedMs }) => reconnectDelay(retryCount, elapsedMs),
    },
    // Left to the kit, it would leave as soon as somebody is asked whether they want to close the page.
    disconnectOnPageLeave: false,
    videoCaptureDefaults: {
      resolution: VideoPresets.h720.resolution,
      deviceId: videoInputId ?? undefined,
    },
    audioCaptureDefaults: {
      ...buildMicrophoneConstraints(noiseSuppression),
      // The kit knows no other kinds of it.
      echoCancellation: true,
      deviceId: audioInputId ?? undefined,
    },
    audioOutput: audioOutputId === null ? undefined : { deviceId: audioOutputId },
    publishDefaults: {
      simulcast: true,
      videoSimulcastLayers: [VideoPresets.h180, VideoPresets.h360],
      videoCodec: 'vp8',
      audioPreset: { maxBitrate: CALL_AUDIO_BITRATE, priority: 'high' },
      stopMicTrackOnMute: false,
      dtx: false,
      red: true,
      screenShareEncoding: ScreenSharePresets.h1080fps15.encoding,
    },
  };
}

/** A connection to the media server. It is used once. */
export class MediaRoom {
  private readonly keys = new RoomKeyProvider();
  private readonly worker = new Worker(new URL('./mediaEncryption.worker.ts', import.meta.url), {
    type: 'module',
  });
  private readonly room: Room;
  private switching: Promise<void> = Promise.resolve();
  /** What this device's person is switching now: they hear of failures. */
  private readonly presses = new Set<{ source: MediaSource; on: boolean }>();

  constructor(choices: MediaChoices) {
    // Before the kit listens itself.
    this.worker.addEventListener('message', (event) => this.dropNewsOfGone(event));
    this.room = new Room({
      ...describeOptions(choices),
      // Else the kit asks for a newer protocol first, which the media server does not speak.
      singlePeerConnection: false,
      encryption: { keyProvider: this.keys, worker: this.worker },
    });
    window.addEventListener('pagehide', this.leaveWithPage);
  }

  /**
   * The kit fails on news of somebody who left before it came. When a lost line is replaced, that happens with all who
   * were there.
   */
  private dropNewsOfGone(event: MessageEvent): void {
    const { kind, data } = event.data;
    if (kind !== 'enable' || data.local || !data.participantIdentity) return;
    const isThere = this.room.getParticipantByIdentity(data.participantIdentity) !== undefined;
    if (!isThere) event.stopImmediatePropagation();
  }

  follow(events: MediaEvents): void {
    const { changed } = events;
    this.room
      .on(RoomEvent.ParticipantConnected, ({ identity }) => events.joined(identity))
      .on(RoomEvent.ParticipantDisconnected, ({ identity }) => events.left(identity))
      .on(RoomEvent.TrackSubscribed, (track, { source }, { identity }) => {
        if (track.kind === Track.Kind.Audio) events.soundArrived(track);
        else events.pictureArrived(identity, sourceOf(source), track);
        changed();
      })
      .on(RoomEvent.TrackUnsubscribed, (track) => {
        events.trackGone(track);
        changed();
      })
      .on(RoomEvent.LocalTrackPublished, (publication, { identity }) => {
        const { source, track } = publication;
        this.leaveMuted(publication);
        if (track?.kind === Track.Kind.Video) {
          events.pictureArrived(identity, sourceOf(source), track);
        }
        changed();
      })
      .on(RoomEvent.LocalTrackUnpublished, changed)
      .on(RoomEvent.TrackMuted, ({ source, track }, { isLocal }) => {
        const isPressed = [...this.presses].some((press) => press.source === sourceOf(source));
        if (isLocal && !isPressed) {
          events.switchedOff(sourceOf(source), track?.mediaStreamTrack.readyState === 'ended');
        }
        changed();
      })
      .on(RoomEvent.TrackUnmuted, changed)
      .on(RoomEvent.ActiveSpeakersChanged, changed)
      .on(RoomEvent.ConnectionQualityChanged, changed)
      .on(RoomEvent.ParticipantMetadataChanged, changed)
      .on(RoomEvent.ParticipantNameChanged, changed)
      .on(RoomEvent.SignalReconnecting, events.faltering)
      .on(RoomEvent.Reconnecting, events.reconnecting)
      .on(RoomEvent.Reconnected, events.reconnected)
      .on(RoomEvent.Disconnected, (reason) =>
        events.disconnected((reason !== undefined && reasons[reason]) || 'lost'),
      )
      .on(RoomEvent.EncryptionError, ({ message }, participant) => {
        if (participant !== undefined) events.undecryptable(participant.identity, message);
      })
      .on(RoomEvent.MediaDevicesError, ({ message }) => {
        if (this.presses.size === 0) events.deviceFailed(message);
      })
      .on(RoomEvent.MediaDevicesChanged, events.devicesChanged)
      .on(RoomEvent.AudioPlaybackStatusChanged, () => {
        if (!this.room.canPlaybackAudio) events.silenced();
      });
  }

  async connect(url: string, token: string): Promise<void> {
    await this.room.connect(url, token, { autoSubscribe: true, maxRetries: 3 });
  }

  private readonly leaveWithPage = () => void this.room.disconnect();

  /** Also stops microphone, camera and screen. */
  async disconnect(): Promise<void> {
    window.removeEventListener('pagehide', this.leaveWithPage);
    this.room.removeAllListeners();
    await this.room.disconnect(true).catch(() => undefined);
    this.worker.terminate();
  }

  /** While it is on, nothing leaves before there is a key. */
  setEncryption(on: boolean): Promise<void> {
    const change = this.switching.then(async () => {
      await this.room.setE2EEEnabled(on);
      await this.encryptionIs(on);
    });
    this.switching = change.catch(() => undefined);
    return change;
  }

  /** The kit ignores a change that comes before its worker has confirmed the last one. */
  private encryptionIs(on: boolean): Promise<void> {
    const { room } = this;
    return new Promise((resolve, reject) => {
      const timer = setTimeout(
        () => reject(new Error('The encryption of the room does not answer.')),
        CONFIRM_WITHIN,
      );
      const look = () => {
        if (room.isE2EEEnabled !== on) return;
        clearTimeout(timer);
        room.off(RoomEvent.ParticipantEncryptionStatusChanged, look);
        resolve();
      };
      room.on(RoomEvent.ParticipantEncryptionStatusChanged, look);
      look();
    });
  }

  get isConnected(): boolean {
    return this.room.state === ConnectionState.Connected;
  }

  get isEncrypting(): boolean {
    return this.room.isE2EEEnabled;
  }

  sealWith(key: Bytes, keyIndex: number): Promise<void> {
    return this.keys.setSharedKey(key, keyIndex);
  }

  alsoOpenWith(key: Bytes, keyIndex: number): Promise<void> {
    return this.keys.addSharedKey(key, keyIndex);
  }

  async setSource(source: MediaSource, on: boolean): Promise<void> {
    const me = this.room.localParticipant;
    const press = { source, on };
    this.presses.add(press);
    try {
      if (source === 'microphone') await me.setMicrophoneEnabled(on);
      else if (source === 'camera') await me.setCameraEnabled(on);
      else await me.setScreenShareEnabled(on, { audio: true, systemAudio: 'include' });
    } finally {
      this.presses.delete(press);
    }
  }

  /** The kit also obeys a media server that opens a muted microphone or camera. Only their owner may. */
  private leaveMuted(publication: LocalTrackPublication): void {
    const unmute = publication.unmute.bind(publication);
    const source = sourceOf(publication.source);
    publication.unmute = async () => {
      const isWanted = [...this.presses].some((each) => each.on && each.source === source);
      return isWanted ? unmute() : undefined;
    };
  }

  async switchDevice(kind: MediaDeviceKind, deviceId: string): Promise<void> {
    await this.room.switchActiveDevice(kind, deviceId);
  }

  async startAudio(): Promise<void> {
    await this.room.startAudio().catch(() => undefined);
  }

  get me(): MediaMember {
    return describeMember(this.room.localParticipant);
  }

  /** Without the own device; with members of the server's own. */
  get others(): MediaMember[] {
    return Array.from(this.room.remoteParticipants.values(), describeMember);
  }

  get otherIdentities(): string[] {
    return [...this.room.remoteParticipants.keys()];
  }

  has(identity: string): boolean {
    return this.room.remoteParticipants.has(identity);
  }

  /** The loudest first. */
  get speakers(): string[] {
    return this.room.activeSpeakers.map(({ identity }) => identity);
  }

  findTrack(identity: string, source: MediaSource): { sid: string; track?: MediaTrack } | null {
    const publication = this.room
      .getParticipantByIdentity(identity)
      ?.getTrackPublication(kitSources[source]);
    return publication ? { sid: publication.trackSid, track: publication.track } : null;
  }
}

function sourceOf(source: Track.Source): MediaSource {
  if (source === Track.Source.ScreenShare) return 'screen';
  return source === Track.Source.Camera ? 'camera' : 'microphone';
}
