/*
 * Builds a tiny film of nested boxes and checks that its notes are blanked in place, with name,
 * type and size kept.
 */
import { expect, test } from 'vitest';
import { withoutVideoNotes } from './videoNotes';

/**
 * The size counts its own eight bytes of header: box('udta', 'Berlin') begins with 8 + 6 = 14.
 */
function box(name: string, ...content: BlobPart[]): Blob {
  const size = new DataView(new ArrayBuffer(4));
  size.setUint32(0, 8 + new Blob(content).size);
  return new Blob([size, name, ...content]);
}

test('a film leaves without its place, and with all else where it was', async () => {
  const track = box('trak', box('tkhd', 'sizes'), box('udta', 'Berlin'));
  const index = box('moov', box('mvhd', 'length'), track, box('meta', 'GPS N52'));
  const parts = [box('ftyp', 'qt  '), box('mdat', 'pictures'), index, box('free')];
  const film = new File(parts, 'film.mov', { type: 'video/quicktime' });
  const sent = await withoutVideoNotes(film);
  expect([sent.name, sent.type, sent.size]).toEqual(['film.mov', 'video/quicktime', film.size]);
  const overwritten = (await film.text())
    .replace('udtaBerlin', 'free\0\0\0\0\0\0')
    .replace('metaGPS N52', `free${'\0'.repeat(7)}`);
  expect(await sent.text()).toBe(overwritten);
  // The blanked boxes are now called "free", so a second pass finds nothing and returns the same
  // File.
  expect(await withoutVideoNotes(sent)).toBe(sent);
});
