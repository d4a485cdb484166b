/*
 * Sends files made on the spot through `downscaleImage` and its worker, with the canvases, image
 * decoding and storage of a real browser. What comes back is the very same `File`, a redrawn JPEG
 * with a new ending, or a new file under the old name that has lost its camera notes or its type.
 * Sizes in bytes help to decide which, so the tests steer them with noise, plain pictures and the
 * quality.
 */
import { expect, test, vi } from 'vitest';
import { hugePicture } from '@/testing/hugePicture';
import { downscaleImage } from './downscaleImage';

/** Noise compresses badly, one colour well: that decides whether a JPEG saves anything. */
async function picture(width: number, height: number, type: string, noisy = true): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (context === null) throw new Error('No canvas');
  const pixels = context.createImageData(width, height);
  // Without noise the pixels stay transparent black; with it their alpha is random as well.
  if (noisy) for (let i = 0; i < pixels.data.length; i += 1) pixels.data[i] = Math.random() * 256;
  context.putImageData(pixels, 0, 0);
  return new File([await canvas.convertToBlob({ type, quality: 1 })], 'photo.large.png', { type });
}

// The tighter bound scales both sides: 90 / 300 = 0.3 wins over 300 / 400 = 0.75 and gives 120 by
// 90. The scale ends at 1, so 4000 enlarges nothing.
test.each([
  [{ maxW: 320 }, [320, 240]],
  [{ maxW: 300, maxH: 90 }, [120, 90]],
  [{ maxW: 4000 }, [400, 300]],
])('a photo of 400 by 300 within %o becomes %o', async (options, expected) => {
  const smaller = await downscaleImage(await picture(400, 300, 'image/png'), options);
  const { width, height } = await createImageBitmap(smaller);
  expect([width, height]).toEqual(expected);
  expect([smaller.name, smaller.type]).toEqual(['photo.large.jpg', 'image/jpeg']);
});

test('what cannot be made smaller, or would stop moving, comes back as it was', async () => {
  const animated = new Uint8Array(64);
  animated.set(new TextEncoder().encode('RIFF....WEBPANIM'));
  // The length of the chunk: 12 bytes before it, 8 for its name and length, and 44 of content fill
  // the 64 exactly.
  animated[16] = 44;
  const untouched = [
    await picture(4, 4, 'image/png', false),
    new File([animated], 'dance.webp', { type: 'image/webp' }),
    new File(['GIF89a'], 'dance.gif', { type: 'image/gif' }),
    new File(['words'], 'words.txt', { type: 'text/plain' }),
  ];
  for (const file of untouched) expect(await downscaleImage(file, { maxW: 2 })).toBe(file);
});

test('a drawing with too many pixels is made smaller, though that makes a larger file', async () => {
  const logo = new File([await hugePicture(2100)], 'logo.png', { type: 'image/png' });
  // Above 4 · 640 · 640 = 1,638,400 pixels the redrawn picture is taken, whatever it weighs.
  const face = await downscaleImage(logo, { maxW: 640, maxH: 640 });
  expect((await createImageBitmap(face)).width).toBe(640);
  expect(face.size).toBeGreaterThan(logo.size);
});

test('what is called a photo and is none goes as any other file', async () => {
  const broken = new File(['not an image'], 'broken.png', { type: 'image/png' });
  const sent = await downscaleImage(broken, { maxW: 2 });
  // The worker answers with a `Blob` that has no type, and only a JPEG gets another ending.
  expect([sent.name, sent.type, await sent.text()]).toEqual(['broken.png', '', 'not an image']);
});

test('what was transparent turns white, as the page behind it mostly is', async () => {
  const canvas = new OffscreenCanvas(300, 200);
  const context = canvas.getContext('2d');
  // Noise in the right half makes the PNG heavy enough for the JPEG to be taken.
  context?.drawImage(await createImageBitmap(await picture(150, 200, 'image/png')), 150, 0);
  const logo = new File([await canvas.convertToBlob()], 'logo.png', { type: 'image/png' });
  const smaller = await downscaleImage(logo, { maxW: 300 });
  expect(smaller.type).toBe('image/jpeg');
  context?.drawImage(await createImageBitmap(smaller), 0, 0);
  // This point is 100 pixels away from the noise, too far for a JPEG block to carry any of it
  // over.
  expect(context?.getImageData(50, 100, 1, 1).data).toEqual(
    Uint8ClampedArray.of(255, 255, 255, 255),
  );
});

test('a photo leaves without the place where it was taken, though that makes it no smaller', async () => {
  const bytes = new Uint8Array(await (await picture(4, 4, 'image/jpeg', false)).arrayBuffer());
  // The length 14 counts its own two bytes and twelve of content, so the cut at 16 drops the last
  // digit of the text.
  const exif = [0xff, 0xe1, 0, 14, ...new TextEncoder().encode('Exif\0\0GPS N52')].slice(0, 16);
  // Behind the JFIF segment, where some cameras put it.
  const at = 4 + (bytes[4] ?? 0) * 256 + (bytes[5] ?? 0);
  // The first segment's length counts from byte 4: if it is 16, the new segment goes in at 20.
  const photo = new File(
    [bytes.slice(0, at), new Uint8Array(exif), bytes.slice(at)],
    'photo.jpeg',
    {
      type: 'image/jpeg',
    },
  );
  const sent = await downscaleImage(photo, { maxW: 100, quality: 1 });
  expect(await photo.text()).toContain('GPS');
  expect(await sent.text()).not.toContain('GPS');
  const plain = new File([bytes], 'photo.jpeg', { type: 'image/jpeg' });
  // With nothing to remove, only a strictly smaller JPEG would replace the file, and at the same
  // quality there is none.
  expect(await downscaleImage(plain, { maxW: 100, quality: 1 })).toBe(plain);
});

// The last column is how many bytes are cut from the end. For 0, `-missing || undefined` keeps
// them all, where `slice(2, -0)` would be empty.
test.each([
  ['is called a PNG', 'image/png', 0],
  ['was cut off on its way', 'image/jpeg', 9],
])('a photo that %s still knows which way is up, and no place', async (_, type, missing) => {
  // Quality 0 here and 1 below make the redrawn JPEG the heavier one, so it cannot be chosen for
  // saving bytes.
  const small = await downscaleImage(await picture(60, 40, 'image/png'), { maxW: 60, quality: 0 });
  const bytes = new Uint8Array(await small.arrayBuffer());
  const turned = [0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0];
  const exif = ['Exif\0\0MM\0*\0\0', new Uint8Array(turned), 'GPS N52'];
  // The length counts its own two bytes too: 12 + 16 + 7 + 2 = 37, which fits into the lower byte.
  const size = new Blob(exif).size + 2;
  // A marker may be filled up with more of its first sign.
  const photo = new File(
    [
      bytes.slice(0, 2),
      new Uint8Array([0xff, 0xff, 0xff, 0xe1, 0, size]),
      ...exif,
      bytes.slice(2, -missing || undefined),
    ],
    'photo',
    { type },
  );
  const sent = await downscaleImage(photo, { maxW: 100, quality: 1 });
  expect(await sent.text()).not.toContain('GPS');
  const image = new Image();
  image.src = URL.createObjectURL(sent);
  // The sides are 0 until the image has loaded, hence the waiting. They are swapped because the
  // notes say that the picture lies on its side.
  await vi.waitFor(() => expect([image.naturalWidth, image.naturalHeight]).toEqual([40, 60]));
});

/** A name and a length, in the order of the format; a PNG has a checksum at the end. */
function part(name: string, content: string, isPng: boolean): BlobPart[] {
  const size = new DataView(new ArrayBuffer(4));
  // A PNG writes the high byte first, a WebP the low one.
  size.setUint32(0, content.length, !isPng);
  return isPng ? [size, name, content, '????'] : [name, size, content];
}

// In a PNG the notes go behind the signature of 8 bytes and the header chunk of 25. Infinity puts
// them at the end of the WebP: the first slice takes everything, the second nothing.
test.each([
  ['image/png', ['eXIf', 'tEXt', 'iTXt'], 8 + 25],
  ['image/webp', ['EXIF', 'XMP '], Number.POSITIVE_INFINITY],
])('%s that stays as it is leaves without what the camera knows', async (type, names, at) => {
  const plain = new Uint8Array(await (await picture(4, 4, type, false)).arrayBuffer());
  const notes = names.flatMap((name) => part(name, 'GPS N52 ', type === 'image/png'));
  const photo = new File([plain.slice(0, at), ...notes, plain.slice(at)], 'photo', { type });
  const sent = await downscaleImage(photo, { maxW: 4 });
  expect(new Uint8Array(await sent.arrayBuffer())).toEqual(plain);
  expect([sent.name, sent.type]).toEqual(['photo', type]);
});

test('a HEIC that this browser cannot read tells no place either, and stays whole', async () => {
  const { default: address } = await import('@/testing/photoFromBerlin.heic?url');
  const bytes = await (await fetch(address)).arrayBuffer();
  const told = /Ada Berg|SN12345|Berlin/;
  expect(new TextDecoder().decode(bytes)).toMatch(told);
  const photo = new File([bytes], 'photo.heic', { type: 'image/heic' });
  const sent = await downscaleImage(photo, { maxW: 4 });
  // The size must not change, since a HEIC refers to its parts by their place in the file: the
  // texts may be overwritten, but not cut out.
  expect([sent.name, sent.type, sent.size]).toEqual(['photo.heic', 'image/heic', photo.size]);
  expect(await sent.text()).not.toMatch(told);
});

test('a photo that is gone by now fails, and keeps nobody waiting', async () => {
  const root = await navigator.storage.getDirectory();
  const handle = await root.getFileHandle('photo.png', { create: true });
  const writer = await handle.createWritable();
  await writer.write(await picture(4, 4, 'image/png'));
  await writer.close();
  // Such a `File` only points to the stored bytes, so removing the entry makes a later read fail.
  const photo = new File([await handle.getFile()], 'photo.png', { type: 'image/png' });
  await root.removeEntry('photo.png');
  // The worker cannot read the bytes and passes the error to `reportError`; no message would ever
  // come to settle the promise.
  await expect(downscaleImage(photo, { maxW: 4 })).rejects.toThrow();
});
