/*
 * Feeds computeWaveform a WAV file built in memory, and then a blob that holds no sound.
 */
import { expect, test } from 'vitest';
import { computeWaveform } from './computeWaveform';

/** A sound file of one channel, whose samples are given from -1 to 1. */
function wave(samples: readonly number[]): Blob {
  const text = (word: string) => new TextEncoder().encode(word);
  const long = (...values: number[]) => Uint32Array.from(values);
  const short = (...values: number[]) => Uint16Array.from(values);
  const data = Int16Array.from(samples, (sample) => sample * 32_767);
  return new Blob([
    ...[text('RIFF'), long(36 + data.byteLength), text('WAVEfmt '), long(16), short(1, 1)],
    ...[long(48_000, 96_000), short(2, 16), text('data'), long(data.byteLength), data],
  ]);
}

test('the bars follow the loudness, and what cannot be read has none', async () => {
  const parts = [1, -0.5, 0, 0.25];
  const recording = wave(parts.flatMap((sample) => Array<number>(480).fill(sample)));
  // The 1920 samples make four bars of 480. The loudest part becomes 100, the others follow in
  // proportion whatever their sign, and silence is lifted from 0 to the lowest bar, 4.
  expect(await computeWaveform(recording, 4)).toEqual([100, 50, 4, 25]);
  expect(await computeWaveform(new Blob(['no sound']))).toEqual([]);
});
