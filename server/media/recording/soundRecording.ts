import { Encryption_Type } from '@livekit/protocol';
import type { PublishedTrack } from '../publishedTrack.ts';
import { oggOf } from './ogg.ts';

/** Decibels by which somebody must be louder to take over. */
const LEAD = 6;
/** Milliseconds after which a speaker has stopped sending. */
const SILENT_AFTER = 300;
const SMOOTHING = 0.1;

interface Voice {
  loudness: number;
  heardAt: number;
}

/**
 * What is said in a room while nobody encrypts: at each moment the packets of the loudest speaker, as they came.
 * So no sound has to be decoded or mixed.
 */
export class SoundRecording {
  size = 0;
  private readonly packets: Buffer[] = [];
  private readonly voices = new WeakMap<PublishedTrack, Voice>();
  private speaker: PublishedTrack | null = null;

  take(track: PublishedTrack, payload: Buffer, level: number): void {
    // Somebody who has not switched encryption off yet would be recorded as noise.
    if (track.info.encryption !== Encryption_Type.NONE || payload.length === 0) return;
    const now = Date.now();
    const voice = this.voices.get(track) ?? { loudness: -level, heardAt: now };
    this.voices.set(track, voice);
    voice.loudness += (-level - voice.loudness) * SMOOTHING;
    voice.heardAt = now;
    if (track !== this.speaker) {
      const current = this.speaker && this.voices.get(this.speaker);
      const isTaken = current && now - current.heardAt < SILENT_AFTER;
      if (isTaken && voice.loudness < current.loudness + LEAD) return;
      this.speaker = track;
    }
    this.packets.push(payload);
    this.size += payload.length;
  }

  /** Null when nothing was said. */
  toFile(): Buffer<ArrayBuffer> | null {
    return this.packets.length === 0 ? null : oggOf(this.packets);
  }
}
