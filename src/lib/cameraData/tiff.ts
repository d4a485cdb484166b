import { overwrite, type Range, viewOf } from './pieces';

/*
 * A TIFF is made of lists: how many entries, then for each its number, type, amount, and its value or where that
 * stands; at the end, where the next list is. Exif has the same form.
 */

export const ORIENTATION = 0x0112;
const ENTRY = 12;

/** Which way is up; 1 is as it lies. */
export function readOrientation(exif: Uint8Array): number {
  if (exif.length < 10) return 1;
  const view = viewOf(exif);
  const isLittle = exif[0] === 0x49;
  const list = view.getUint32(4, isLittle);
  for (let at = list + 2; at + ENTRY <= exif.length; at += ENTRY) {
    if (view.getUint16(at, isLittle) !== ORIENTATION) continue;
    const value = view.getUint16(at + 8, isLittle);
    return value <= 8 ? value : 1;
  }
  return 1;
}

/** What it takes to draw the picture. */
const needed = new Set([
  254, 255, 256, 257, 258, 259, 262, 266, 273, 274, 277, 278, 279, 280, 281, 282, 283, 284, 290,
  291, 292, 293, 296, 297, 301, 317, 318, 319, 320, 321, 322, 323, 324, 325, 332, 334, 336, 338,
  339, 340, 341, 347, 512, 513, 514, 515, 517, 518, 519, 520, 521, 529, 530, 531, 532, 34675,
]);
/** Lists of their own: smaller pictures, Exif, the place, and what Exif adds. */
const lists = new Set([330, 34665, 34853, 40965]);
const bytesByType = [1, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8, 4];
/** Of a hostile file, lists could go on for hours. */
const MOST_ENTRIES = 100_000;

/** Places are counted from the start of the file: nothing is cut out, but overwritten. */
export function cleanTiff(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const clean = Uint8Array.from(bytes);
  const view = viewOf(clean);
  const isLittle = clean[0] === 0x49;
  const short = (at: number) => view.getUint16(at, isLittle);
  const long = (at: number) => view.getUint32(at, isLittle);
  const notes: Range[] = [];
  let isClean = true;
  const found = new Map([[long(4), true]]);
  let entries = 0;
  // Lists that are found on the way join.
  for (const [list, isPicture] of found) {
    entries += 1;
    if (list === 0) continue;
    const end = list + 2 + short(list) * ENTRY;
    const kept: Uint8Array[] = [];
    for (let at = list + 2; at < end; at += ENTRY) {
      entries += 1;
      if (entries > MOST_ENTRIES) throw new RangeError('This TIFF has too many entries');
      const amount = long(at + 4);
      const size = (bytesByType[short(at + 2)] ?? 1) * amount;
      const value = size > 4 ? long(at + 8) : at + 8;
      if (isPicture && needed.has(short(at))) {
        kept.push(clean.slice(at, at + ENTRY));
        continue;
      }
      if (lists.has(short(at))) {
        for (let each = 0; each < Math.min(amount, MOST_ENTRIES - entries); each += 1) {
          const other = long(value + 4 * each);
          if (!found.has(other)) found.set(other, false);
        }
      }
      isClean = false;
      if (size > 4) notes.push([value, value + size]);
    }
    const next = long(end);
    if (isPicture && !found.has(next)) found.set(next, true);
    clean.fill(0, list, end + 4);
    view.setUint16(list, kept.length, isLittle);
    kept.forEach((entry, place) => {
      clean.set(entry, list + 2 + place * ENTRY);
    });
    view.setUint32(list + 2 + kept.length * ENTRY, isPicture ? next : 0, isLittle);
  }
  if (isClean) return bytes;
  overwrite(clean, notes);
  return clean;
}
