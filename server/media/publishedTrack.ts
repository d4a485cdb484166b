import { type TrackInfo, TrackType, VideoQuality } from '@livekit/protocol';
import {
  ReceiverEstimatedMaxBitrate,
  type RTCRtpReceiver,
  RtcpPayloadSpecificFeedback,
  type RtpPacket,
} from 'werift';
import { PacketLoss } from './packetLoss.ts';
import type { Section } from './section.ts';
import { layoutOf } from './vp8.ts';

/** By the names that the kit gives to the layers of a video. */
const qualities: Record<string, number> = { q: 0, h: 1, f: 2 };
/** A layer that the sender has paused. */
const GONE_AFTER = 700;
const KEY_FRAME_PAUSE = 500;
const REPORT_INTERVAL = 1000;
/** 5 Mbit/s, as 78125 * 2^6. */
const BANDWIDTH = { brExp: 6, brMantissa: 78_125 };

interface Layer {
  ssrc: number;
  quality: number;
  seenAt: number;
  askedAt: number;
}

/** What is known of a packet besides its content. */
interface PacketNotes {
  layer: string;
  /** Decibels below the loudest possible sound. */
  level: number;
}

/** What the track needs to know of an outlet. */
interface Listener {
  readonly isReady: boolean;
  readonly wanted: number;
  readonly section: Section;
  source: number | null;
  interrupt: () => void;
}

/** A microphone, camera or screen that somebody in the room shares. */
export class PublishedTrack {
  readonly outlets = new Set<Listener>();
  readonly kind: 'audio' | 'video';
  readonly soundLoss = new PacketLoss();
  /** The best layer that anybody has use for has changed; -1: nobody looks. */
  onWanted: (quality: number) => void = () => undefined;
  onSound: (payload: Buffer, level: number) => void = () => undefined;
  private readonly layers = new Map<number, Layer>();
  private receiver: RTCRtpReceiver | null = null;
  private reports: NodeJS.Timeout | undefined;
  private wanted: number = VideoQuality.HIGH;

  constructor(readonly info: TrackInfo) {
    this.kind = info.type === TrackType.AUDIO ? 'audio' : 'video';
  }

  begin(receiver: RTCRtpReceiver): void {
    this.receiver = receiver;
    if (this.kind === 'video') {
      this.reports = setInterval(() => {
        this.allowBandwidth();
        this.setWanted(this.bestWanted());
      }, REPORT_INTERVAL);
    }
  }

  end(): void {
    clearInterval(this.reports);
    this.receiver = null;
    this.outlets.clear();
  }

  /** What somebody begins to want is asked for at once, what nobody wants any more a little later. */
  adaptToListeners(): void {
    const wanted = this.bestWanted();
    if (wanted > this.wanted) this.setWanted(wanted);
  }

  take(packet: RtpPacket, { layer, level }: PacketNotes): void {
    if (this.kind === 'audio') this.soundLoss.take(packet.header.sequenceNumber);
    if (this.info.muted) {
      for (const outlet of this.outlets) outlet.interrupt();
    } else if (this.kind === 'audio') {
      for (const outlet of this.outlets) if (outlet.isReady) outlet.section.write(packet);
      this.onSound(packet.payload, level);
    } else this.takePicture(packet, layer);
  }

  askForKeyFrame(ssrc: number): void {
    const layer = this.layers.get(ssrc);
    const now = Date.now();
    if (layer === undefined || now - layer.askedAt < KEY_FRAME_PAUSE) return;
    layer.askedAt = now;
    void this.receiver?.sendRtcpPLI(ssrc);
  }

  askForKeyFrames(): void {
    for (const ssrc of this.layers.keys()) this.askForKeyFrame(ssrc);
  }

  private takePicture(packet: RtpPacket, name: string): void {
    const { ssrc } = packet.header;
    const now = Date.now();
    const layer = this.layers.get(ssrc) ?? { ssrc, quality: 0, seenAt: 0, askedAt: 0 };
    this.layers.set(ssrc, layer);
    layer.quality = qualities[name] ?? layer.quality;
    // Of a layer that has no room on the line, browsers go on sending packets without a picture.
    if (packet.payload.length > 0) layer.seenAt = now;
    const layout = layoutOf(packet.payload);
    for (const outlet of this.outlets) {
      if (!outlet.isReady) continue;
      if (outlet.source !== ssrc) {
        if (this.layerFor(outlet, now) !== layer) continue;
        if (!layout.startsKeyFrame) {
          this.askForKeyFrame(ssrc);
          continue;
        }
        outlet.source = ssrc;
      }
      outlet.section.write(packet, layout);
    }
  }

  /** The best of those that are sent, up to what the listener has use for; else the smallest. */
  private layerFor({ wanted }: Listener, now: number): Layer | undefined {
    const sent = [...this.layers.values()]
      .filter(({ seenAt }) => now - seenAt < GONE_AFTER)
      .sort((a, b) => b.quality - a.quality);
    return sent.find((layer) => layer.quality <= wanted) ?? sent.at(-1);
  }

  private bestWanted(): number {
    const wanted = Array.from(this.outlets, (outlet) => outlet.wanted);
    return Math.min(VideoQuality.HIGH, Math.max(-1, ...wanted));
  }

  private setWanted(quality: number): void {
    if (quality === this.wanted) return;
    this.wanted = quality;
    this.onWanted(quality);
  }

  private allowBandwidth(): void {
    const ssrcFeedbacks = [...this.layers.keys()];
    if (this.receiver === null || ssrcFeedbacks.length === 0) return;
    const feedback = new ReceiverEstimatedMaxBitrate({
      senderSsrc: this.receiver.rtcpSsrc,
      mediaSsrc: 0,
      ssrcNum: ssrcFeedbacks.length,
      ssrcFeedbacks,
      ...BANDWIDTH,
    });
    const packet = new RtcpPayloadSpecificFeedback({ feedback });
    this.receiver.dtlsTransport.sendRtcp([packet]).catch(() => undefined);
  }
}
