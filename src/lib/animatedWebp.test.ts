/*
 * Runs isAnimatedWebp on small files built in memory, where only chunk names and sizes count:
 * contents stay zero, and "____" fills the RIFF size, which the check never reads.
 */
import { expect, test } from 'vitest';
import { isAnimatedWebp } from './animatedWebp';

/** A WebP of chunks with a name and as many bytes as are said. */
function webp(...chunks: [name: string, size: number][]): Uint8Array {
  const parts = chunks.map(([name, size]) => {
    // An odd size is followed by a padding byte that it doesn't count: 3 takes 8 + 3 + 1 = 12
    // bytes.
    const chunk = new Uint8Array(8 + size + (size % 2));
    chunk.set(new TextEncoder().encode(name));
    new DataView(chunk.buffer).setUint32(4, size, true);
    return [...chunk];
  });
  return Uint8Array.from([...new TextEncoder().encode('RIFF____WEBP'), ...parts.flat()]);
}

// `with(-4, 255)` changes the lowest size byte of the empty last chunk.
test.each([
  [
    'a moving picture, found behind a chunk of odd size',
    webp(['VP8X', 10], ['ICCP', 3], ['ANIM', 6]),
    true,
  ],
  ['a photo', webp(['VP8X', 10], ['VP8 ', 40]), false],
  ['a header alone', webp(), false],
  [
    'a chunk that claims more than the file has',
    webp(['VP8X', 10], ['JUNK', 0]).with(-4, 255),
    false,
  ],
  ['something else', new TextEncoder().encode('RIFF____WAVEANIM____'), false],
])('%s', (_, bytes, expected) => {
  expect(isAnimatedWebp(bytes)).toBe(expected);
});
