/*
 * Synthesizes a short melody and stores it in the temporary folder as a mono WAV file of 16 bits,
 * ready for a fake microphone. Each sample is the sum of the notes that still sound at that
 * moment.
 */
import { writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const RATE = 48_000;
const NOTE_SECONDS = 0.42;
const melody = [
  392, 440, 523.25, 659.25, 587.33, 523.25, 440, 523.25, 392, 329.63, 392, 440, 523.25,
];

/** A soft bell: two overtones that fade sooner than the note. */
function bell(frequency: number, seconds: number): number {
  const tone = (times: number, fading: number) =>
    Math.sin(2 * Math.PI * frequency * times * seconds) * Math.exp(-seconds * fading);
  // The volume rises over the first 10 ms, so a note does not start with a click.
  const attack = Math.min(1, seconds / 0.01);
  return attack * (tone(1, 2.5) + 0.3 * tone(2, 5) + 0.1 * tone(3, 8));
}

/** What the microphone of the browser hears, as a WAV file; gives its path. */
export function writeTune(): string {
  const length = Math.round(melody.length * NOTE_SECONDS * RATE);
  const data = Buffer.alloc(44 + length * 2);
  data.write('RIFF', 0);
  data.writeUInt32LE(36 + length * 2, 4);
  data.write('WAVEfmt ', 8);
  data.writeUInt32LE(16, 16);
  data.writeUInt16LE(1, 20);
  data.writeUInt16LE(1, 22);
  data.writeUInt32LE(RATE, 24);
  data.writeUInt32LE(RATE * 2, 28);
  data.writeUInt16LE(2, 32);
  data.writeUInt16LE(16, 34);
  data.write('data', 36);
  data.writeUInt32LE(length * 2, 40);
  for (let index = 0; index < length; index += 1) {
    const seconds = index / RATE;
    let value = 0;
    for (const [note, frequency] of melody.entries()) {
      const since = seconds - note * NOTE_SECONDS;
      // A note rings for up to 2 s while the next starts after 0.42 s, so up to five overlap.
      if (since >= 0 && since < 2) value += bell(frequency, since);
    }
    // Overlapping notes add up to about 2.2 at most, so 7000 keeps the sum well inside 16 bits.
    data.writeInt16LE(Math.round(value * 7000), 44 + index * 2);
  }
  const path = join(tmpdir(), 'osmire-sample-tune.wav');
  writeFileSync(path, data);
  return path;
}
