/*
 * Checks how a file gets its type and its address. Recognised first bytes outrank the declared
 * type, and a name counts only by an ending that the table knows. Types that could run scripts in
 * this page are reduced to plain bytes or, for a drawing, put into a data address.
 */
import { expect, test } from 'vitest';
import type { MessageType } from '@/contract/messages';
import { createMediaUrl, mimeForMessageFile, retypeMediaBlob } from './mediaTypes';

const bytes = (...parts: (string | number)[]) =>
  Uint8Array.from(
    parts.flatMap((part) =>
      typeof part === 'string' ? [...part].map((c) => c.charCodeAt(0)) : part,
    ),
  );

// The same four bytes stand twice because the message type alone decides between sound and film.
// FF FE needs its exception: 0xfe & 0xe0 is 0xe0, so the text would otherwise pass as audio/mpeg.
test.each<[string, Uint8Array<ArrayBuffer>, MessageType, string, string]>([
  ['a voice message', bytes(0x1a, 0x45, 0xdf, 0xa3), 'voice', '', 'audio/webm'],
  ['a film', bytes(0x1a, 0x45, 0xdf, 0xa3), 'video', 'video/mp4', 'video/webm'],
  ['a photo called .png', bytes(0xff, 0xd8, 0xff, 0xe0), 'image', 'image/png', 'image/jpeg'],
  ['a photo in the container of films', bytes('....ftypavif'), 'image', '', 'image/avif'],
  ['a text in UTF-16', bytes(0xff, 0xfe, 'h', 0), 'file', 'text/plain', 'text/plain'],
  ['an unknown film', bytes('????'), 'video', '', 'video/webm'],
  ['an unknown file', bytes('????'), 'file', 'application/zip', 'application/zip'],
])(
  '%s is known by its first bytes, else by what is said of it',
  async (_, file, type, said, expected) => {
    expect((await retypeMediaBlob(new Blob([file]), type, said)).type).toBe(expected);
  },
);

test('a name without an ending says nothing', () => {
  expect(mimeForMessageFile({ type: 'voice', fileName: 'note.WEBM' }, null)).toBe('audio/webm');
  // Without a dot the whole name, `img_1`, is looked up as the ending and not found.
  for (const fileName of ['IMG_1', 'IMG.constructor']) {
    expect(mimeForMessageFile({ type: 'image', fileName }, null)).toBe('image/png');
  }
});

// The plus sign keeps `image/anything+xml` out of the harmless pattern, though it begins with
// `image/`.
test.each<[string, MessageType, string]>([
  ['text/html', 'file', 'application/octet-stream'],
  ['application/xhtml+xml', 'file', 'application/octet-stream'],
  ['image/anything+xml', 'image', 'application/octet-stream'],
  ['image/svg+xml', 'file', 'application/octet-stream'],
  ['text/javascript', 'file', 'application/octet-stream'],
  ['image/png', 'image', 'image/png'],
  ['application/pdf', 'file', 'application/pdf'],
])('%s of a message of type %s gets an address as %s', async (type, messageType, expected) => {
  // Fetching the address reads back the type that a browser would open it with.
  const url = await createMediaUrl(new Blob(['x'], { type }), messageType);
  expect((await (await fetch(url)).blob()).type).toBe(expected);
});

test('a drawing that runs scripts has no access to this page', async () => {
  const svg = new Blob(['<svg xmlns="http://www.w3.org/2000/svg"/>'], { type: 'image/svg+xml' });
  expect(await createMediaUrl(svg, 'image')).toMatch(/^data:image\/svg\+xml;base64,/);
});
