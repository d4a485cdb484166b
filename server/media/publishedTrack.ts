import { type TrackInfo, TrackType } from '@livekit/protocol';
import {
  ReceiverEstimatedMaxBitrate,
  type RTCRtpReceiver,
  RtcpPayloadSpecificFeedback,
  type RtpPacket,
} from 'werift';
import { startsKeyFrame } from './keyFrames.ts';
import type { Outlet } from './outlet.ts';

/** By the names that the kit gives to the layers of a video. */
const qualities: Record<string, number> = { q: 0, h: 1, f: 2 };
/** A layer that the sender has paused. */
const GONE_AFTER = 700;
const KEY_FRAME_PAUSE = 500;
const BANDWIDTH_INTERVAL = 1000;
/** 5 Mbit/s, as 78125 * 2^6. */
const BANDWIDTH = { brExp: 6, brMantissa: 78_125 };

interface Layer {
  ssrc: number;
  quality: number;
  seenAt: number;
  askedAt: number;
}

/** What is known of a packet besides its content. */
export interface PacketNotes {
  layer: string;
  /** Decibels below the loudest possible sound. */
  level: number;
}

/** A microphone, camera or screen that somebody in the room shares. */
export class PublishedTrack {
  readonly outlets = new Set<Outlet>();
  readonly kind: 'audio' | 'video';
  onSound: (payload: Buffer, level: number) => void = () => undefined;
  private readonly layers = new Map<number, Layer>();
  private receiver: RTCRtpReceiver | null = null;
  private bandwidthTimer: NodeJS.Timeout | undefined;

  constructor(readonly info: TrackInfo) {
    this.kind = info.type === TrackType.AUDIO ? 'audio' : 'video';
  }

  begin(receiver: RTCRtpReceiver): void {
    this.receiver = receiver;
    if (this.kind === 'video') {
      this.bandwidthTimer = setInterval(() => this.allowBandwidth(), BANDWIDTH_INTERVAL);
    }
  }

  end(): void {
    clearInterval(this.bandwidthTimer);
    this.receiver = null;
    this.outlets.clear();
  }

  take(packet: RtpPacket, { layer, level }: PacketNotes): void {
    if (this.info.muted) {
      for (const outlet of this.outlets) outlet.section.interrupt();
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
    layer.seenAt = now;
    const isStart = startsKeyFrame(packet.payload);
    for (const outlet of this.outlets) {
      if (!outlet.isReady) continue;
      if (outlet.source !== ssrc) {
        if (this.layerFor(outlet, now) !== layer) continue;
        if (!isStart) {
          this.askForKeyFrame(ssrc);
          continue;
        }
        outlet.source = ssrc;
      }
      outlet.section.write(packet);
    }
  }

  /** The best of those that are sent, up to what the listener has use for; else the smallest. */
  private layerFor({ quality }: Outlet, now: number): Layer | undefined {
    const sent = [...this.layers.values()]
      .filter(({ seenAt }) => now - seenAt < GONE_AFTER)
      .sort((a, b) => b.quality - a.quality);
    return sent.find((layer) => layer.quality <= quality) ?? sent.at(-1);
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
