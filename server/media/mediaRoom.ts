/*
 * Keeps the people of one room and connects each one's tracks to everybody else. `enter` either
 * takes a newcomer in or gives a returning page a new line; after that, the callbacks handed to
 * each `Participant` drive the room: a new track is offered to the others, a change is sent to
 * all, and a departure ends in `forget`. `people` holds whoever is present by identity, and
 * `departed` the last known state of those who left. Two timers report speakers and line quality,
 * and run only while somebody is present.
 */
import { randomBytes } from 'node:crypto';
import {
  DisconnectReason,
  LeaveRequest_Action,
  type ParticipantInfo,
  ParticipantInfo_State,
} from '@livekit/protocol';
import type { WebSocket } from 'ws';
import type { JoinGrant } from './joinToken.ts';
import { newSid, Participant } from './participant.ts';
import type { PublishedTrack } from './publishedTrack.ts';
import { type Reply, SignalLine, serverInfo } from './signalLine.ts';
import { Speakers } from './speakers.ts';

/**
 * This interval and the next are in milliseconds, unlike the ping values below them, which go to
 * the kit in seconds.
 */
const SPEAKER_INTERVAL = 400;
const QUALITY_INTERVAL = 5000;
const PING_SECONDS = { pingInterval: 10, pingTimeout: 20 };

export interface Arrival {
  grant: JoinGrant;
  socket: WebSocket;
  /** Of this machine, as the page reached it. */
  localAddress: string;
  /** The page was in the room a moment ago and lost its line. */
  isBack: boolean;
}

interface RoomEvents {
  /** Somebody came or left. */
  changed: () => void;
  /**
   * Gets the errors of participants who are still in the room; `Participant` drops those that come
   * after leaving.
   */
  failed: (error: unknown) => void;
}

/** Passes on what everybody in a room sends to everybody else. What is encrypted stays so. */
export class MediaRoom {
  /** Each packet of a microphone, with its level in decibels below the loudest possible sound. */
  onSound: (track: PublishedTrack, payload: Buffer, level: number) => void = () => undefined;
  /** The last one has left. */
  onEmpty: () => void = () => undefined;
  private readonly sid = newSid('RM');
  private readonly trailer = randomBytes(16);
  private readonly speakers = new Speakers();
  /**
   * Empty exactly while no timers run, which is how `enter` knows whether to start them.
   */
  private reports: NodeJS.Timeout[] = [];
  private readonly people = new Map<string, Participant>();
  /**
   * One entry for each identity, overwritten when the same one leaves again. It stays when that
   * person returns, so readers must leave out whoever is in `people`.
   */
  private readonly departed = new Map<string, ParticipantInfo>();

  constructor(
    readonly name: string,
    private events: RoomEvents,
  ) {}

  /** In the order in which they came. */
  get participants(): Participant[] {
    return [...this.people.values()];
  }

  find(identity: string): Participant | undefined {
    return this.people.get(identity);
  }

  enter({ grant, socket, localAddress, isBack }: Arrival): void {
    const before = this.people.get(grant.identity);
    if (isBack) {
      // The participant is gone, perhaps because the wait for the line ran out, so there is
      // nothing to resume. The page gets no place in `people`.
      if (before === undefined) this.sendToStart(socket);
      else this.welcomeBack(before, socket);
      return;
    }
    const participant = new Participant(grant, socket, localAddress, {
      changed: (changed) => this.tellOf(changed),
      published: (owner, track) => {
        track.onSound = (payload, level) => {
          // Heard under the owner's sid, not the track's, so several microphones of one person
          // count as one speaker.
          this.speakers.hear(owner.sid, level);
          this.onSound(track, payload, level);
        };
        // Reaches those already present; whoever comes later gets the track in `welcome`.
        for (const other of this.others(owner)) other.listenTo(owner, track);
      },
      unpublished: (track) => {
        for (const other of this.participants) other.stopListening(track);
      },
      left: (gone) => this.forget(gone),
      failed: (error) => this.events.failed(error),
    });
    // Must come before the older one is dismissed: `forget` then finds somebody else under the
    // identity and neither removes the newcomer nor reports the person as gone.
    this.people.set(grant.identity, participant);
    if (this.reports.length === 0) this.startReports();
    before?.dismiss(DisconnectReason.DUPLICATE_IDENTITY);
    this.welcome(participant);
    this.tellOf(participant);
    this.events.changed();
  }

  end(reason: DisconnectReason): void {
    // `participants` is a fresh array, so `forget` can delete from the map during this loop.
    for (const participant of this.participants) participant.dismiss(reason);
  }

  /** The server stops. Nobody is told that the room is over: kits come back to the next one. */
  abandon(): void {
    // Replaced before anybody leaves, since `forget` would otherwise report each departure. The
    // callbacks given to participants read `this.events` when called, so the replacement holds for
    // them too.
    this.events = { changed: () => undefined, failed: () => undefined };
    for (const participant of this.participants) participant.leave();
  }

  private others(participant: Participant): Participant[] {
    return this.participants.filter((other) => other !== participant);
  }

  private welcome(participant: Participant): void {
    const others = this.others(participant);
    participant.send({
      case: 'join',
      value: {
        room: { sid: this.sid, name: this.name },
        participant: participant.info(),
        otherParticipants: others.map((other) => other.info()),
        subscriberPrimary: true,
        serverInfo,
        enabledPublishCodecs: [{ mime: 'video/vp8' }, { mime: 'audio/opus' }],
        // Marks frames of the server's own, which are not encrypted. This one sends none.
        sifTrailer: this.trailer,
        ...PING_SECONDS,
      },
    });
    for (const other of others) {
      for (const track of other.tracks.values()) participant.listenTo(other, track);
    }
    // Each `listenTo` already asks for an offer; this call makes sure of one when the others share
    // nothing. All offers follow the join message sent above.
    participant.start();
  }

  private welcomeBack(participant: Participant, socket: WebSocket): void {
    // First, because it puts the new line in place; the update below would otherwise go to the
    // lost one.
    participant.resume(socket);
    // They may have missed any change.
    const gone = [...this.departed.values()].filter(({ identity }) => !this.people.has(identity));
    const participants = [...this.participants.map((each) => each.info()), ...gone];
    participant.send({ case: 'update', value: { participants } });
  }

  /** The kit then joins anew. */
  private sendToStart(socket: WebSocket): void {
    const line = new SignalLine(socket, { request: () => undefined, closed: () => undefined });
    const reason = DisconnectReason.STATE_MISMATCH;
    line.send({ case: 'leave', value: { reason, action: LeaveRequest_Action.RECONNECT } });
  }

  private tellOf(participant: Participant): void {
    this.announce(participant.info());
  }

  private announce(info: ParticipantInfo): void {
    this.sendToAll({ case: 'update', value: { participants: [info] } });
  }

  private sendToAll(message: Reply): void {
    for (const participant of this.participants) participant.send(message);
  }

  private startReports(): void {
    this.reports = [
      setInterval(() => this.tellOfSpeakers(), SPEAKER_INTERVAL),
      setInterval(() => this.tellOfQuality(), QUALITY_INTERVAL),
    ];
  }

  private tellOfQuality(): void {
    // Looking resets the counts of packet loss, so each report covers only the time since the one
    // before. A second caller would shorten that time.
    const updates = this.participants.map((each) => ({
      participantSid: each.sid,
      quality: each.lookAtQuality(),
    }));
    this.sendToAll({ case: 'connectionQuality', value: { updates } });
  }

  private tellOfSpeakers(): void {
    const speakers = this.speakers.look();
    if (speakers.length === 0) return;
    this.sendToAll({ case: 'speakersChanged', value: { speakers } });
  }

  private forget(participant: Participant): void {
    // Done before the check of identity, so that the tracks of a replaced participant are dropped
    // as well.
    for (const track of participant.tracks.values()) {
      for (const other of this.participants) other.stopListening(track);
    }
    // The same identity may have joined again.
    if (this.people.get(participant.identity) !== participant) return;
    this.people.delete(participant.identity);
    if (this.people.size === 0) {
      // `splice` empties the array as well, so the next one to enter starts the timers again.
      for (const timer of this.reports.splice(0)) clearInterval(timer);
      this.onEmpty();
    }
    const info = participant.info(ParticipantInfo_State.DISCONNECTED);
    this.departed.set(participant.identity, info);
    this.announce(info);
    this.events.changed();
  }
}
