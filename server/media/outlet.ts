import { type RTCRtpTransceiver, RtpHeader, RtpPacket } from 'werift';
import type { PublishedTrack } from './publishedTrack.ts';

/**
 * A place for one medium in a listener's connection. What it carries may change: to another layer of a video, to
 * another track. The listener gets one stream, numbered on without a gap.
 */
export class Section {
  outlet: Outlet | null = null;
  private source: number | null = null;
  private sequenceShift = 0;
  private timestampShift = 0;
  private last: { sequenceNumber: number; timestamp: number; at: number } | null = null;

  constructor(readonly transceiver: RTCRtpTransceiver) {
    transceiver.sender.onPictureLossIndication.subscribe(() => this.outlet?.askForKeyFrame());
  }

  get isConnected(): boolean {
    const { sender } = this.transceiver;
    return sender.codec !== undefined && sender.dtlsTransport.state === 'connected';
  }

  /** What comes next continues the numbers, whatever was left out before it. */
  interrupt(): void {
    this.source = null;
  }

  write({ header, payload }: RtpPacket): void {
    const now = Date.now();
    const { last } = this;
    if (header.ssrc !== this.source) {
      this.source = header.ssrc;
      if (last !== null) {
        const ticks = (this.transceiver.kind === 'audio' ? 48 : 90) * Math.max(now - last.at, 1);
        this.sequenceShift = last.sequenceNumber + 1 - header.sequenceNumber;
        this.timestampShift = last.timestamp + ticks - header.timestamp;
      }
    }
    const sequenceNumber = (header.sequenceNumber + this.sequenceShift) & 0xffff;
    const timestamp = (header.timestamp + this.timestampShift) >>> 0;
    const isNewest = last === null || ((sequenceNumber - last.sequenceNumber) & 0xffff) < 0x8000;
    if (isNewest) this.last = { sequenceNumber, timestamp, at: now };
    const { marker, padding, paddingSize } = header;
    const forwarded = new RtpHeader({
      marker,
      padding,
      paddingSize,
      sequenceNumber,
      timestamp,
      extension: true,
    });
    // It fails only once the connection is closed.
    this.transceiver.sender.sendRtp(new RtpPacket(forwarded, payload)).catch(() => undefined);
  }
}

/** One track on its way to one listener. */
export class Outlet {
  /** The listener's browser knows which track comes here. */
  isOpen = false;
  /** The best layer that the listener has use for. */
  quality = Number.POSITIVE_INFINITY;
  /** The stream that is passed on: of a video, that of one layer. */
  source: number | null = null;
  private isPaused = false;

  constructor(
    readonly track: PublishedTrack,
    readonly section: Section,
  ) {}

  get isReady(): boolean {
    return this.isOpen && !this.isPaused && this.section.isConnected;
  }

  open(): void {
    this.isOpen = true;
    this.track.askForKeyFrames();
  }

  adapt(isPaused: boolean, quality: number): void {
    this.isPaused = isPaused;
    this.quality = quality;
    // What was left out breaks a picture: it goes on with the next key frame.
    if (isPaused) this.source = null;
  }

  askForKeyFrame(): void {
    if (this.source !== null) this.track.askForKeyFrame(this.source);
  }
}
