/*
 * Represents one person in a room: answers the requests of their kit and moves media through two
 * connections, one for what they send and one for what they hear and see. Requests from the signal
 * line go through a queue into `handle`, while news for the room goes out through
 * `ParticipantEvents`. The line can be replaced by `resume` without touching media, sid or tracks.
 * `leave` is final: `hasLeft` then stops queued requests, timers and error reports.
 */
import { randomBytes } from 'node:crypto';
import {
  type AddTrackRequest,
  ConnectionQuality,
  type DisconnectReason,
  LeaveRequest_Action,
  ParticipantInfo,
  ParticipantInfo_State,
  TrackInfo,
  TrackType,
  type UpdateTrackSettings,
  VideoQuality,
} from '@livekit/protocol';
import type { WebSocket } from 'ws';
import { IncomingMedia } from './incomingMedia.ts';
import type { JoinGrant } from './joinToken.ts';
import { OutgoingMedia } from './outgoingMedia.ts';
import type { PublishedTrack } from './publishedTrack.ts';
import { type Reply, type Request, SignalLine, serverInfo } from './signalLine.ts';

/** Whoever lost the line is waited for so long; their media goes on meanwhile. */
const PATIENCE = 15_000;

/**
 * Nine bytes make twelve characters without padding, so an id such as `PA_` plus those has
 * fifteen.
 */
export const newSid = (kind: 'PA' | 'TR' | 'RM') =>
  `${kind}_${randomBytes(9).toString('base64url')}`;

/**
 * Called by the participant and answered by the room; `left` comes once at most, as `hasLeft`
 * guards it.
 */
interface ParticipantEvents {
  changed: (participant: Participant) => void;
  published: (participant: Participant, track: PublishedTrack) => void;
  unpublished: (track: PublishedTrack) => void;
  left: (participant: Participant) => void;
  failed: (error: unknown) => void;
}

/** Somebody in a room, with one signal line and two connections for media. */
export class Participant {
  /**
   * Made anew for each entry into the room, but kept over a lost line. Two entries of one identity
   * thus differ in it.
   */
  readonly sid = newSid('PA');
  readonly joinedAt = Date.now();
  /**
   * Holds a track from the moment its media begins, not from its announcement; until then, a
   * request to mute it finds nothing.
   */
  readonly tracks = new Map<string, PublishedTrack>();
  private readonly incoming: IncomingMedia;
  private readonly outgoing: OutgoingMedia;
  private line: SignalLine;
  private waiting: NodeJS.Timeout | undefined;
  private hasLeft = false;
  /** Requests are carried out one after the other, as they came. */
  private work = Promise.resolve();

  constructor(
    readonly grant: JoinGrant,
    socket: WebSocket,
    localAddress: string,
    private readonly events: ParticipantEvents,
  ) {
    // Requests run in a later microtask, so both media connections below exist before the first is
    // handled.
    this.line = this.openLine(socket);
    this.incoming = new IncomingMedia(localAddress, {
      begun: (track) => {
        track.onWanted = (quality) => this.askForLayers(track, quality);
        // Stored before the events, so that `info()` already lists the track. The others then hear
        // of it before they are offered its media.
        this.tracks.set(track.info.sid, track);
        this.events.changed(this);
        this.events.published(this, track);
      },
      ended: (track) => {
        this.tracks.delete(track.info.sid);
        this.events.changed(this);
        this.events.unpublished(track);
      },
    });
    this.outgoing = new OutgoingMedia(localAddress, {
      offer: ({ id, sdp, midToTrackId }) =>
        this.send({ case: 'offer', value: { type: 'offer', sdp, id, midToTrackId } }),
      failed: (error) => this.fail(error),
    });
  }

  get identity(): string {
    return this.grant.identity;
  }

  /** Of the way from them to the server. */
  lookAtQuality(): ConnectionQuality {
    if (!this.line.isOpen) return ConnectionQuality.LOST;
    // The worst microphone decides. If 250 packets were due and 240 came, the loss is 0.04, which
    // gives GOOD; exactly 0.02 would still be EXCELLENT. Video tracks count nothing here and add
    // 0, as does having no track.
    const loss = Math.max(
      0,
      ...Array.from(this.tracks.values(), (track) => track.soundLoss.look()),
    );
    if (loss > 0.1) return ConnectionQuality.POOR;
    return loss > 0.02 ? ConnectionQuality.GOOD : ConnectionQuality.EXCELLENT;
  }

  info(state = ParticipantInfo_State.ACTIVE): ParticipantInfo {
    const { identity, name, metadata } = this.grant;
    // Built anew at each call from the present tracks, so it must be asked for after a change, not
    // before. The room passes another state when somebody has left.
    return new ParticipantInfo({
      sid: this.sid,
      identity,
      name,
      metadata,
      state,
      joinedAt: BigInt(Math.floor(this.joinedAt / 1000)),
      joinedAtMs: BigInt(this.joinedAt),
      isPublisher: this.tracks.size > 0,
      permission: { canSubscribe: true, canPublish: true, canPublishData: true },
      tracks: Array.from(this.tracks.values(), ({ info }) => info),
    });
  }

  send(message: Reply): void {
    this.line.send(message);
  }

  /** Begins to send the media of everybody who is there. */
  start(): void {
    // Needed even without tracks: the browser waits for this connection in an empty room too.
    this.outgoing.offer();
  }

  listenTo(owner: Participant, track: PublishedTrack): void {
    this.outgoing.carry(track, `${owner.sid}|${track.info.sid}`);
  }

  stopListening(track: PublishedTrack): void {
    this.outgoing.drop(track);
  }

  /** Somebody is back whose line was lost. */
  resume(socket: WebSocket): void {
    clearTimeout(this.waiting);
    const { line } = this;
    // The new line is set before the old one is cut. When the old one reports its end, it is no
    // longer `this.line` and starts no countdown to leaving.
    this.line = this.openLine(socket);
    line.cut();
    this.send({ case: 'reconnect', value: { serverInfo } });
    // If the first copy did arrive, two answers may come; `takeAnswer` ignores the one whose offer
    // no longer waits.
    this.outgoing.repeatOffer();
  }

  /** The kit mutes itself when it hears of this; nothing is passed on from now on. */
  mute(trackSid: string): boolean {
    const track = this.tracks.get(trackSid);
    if (track === undefined) return false;
    // This flag is what `PublishedTrack` checks for each packet, so the sound stops even if the
    // kit does not react. A later `mute` request from the kit sets it anew.
    track.info.muted = true;
    this.send({ case: 'mute', value: { sid: trackSid, muted: true } });
    this.events.changed(this);
    return true;
  }

  /** Ends the connection and says why. */
  dismiss(reason: DisconnectReason): void {
    // Sent first, because `leave` closes the line.
    this.send({ case: 'leave', value: { reason, action: LeaveRequest_Action.DISCONNECT } });
    this.leave();
  }

  leave(): void {
    if (this.hasLeft) return;
    // Set before anything is closed: the end of the line then starts no wait, and a second call
    // returns at once.
    this.hasLeft = true;
    clearTimeout(this.waiting);
    this.line.close();
    this.incoming.close();
    this.outgoing.close();
    this.events.left(this);
  }

  cutLine(): void {
    // Unlike `leave`, this does not set `hasLeft`: when the line reports its end, the usual wait
    // begins and the page can still resume.
    this.line.cut();
  }

  private fail(error: unknown): void {
    // What was under way when somebody left cannot succeed any more.
    if (!this.hasLeft) this.events.failed(error);
  }

  private openLine(socket: WebSocket): SignalLine {
    const line = new SignalLine(socket, {
      request: (request) => {
        // The `catch` belongs to each request, so one that fails does not block those behind it.
        this.work = this.work.then(() => this.handle(request)).catch((error) => this.fail(error));
      },
      closed: () => {
        // A newer line may have taken its place.
        if (this.line !== line || this.hasLeft) return;
        // `resume` clears this timer; otherwise the person is removed from the room when it runs
        // out.
        this.waiting = setTimeout(() => this.leave(), PATIENCE);
      },
    });
    return line;
  }

  private async handle({ case: name, value }: Request): Promise<void> {
    // Checked when the request's turn comes, since the person may have left while it was queued.
    if (this.hasLeft) return;
    switch (name) {
      // The kit makes the offers for the media it sends; for what it receives, the server offers
      // and the kit answers, as in the next case. The id goes back unchanged.
      case 'offer': {
        const sdp = await this.incoming.answer(value.sdp);
        this.send({ case: 'answer', value: { type: 'answer', sdp, id: value.id } });
        return;
      }
      case 'answer':
        await this.outgoing.takeAnswer(value.id, value.sdp);
        return;
      case 'addTrack':
        this.announce(value);
        return;
      case 'mute': {
        const track = this.tracks.get(value.sid);
        if (track === undefined) return;
        track.info.muted = value.muted;
        this.events.changed(this);
        return;
      }
      case 'trackSetting':
        this.adapt(value);
        return;
      case 'ping':
        this.send({ case: 'pong', value: BigInt(Date.now()) });
        return;
      case 'pingReq': {
        const { timestamp } = value;
        this.send({
          case: 'pongResp',
          value: { lastPingTimestamp: timestamp, timestamp: BigInt(Date.now()) },
        });
        return;
      }
      case 'leave':
        this.leave();
        return;
      // The rest is about what this server does not offer.
    }
  }

  private announce(request: AddTrackRequest): void {
    const { cid, type, name, muted, width, height, source, layers, encryption, stream } = request;
    // The server chooses the sid, while `cid` is the kit's own name for the track and goes back
    // with the reply so that the kit can match the two.
    const info = new TrackInfo({
      sid: newSid('TR'),
      type,
      name,
      muted,
      width,
      height,
      source,
      layers,
      encryption,
      stream,
      simulcast: layers.length > 1,
      mimeType: type === TrackType.AUDIO ? 'audio/opus' : 'video/vp8',
      disableRed: true,
    });
    const track = this.incoming.announce(cid, info);
    this.send({ case: 'trackPublished', value: { cid, track: track.info } });
  }

  /** The others need not be sent. */
  private askForLayers({ info }: PublishedTrack, best: number): void {
    // These rank from 0 to 2, like the layers in `PublishedTrack`. A best of 1 enables LOW and
    // MEDIUM; -1 enables none.
    const { LOW, MEDIUM, HIGH } = VideoQuality;
    const qualities = [LOW, MEDIUM, HIGH].map((quality) => ({
      quality,
      enabled: quality <= best,
    }));
    this.send({
      case: 'subscribedQualityUpdate',
      value: { trackSid: info.sid, subscribedCodecs: [{ codec: 'vp8', qualities }] },
    });
  }

  /** The kit tells how large a picture is shown, and when it is not seen at all. */
  private adapt({ trackSids, disabled, quality, height }: UpdateTrackSettings): void {
    for (const trackSid of trackSids) {
      const outlet = this.outgoing.outletOf(trackSid);
      if (outlet === undefined) continue;
      const { layers } = outlet.track.info;
      const fitting = layers
        .filter((layer) => layer.height >= height)
        .map((layer) => layer.quality);
      // Picks the smallest layer at least as high as the picture shown. With layers of 180, 360
      // and 720 lines and a height of 300, MEDIUM and HIGH fit, so MEDIUM is wanted; at 1000 none
      // fits and HIGH remains. Without a height, the quality named by the kit counts.
      const wanted = height > 0 ? Math.min(VideoQuality.HIGH, ...fitting) : quality;
      outlet.adapt(disabled ? -1 : wanted);
    }
  }
}
