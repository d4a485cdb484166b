/*
 * Puts a known text into small pictures and checks that withoutCameraData removes it and leaves
 * the rest alone. The pictures are drawn on a canvas, written out as bytes or fetched, so the
 * tests need a browser. Beyond equal content, they ask for the very same array when there was
 * nothing to remove. The last test feeds in shortened and altered files, where null is a good
 * answer too.
 */
import { expect, test } from 'vitest';
import { withoutCameraData } from './withoutCameraData';

const TOLD = 'Ada Berg, N52 E13';
/**
 * Strings turn into UTF-8 here, where a sign above 0x7f takes two bytes; such bytes have to come
 * in as a Uint8Array.
 */
const encode = (...parts: BlobPart[]) => new Blob(parts).bytes();

async function draw(type: string): Promise<Uint8Array<ArrayBuffer>> {
  const canvas = new OffscreenCanvas(8, 4);
  canvas.getContext('2d')?.fillRect(2, 1, 4, 2);
  return (await canvas.convertToBlob({ type })).bytes();
}

const jpeg = await draw('image/jpeg');
const png = await draw('image/png');
const gif = Uint8Array.from(
  atob('R0lGODlhBAAEAPAAAP8AAAAAACH5BAAAAAAALAAAAAAEAAQAAAIEhI8JBQA7'),
  (sign) => sign.charCodeAt(0),
);
/**
 * The length counts its own two bytes: 17 letters give 19. Only its low byte is written, so
 * content may have up to 253 ASCII letters.
 */
const segment = (marker: number, content: string) =>
  encode(Uint8Array.of(0xff, marker, 0, content.length + 2), content);
const comment = await segment(0xfe, TOLD);
/**
 * Behind the two bytes that open a JPEG, and before the two that close it.
 */
const [start, end] = [2, -2];

test.each([
  ['a comment', await encode(jpeg.slice(0, start), comment, jpeg.slice(start)), jpeg],
  [
    'notes of a maker',
    await encode(jpeg.slice(0, start), await segment(0xe5, TOLD), jpeg.slice(start)),
    jpeg,
  ],
  [
    'a comment behind the picture',
    await encode(jpeg.slice(0, end), comment, jpeg.slice(end)),
    jpeg,
  ],
  ['a second picture behind it', await encode(jpeg, jpeg.slice(0, start), comment, jpeg), jpeg],
  ['a film behind it', await encode(jpeg, `\0\0\0\x19ftyp${TOLD}`), jpeg],
  ['words behind a PNG', await encode(png, TOLD), png],
  [
    'a comment in a GIF',
    await encode(gif.slice(0, -1), Uint8Array.of(0x21, 0xfe, TOLD.length), TOLD, '\0;'),
    gif,
  ],
])('%s is cut out, and the picture stays as it was', (_, photo, plain) => {
  // The second line also demands that the encoder's own output holds nothing that would be
  // removed.
  expect(withoutCameraData(photo, '')).toEqual(plain);
  expect(withoutCameraData(plain, '')).toBe(plain);
});

/** Two by one pixels, in a list of entries: number, type, amount, value or its place. */
function makeTiff(): Uint8Array<ArrayBuffer> {
  // Nothing may overlap: this list takes bytes 8 to 74, the one at 120 ends at 138, the pixels are
  // at 200, and the texts at 208 and 230. Entries 315 and 34853 are the ones to go.
  const entries = [
    [256, 3, 1, 2],
    [257, 3, 1, 1],
    [273, 4, 1, 200],
    [315, 2, TOLD.length, 208],
    [34853, 4, 1, 120],
  ] as const;
  const view = new DataView(new ArrayBuffer(260));
  const bytes = new Uint8Array(view.buffer);
  bytes.set(new TextEncoder().encode('II*\0\x08'));
  const write = (at: number, list: readonly (readonly number[])[]) => {
    view.setUint16(at, list.length, true);
    for (const [place, [tag = 0, type = 0, amount = 0, value = 0]] of list.entries()) {
      const entry = at + 2 + 12 * place;
      view.setUint16(entry, tag, true);
      view.setUint16(entry + 2, type, true);
      view.setUint32(entry + 4, amount, true);
      view.setUint32(entry + 8, value, true);
    }
  };
  write(8, entries);
  write(120, [[29, 2, TOLD.length, 230]]);
  bytes.set(new TextEncoder().encode('pixels'), 200);
  for (const at of [208, 230]) bytes.set(new TextEncoder().encode(TOLD), at);
  return bytes;
}

test('a TIFF keeps what it takes to draw it, where it was', () => {
  const photo = makeTiff();
  const clean = withoutCameraData(photo, 'image/tiff') ?? photo;
  const words = new TextDecoder().decode(clean);
  expect(words).not.toContain('Ada');
  expect(words.indexOf('pixels')).toBe(200);
  // Byte 8 is the low byte of the number of entries: three of five are left.
  expect([clean.length, clean[8]]).toEqual([photo.length, 3]);
  // Three entries of 12 bytes from 10 on end at 46. They came first in the list, so closing the
  // gaps does not move them.
  expect(clean.slice(10, 46)).toEqual(photo.slice(10, 46));
  expect(withoutCameraData(clean, 'image/tiff')).toBe(clean);
  // A raw photo begins likewise, and would be lost.
  expect(withoutCameraData(photo, 'image/x-adobe-dng')).toBeNull();
});

test('photos that were cut off, or lie about their sizes, neither stop the app nor tell a place', async () => {
  const { default: address } = await import('@/testing/photoFromBerlin.heic?url');
  const heic = await (await fetch(address)).bytes();
  const noted = await encode(jpeg.slice(0, start), comment, jpeg.slice(start));
  for (const photo of [noted, makeTiff(), heic]) {
    const type = photo === noted || photo === heic ? '' : 'image/tiff';
    // Steps grow with the length: every length up to 128, then every second one, and steps of 11
    // at 1280.
    for (let length = 0; length < photo.length; length += 1 + (length >> 7)) {
      const clean = withoutCameraData(photo.slice(0, length), type);
      // Null becomes undefined, which decodes to an empty text, so a refused file passes.
      expect(new TextDecoder().decode(clean ?? undefined)).not.toContain('Ada Berg');
    }
    for (let at = 0; at < Math.min(photo.length, 800); at += 1) {
      for (const size of [0, 2 ** 32 - 1]) {
        const hostile = Uint8Array.from(photo);
        // Puts 0 or the largest number over any four bytes, wherever a size or place may be.
        // Nothing is expected of the result; the call just has to return without throwing.
        if (at + 4 <= photo.length) new DataView(hostile.buffer).setUint32(at, size);
        withoutCameraData(hostile, type);
      }
    }
  }
});
