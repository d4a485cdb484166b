/*
 * Takes notes out of a HEIC picture while its bytes stay where they are, since the file points to
 * its parts by position. Ranges come from three places: items whose ids are listed as Exif or XMP,
 * boxes whose names are not expected, and samples of a film inside. The ids must be known before
 * their places can be looked up. Only then is a copy made and overwritten with zeros; with nothing
 * found, the caller gets its own array back.
 */
import { type Box, findBox, findFilmNotes, freeBoxes, readBoxes } from './boxes';
import { overwrite, type Range, text, viewOf } from './pieces';

/** The ids of what is no picture: Exif, and XMP among the texts. */
function findNotes(bytes: Uint8Array, list: Box): Set<number> {
  const view = viewOf(bytes);
  // Any version but 0 counts its entries in four bytes instead of two, so the first entry begins
  // at 4 + 4 = 8 and not at 4 + 2 = 6.
  const isLong = bytes[list.from] !== 0;
  const notes = new Set<number>();
  for (const { name, from } of readBoxes(bytes, list.from + (isLong ? 8 : 6), list.to)) {
    const version = bytes[from] ?? 0;
    if (name !== 'infe' || version < 2) continue;
    const hasLongId = version > 2;
    // Version and flags take four bytes, the id two or four, and a protection index two: the type
    // is at 4 + 2 + 2 = 8, or at 10 with a long id.
    const type = text(bytes, from + (hasLongId ? 10 : 8));
    if (type !== 'Exif' && type !== 'mime') continue;
    notes.add(hasLongId ? view.getUint32(from + 4) : view.getUint16(from + 4));
  }
  return notes;
}

/** Where the items with these ids stand. */
function locate(
  bytes: Uint8Array,
  places: Box,
  ids: ReadonlySet<number>,
  ownData: Box | undefined,
): Range[] {
  const view = viewOf(bytes);
  let at = places.from;
  // Moves on by the size and returns the number just passed, so fields must be read in file order,
  // even those nobody uses. Past the end, the view throws, which ends the loops over a damaged
  // table.
  const read = (size: number) => {
    at += size;
    if (size === 0) return 0;
    if (size === 2) return view.getUint16(at - 2);
    return size === 4 ? view.getUint32(at - 4) : Number(view.getBigUint64(at - 8));
  };
  const version = read(4) >>> 24;
  const sizes = read(2);
  // Four bits each: 0x4440 gives 4 bytes for a place, 4 for a length, 4 for a base and 0 for an
  // index.
  const [ofPlace, ofLength, ofBase] = [sizes >> 12, (sizes >> 8) & 15, (sizes >> 4) & 15];
  const ofIndex = version > 0 ? sizes & 15 : 0;
  // Such pieces would not move the reading position, so up to 65,535 of them for each item would
  // be counted through without ever meeting the end.
  const isWithoutPieces = ofIndex + ofPlace + ofLength === 0;
  const found: Range[] = [];
  for (let left = read(version < 2 ? 2 : 4); left > 0; left -= 1) {
    const id = read(version < 2 ? 2 : 4);
    // Method 1 counts from the content of the idat box instead of the start of the file. Version 0
    // has no such field, and then nothing may be read here.
    const isInOwnData = version > 0 && (read(2) & 15) === 1;
    read(2);
    const base = read(ofBase) + (isInOwnData ? (ownData?.from ?? 0) : 0);
    const pieces = read(2);
    for (let piece = 0; piece < pieces && !isWithoutPieces; piece += 1) {
      read(ofIndex);
      const from = base + read(ofPlace);
      const to = from + read(ofLength);
      if (ids.has(id)) found.push([from, to]);
    }
  }
  return found;
}

/** Other boxes hold the film of a moving photo, or what a maker adds. */
const ofTheFile = ['ftyp', 'meta', 'mdat', 'moov'];
const ofThePicture = 'hdlr dinf pitm iinf iloc iref iprp idat grpl ipro'.split(' ');
/** Words about a picture, among its sizes and colours. */
const wordsInProperties = ['udes', 'uuid'];

/** Places are counted from the start of the file: nothing is cut out, but overwritten. */
export function cleanHeic(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const boxes = readBoxes(bytes, 0, bytes.length);
  const inside = (outer: Box | undefined, offset = 0) =>
    outer ? readBoxes(bytes, outer.from + offset, outer.to) : [];
  // The content of meta starts with four bytes of version and flags, before its first box.
  const parts = inside(findBox(boxes, 'meta'), 4);
  const [list, places] = [findBox(parts, 'iinf'), findBox(parts, 'iloc')];
  const properties = inside(findBox(inside(findBox(parts, 'iprp')), 'ipco'));
  const others = [
    ...boxes.filter(({ name }) => !ofTheFile.includes(name)),
    ...parts.filter(({ name }) => !ofThePicture.includes(name)),
    ...properties.filter(({ name }) => wordsInProperties.includes(name)),
  ];
  const index = findBox(boxes, 'moov');
  const film = index && findFilmNotes(bytes, index);
  // withoutCameraData catches this and answers null.
  if (!list || !places) throw new RangeError('This picture does not say where its parts are');
  const notes = [
    ...locate(bytes, places, findNotes(bytes, list), findBox(parts, 'idat')),
    ...others.map(({ from, to }): Range => [from, to]),
    ...(film?.samples ?? []),
  ];
  if (notes.length === 0 && !film?.boxes.length) return bytes;
  const clean = Uint8Array.from(bytes);
  overwrite(clean, notes);
  freeBoxes(clean, film?.boxes ?? []);
  return clean;
}
