import type { TrackInfo } from '@livekit/protocol';
import type { RTCPeerConnection, RtpPacket } from 'werift';
import { closePeerConnection, openPeerConnection, withoutAddresses } from './peerConnection.ts';
import { PublishedTrack } from './publishedTrack.ts';

const MID = 'urn:ietf:params:rtp-hdrext:sdes:mid';
const LAYER = 'urn:ietf:params:rtp-hdrext:sdes:rtp-stream-id';
const LEVEL = 'urn:ietf:params:rtp-hdrext:ssrc-audio-level';
const SILENCE = 127;

interface OfferedSection {
  mid: string;
  isSending: boolean;
  /** What the browser calls the track. */
  trackId: string | undefined;
}

function offeredSections(offer: string): OfferedSection[] {
  const sections = offer.split(/\r\nm=/).slice(1);
  return sections.map((section) => ({
    mid: /\r\na=mid:(\S+)/.exec(section)?.[1] ?? '',
    isSending: /\r\na=send(only|recv)/.test(section),
    trackId: /\r\na=msid:\S+ (\S+)/.exec(section)?.[1],
  }));
}

/**
 * Closes only what the offer closed. The answer of werift would close what merely pauses as well, and browsers
 * refuse that.
 */
function keepOpen(answer: string, offer: string): string {
  const bundle = /a=group:BUNDLE[^\r]*/.exec(offer)?.[0] ?? '';
  const ports = Array.from(offer.matchAll(/\r\nm=\S+ (\d+)/g), ([, port]) => port);
  return answer
    .replace(/a=group:BUNDLE[^\r]*/, bundle)
    .replace(/\r\nm=(\S+) \d+/g, (_, kind) => `\r\nm=${kind} ${ports.shift() === '0' ? 0 : 9}`);
}

interface Announced {
  trackId: string;
  track: PublishedTrack;
}

interface IncomingEvents {
  begun: (track: PublishedTrack) => void;
  ended: (track: PublishedTrack) => void;
}

/** The connection by which somebody sends their media here. */
export class IncomingMedia {
  private readonly connection: RTCPeerConnection;
  /** Announced tracks whose section has not come yet. */
  private announced: Announced[] = [];
  /** By the name of their section. */
  private readonly carried = new Map<string, PublishedTrack>();
  /** Browsers name section and layer until they get a first report, afterwards the stream alone. */
  private readonly streams = new Map<number, { mid: string; layer: string }>();
  private isSorting = false;
  /** By which the browser is recognised; another one after its line was lost. */
  private iceName: string | undefined;

  constructor(
    localAddress: string,
    private readonly events: IncomingEvents,
  ) {
    this.connection = openPeerConnection(localAddress);
    // Otherwise werift gives the place of a paused section to the next one.
    this.connection.onRemoteTransceiverAdded.subscribe((transceiver) => {
      transceiver.usedForSender = true;
    });
  }

  /** The same request may come twice. */
  announce(trackId: string, info: TrackInfo): PublishedTrack {
    const known = this.announced.find((each) => each.trackId === trackId);
    if (known !== undefined) return known.track;
    const track = new PublishedTrack(info);
    this.announced.push({ trackId, track });
    return track;
  }

  async answer(offer: string): Promise<string> {
    const { connection } = this;
    await connection.setRemoteDescription({ type: 'offer', sdp: withoutAddresses(offer) });
    for (const transceiver of connection.getTransceivers()) transceiver.setDirection('recvonly');
    const { sdp } = await connection.createAnswer();
    // The browser opens the encrypted connection: werift would go on trying after somebody has left.
    const passive = sdp.replaceAll('a=setup:active', 'a=setup:passive');
    await connection.setLocalDescription({ type: 'answer', sdp: passive });
    this.findAgain(offer);
    if (!this.isSorting) {
      this.isSorting = true;
      connection.dtlsTransports[0]?.onRtp.subscribe((packet) => this.sort(packet));
    }
    for (const section of offeredSections(offer)) this.follow(section);
    return keepOpen(connection.localDescription?.sdp ?? '', offer);
  }

  close(): void {
    for (const track of this.carried.values()) track.end();
    closePeerConnection(this.connection);
  }

  /**
   * werift does not look for a browser that it has an encrypted connection with: it would hear their media, and could
   * never again ask for a key frame, nor tell them how much the line carries.
   */
  private findAgain(offer: string): void {
    const name = /\r\na=ice-ufrag:(\S+)/.exec(offer)?.[1];
    const isBack = this.iceName !== undefined && this.iceName !== name;
    this.iceName = name;
    const [transport] = this.connection.dtlsTransports;
    if (isBack && transport?.state === 'connected') {
      transport.iceTransport.start().catch(() => undefined);
    }
  }

  private follow({ mid, isSending, trackId }: OfferedSection): void {
    const transceiver = this.connection.getTransceivers().find((each) => each.mid === mid);
    if (transceiver === undefined) return;
    const meant = this.announced.find((each) => each.trackId === trackId);
    const before = this.carried.get(mid);
    if (before !== undefined) {
      if (isSending && meant === undefined) return;
      this.carried.delete(mid);
      before.end();
      this.events.ended(before);
    }
    // What is published again has another id in its new section: it is the first of its kind that waits.
    const next = meant ?? this.announced.find(({ track }) => track.kind === transceiver.kind);
    if (!isSending || next === undefined) return;
    this.announced = this.announced.filter((each) => each !== next);
    this.carried.set(mid, next.track);
    next.track.begin(transceiver.receiver);
    this.events.begun(next.track);
  }

  /**
   * Camera and screen of one person have layers of the same names: only section and layer together tell them
   * apart, and werift goes by the layer.
   */
  private sort(packet: RtpPacket): void {
    const names = this.connection.extIdUriMap;
    let level = SILENCE;
    let mid: string | undefined;
    let layer: string | undefined;
    for (const { id, payload } of packet.header.extensions) {
      if (names[id] === MID) mid = payload.toString();
      else if (names[id] === LAYER) layer = payload.toString();
      else if (names[id] === LEVEL) level = (payload[0] ?? SILENCE) & 0x7f;
    }
    const { ssrc } = packet.header;
    let stream = this.streams.get(ssrc);
    if (mid !== undefined && mid !== stream?.mid) {
      stream = { mid, layer: '' };
      this.streams.set(ssrc, stream);
    }
    if (stream === undefined) return;
    if (layer !== undefined) stream.layer = layer;
    this.carried.get(stream.mid)?.take(packet, { layer: stream.layer, level });
  }
}
