import { type RTCRtpTransceiver, RtpHeader, RtpPacket } from 'werift';
import type { Vp8Layout } from './vp8.ts';

interface Numbers {
  sequence: number;
  timestamp: number;
  picture: number;
  base: number;
}

const none: Numbers = { sequence: 0, timestamp: 0, picture: 0, base: 0 };

/**
 * A place for one medium in a listener's connection. What it carries may change: to another layer of a video, to
 * another track. The listener gets one stream, numbered on without a gap: browsers wait for what seems to be
 * missing, and the picture freezes.
 */
export class Section {
  onKeyFrameRequest: () => void = () => undefined;
  private source: number | null = null;
  /** Between the numbers that come and those that go. */
  private shift = none;
  private last: (Numbers & { at: number }) | null = null;

  constructor(readonly transceiver: RTCRtpTransceiver) {
    transceiver.sender.onPictureLossIndication.subscribe(() => this.onKeyFrameRequest());
  }

  get isConnected(): boolean {
    const { sender } = this.transceiver;
    return sender.codec !== undefined && sender.dtlsTransport.state === 'connected';
  }

  /** Something will be left out before the next packet. */
  interrupt(): void {
    this.source = null;
  }

  /** `layout`: of a packet with a picture. */
  write({ header, payload }: RtpPacket, layout?: Vp8Layout): void {
    const { pictureAt = null, baseAt = null } = layout ?? {};
    const numbers: Numbers = {
      sequence: header.sequenceNumber,
      timestamp: header.timestamp,
      picture: pictureAt === null ? 0 : payload.readUInt16BE(pictureAt) & 0x7fff,
      base: baseAt === null ? 0 : payload.readUInt8(baseAt),
    };
    if (header.ssrc !== this.source) this.continueWith(header.ssrc, numbers);
    const sequence = (numbers.sequence + this.shift.sequence) & 0xffff;
    const timestamp = (numbers.timestamp + this.shift.timestamp) >>> 0;
    const picture = (numbers.picture + this.shift.picture) & 0x7fff;
    const base = (numbers.base + this.shift.base) & 0xff;
    // Packets may overtake each other.
    if (this.last === null || ((sequence - this.last.sequence) & 0xffff) < 0x8000) {
      this.last = { sequence, timestamp, picture, base, at: Date.now() };
    }
    let content = payload;
    if (pictureAt !== null || baseAt !== null) {
      content = Buffer.from(payload);
      if (pictureAt !== null) content.writeUInt16BE(0x8000 | picture, pictureAt);
      if (baseAt !== null) content.writeUInt8(base, baseAt);
    }
    const { marker, padding, paddingSize } = header;
    const forwarded = new RtpHeader({
      marker,
      padding,
      paddingSize,
      sequenceNumber: sequence,
      timestamp,
      extension: true,
    });
    // It fails only once the connection is closed.
    this.transceiver.sender.sendRtp(new RtpPacket(forwarded, content)).catch(() => undefined);
  }

  private continueWith(source: number, next: Numbers): void {
    this.source = source;
    const { last } = this;
    if (last === null) return;
    const pause = Math.max(Date.now() - last.at, 1);
    // Clocks of sound run with 48 kHz, those of pictures with 90.
    const ticks = pause * (this.transceiver.kind === 'audio' ? 48 : 90);
    this.shift = {
      sequence: last.sequence + 1 - next.sequence,
      timestamp: last.timestamp + ticks - next.timestamp,
      picture: last.picture + 1 - next.picture,
      base: last.base + 1 - next.base,
    };
  }
}
