/*
 * Checks the sizes that `countPixels` reads from the first bytes of each format, and that
 * `isTooLargeToDraw` falls back on the browser where those bytes tell nothing. Some pictures are
 * drawn by the browser, others are written byte by byte.
 */
import { expect, test } from 'vitest';
import { isTooLargeToDraw } from './isTooLargeToDraw';
import { countPixels } from './pictureSize';

test.each(['image/png', 'image/jpeg', 'image/webp'])('the size of %s is read', async (type) => {
  const canvas = new OffscreenCanvas(30, 20);
  canvas.getContext('2d')?.fillRect(0, 0, 9, 9);
  const picture = await canvas.convertToBlob({ type });
  expect(picture.type).toBe(type);
  expect(countPixels(await picture.arrayBuffer())).toBe(600);
});

// All three are 30 by 20. GIF stores the sides as they are, 0x1e and 0x14; both WebP forms store
// one less, 29 and 19, and the lossless one packs them into 14 bits each.
test.each([
  ['GIF', 'GIF89a\x1e\x00\x14\x00', 600],
  ['extended WebP', `RIFF????WEBPVP8X${'\0'.repeat(8)}\x1d\0\0\x13\0\0`, 600],
  ['lossless WebP', 'RIFF????WEBPVP8L????\x2f\x1d\xc0\x04\x00', 600],
  ['something else', '%PDF-', 0],
])('the size of %s is read', (_, start, pixels) => {
  // One byte for each letter, where UTF-8 would make two of \xc0. Below 32 bytes the answer would
  // be 0, hence the padding.
  const bytes = Uint8Array.from(start.padEnd(40, '\0'), (letter) => letter.charCodeAt(0));
  expect(countPixels(bytes.buffer)).toBe(pixels);
});

test('the size of a HEIC is read, also by who cannot draw it', async () => {
  const { default: address } = await import('@/testing/photoFromBerlin.heic?url');
  expect(countPixels(await (await fetch(address)).arrayBuffer())).toBe(64 * 64);
});

test('a damaged JPEG has an end', () => {
  const bytes = new Uint8Array(1000).fill(0xff);
  // A segment of length 0 still moves the search on by 2, to the marker 0, which ends it.
  bytes.set([0xff, 0xd8, 0xff, 0xe0, 0, 0]);
  expect(countPixels(bytes.buffer)).toBe(0);
});

test('a small file with a huge picture is noticed', async () => {
  const head = new DataView(new ArrayBuffer(40));
  head.setUint32(0, 0x89504e47);
  // 16,000 · 16,000 is 256 million pixels, and the limit is 2^26, about 67 million.
  head.setUint32(16, 16_000);
  head.setUint32(20, 16_000);
  expect(await isTooLargeToDraw(new Blob([head]))).toBe(true);
});

test('a huge JPEG is noticed, though its beginning leads others than a browser astray', async () => {
  const canvas = new OffscreenCanvas(30, 20);
  canvas.getContext('2d')?.fillRect(0, 0, 9, 9);
  const blob = await canvas.convertToBlob({ type: 'image/jpeg' });
  const bytes = new Uint8Array(await blob.arrayBuffer());
  // Behind the marker come two bytes of length and one of precision, then height and width; each
  // becomes 0x4000 = 16,384.
  const size = bytes.findIndex((byte, at) => byte === 0xff && bytes[at + 1] === 0xc0) + 5;
  bytes.set([0x40, 0, 0x40, 0], size);
  // The additional 0xff makes `countJpeg` read 0xffff and give up with 0, so the type of the blob
  // lets the browser measure it.
  const filled = [bytes.slice(0, 2), Uint8Array.of(0xff), bytes.slice(2)];
  expect(await isTooLargeToDraw(new Blob(filled, { type: 'image/jpeg' }))).toBe(true);
});
