/*
 * Builds tiny films from boxes or elements and compares what withoutVideoNotes returns, mostly
 * byte by byte. Films point into themselves by position, so notes are expected to be replaced by
 * something equally long. The sample tables in here have to agree with the real positions of the
 * content, which is why box sizes are computed and starts are worked out by hand.
 */
import { expect, test } from 'vitest';
import { withoutVideoNotes } from './withoutVideoNotes';

function number(value: number): DataView<ArrayBuffer> {
  const view = new DataView(new ArrayBuffer(4));
  view.setUint32(0, value);
  return view;
}

/**
 * The size in front counts itself and the name, 8 bytes, plus the content; a Blob measures strings
 * and views alike.
 */
const box = (name: string, ...content: BlobPart[]) =>
  new Blob([number(8 + new Blob(content).size), name, ...content]);

const film = (parts: BlobPart[], name: string, type: string) => new File(parts, name, { type });

test('a film leaves without its place, and with all else where it was', async () => {
  const track = box('trak', box('tkhd', 'sizes'), box('udta', 'Berlin'));
  const index = box('moov', box('mvhd', 'length'), track, box('meta', 'GPS N52'));
  const parts = [box('ftyp', 'qt  '), box('mdat', 'pictures'), index, box('uuid', 'Ada'), 'Berg'];
  const taken = film(parts, 'film.mov', 'video/quicktime');
  const sent = await withoutVideoNotes(taken);
  expect([sent.name, sent.type, sent.size]).toEqual(['film.mov', 'video/quicktime', taken.size]);
  // Each replacement is as long as what it replaces. Boxes within moov are renamed to free, while
  // a box at the top keeps its name and loses only its content.
  const overwritten = (await taken.text())
    .replace('udtaBerlin', 'free\0\0\0\0\0\0')
    .replace('metaGPS N52', `free${'\0'.repeat(7)}`)
    .replace('uuidAda', 'uuid\0\0\0')
    .replace('Berg', '\0\0\0\0');
  expect(await sent.text()).toBe(overwritten);
});

test('the way that a camera went is taken out of the film, piece by piece', async () => {
  const header = number(0);
  // ftyp takes 8 + 4 + 4 = 16 bytes and the header of mdat 8, so its content starts at 24.
  const start = 24;
  const samples = box(
    'stbl',
    // Three samples of their own sizes, two in the first piece and one in the second.
    box('stsz', header, header, number(3), number(2), number(3), number(4)),
    box('stsc', header, number(2), ...[1, 2, 1, 2, 1, 1].map(number)),
    box('stco', header, number(2), number(start), number(start + 10)),
  );
  const way = box('trak', box('mdia', box('hdlr', header, header, 'meta'), box('minf', samples)));
  const pictures = box('trak', box('mdia', box('hdlr', header, header, 'vide')));
  // Samples of 2 and 3 bytes cover the first five letters at 24, and the one of 4 bytes starts at
  // 34, behind five letters of another track.
  const content = box('mdat', 'N52E1colorN53!sound');
  const taken = film(
    [box('ftyp', 'isom', header), content, box('moov', pictures, way)],
    'a.mp4',
    'video/mp4',
  );
  const sent = await (await withoutVideoNotes(taken)).text();
  expect(sent).toContain('\0\0\0\0\0color\0\0\0\0sound');
  expect(sent).toContain('vide');
  expect(sent).not.toContain('stco');
});

test('a place noted with each picture of an hour is taken out, and the film can still be read', async () => {
  // Each picture has 43 letters, so the film has 4,300,000 bytes of content. That is more than the
  // 4,194,304 within which changes are joined, so more than one group gets written.
  const [amount, start] = [100_000, 24];
  const picture = 'N52.5200 E13.4050 A!the picture itself. . .';
  const places = new DataView(new ArrayBuffer(4 * amount));
  for (let at = 0; at < amount; at += 1) places.setUint32(4 * at, start + at * picture.length);
  // One size of 20 holds for all samples, so no table of sizes follows; the single stsc entry puts
  // one sample into each piece.
  const samples = box(
    'stbl',
    box('stsz', number(0), number(20), number(amount)),
    box('stsc', number(0), ...[1, 1, 1, 1].map(number)),
    box('stco', number(0), number(amount), places),
  );
  const way = box(
    'trak',
    box('mdia', box('hdlr', number(0), number(0), 'meta'), box('minf', samples)),
  );
  const film = [
    box('ftyp', 'isom', number(0)),
    box('mdat', picture.repeat(amount)),
    box('moov', way),
  ];
  const sent = await withoutVideoNotes(new File(film, 'flight.mp4', { type: 'video/mp4' }));
  const content = await sent.slice(start, start + amount * picture.length).text();
  // Comparing first keeps a failure from printing megabytes of text.
  expect(content === `${'\0'.repeat(20)}the picture itself. . .`.repeat(amount)).toBe(true);
});

test('a film of another kind leaves without tags and titles, and one that nobody can look into as a file', async () => {
  // The length fits into one byte behind its leading bit, so content must stay below 127 bytes:
  // 0xff would mean an unknown length.
  const element = (name: number[], content: BlobPart) =>
    new Blob([Uint8Array.of(...name, 0x80 | new Blob([content]).size), content]);
  const segment = (info: BlobPart, tags: BlobPart) => [
    element([0x1a, 0x45, 0xdf, 0xa3], 'webm'),
    // As a recording, it does not know how long it will be.
    Uint8Array.of(0x18, 0x53, 0x80, 0x67, 0xff),
    element([0x15, 0x49, 0xa9, 0x66], info),
    Uint8Array.of(0x1f, 0x43, 0xb6, 0x75, 0xff),
    element([0xa3], 'pictures'),
    tags,
  ];
  const title = element([0x7b, 0xa9], 'Ada in Berlin');
  const tags = element([0x12, 0x54, 0xc3, 0x67], 'GPS N52');
  const sent = await withoutVideoNotes(film(segment(title, tags), 'a.webm', 'video/webm'));
  // Name and length take two bytes: the title of 2 + 1 + 13 = 16 leaves 14, and the tags of 4 + 1
  // + 7 = 12 leave 10.
  const empty = (length: number) =>
    new Blob([Uint8Array.of(0xec, 0x80 | length), '\0'.repeat(length)]);
  const expected = film(segment(empty(14), empty(10)), 'a.webm', 'video/webm');
  expect(await sent.bytes()).toEqual(await expected.bytes());
  expect(await withoutVideoNotes(sent)).toBe(sent);

  // The second four letters are no known box name, so the film is passed on under its name but
  // without a type.
  const old = film(['RIFF....AVI Ada'], 'old.avi', 'video/x-msvideo');
  const { name, type } = await withoutVideoNotes(old);
  expect([name, type]).toEqual(['old.avi', '']);
});
