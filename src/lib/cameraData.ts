/*
 * Cameras and programs write into a photo what they know: the place, their own number, names. Here that is taken out of
 * files that are sent as they are. The picture itself stays untouched.
 */

const text = (bytes: Uint8Array, from: number, length = 4) =>
  String.fromCharCode(...bytes.subarray(from, from + length));

const viewOf = (bytes: Uint8Array) =>
  new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

function join(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const joined = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const part of parts) {
    joined.set(part, at);
    at += part.length;
  }
  return joined;
}

const ORIENTATION = 0x0112;

/** Which way is up, by the Exif behind its name; 1 is as it lies. */
function readOrientation(exif: Uint8Array): number {
  if (exif.length < 10) return 1;
  const view = viewOf(exif);
  const isLittle = text(exif, 0, 2) === 'II';
  const list = view.getUint32(4, isLittle);
  for (let at = list + 2; at + 12 <= exif.length; at += 12) {
    if (view.getUint16(at, isLittle) === ORIENTATION) return view.getUint16(at + 8, isLittle);
  }
  return 1;
}

const EXIF_OR_XMP = 0xe1;
/** What editors add. */
const RESOURCES = 0xed;
const START_OF_SCAN = 0xda;

/** A segment of a JPEG that says nothing else: length, name, byte order, one entry of one short number. */
function onlyOrientation(value: number): Uint8Array {
  const segment = new TextEncoder().encode(`\0\0\0\x22Exif\0\0MM\0\x2a${'\0'.repeat(22)}`);
  const view = viewOf(segment);
  view.setUint16(0, 0xff00 | EXIF_OR_XMP);
  view.setUint32(14, 8);
  view.setUint16(18, 1);
  view.setUint16(20, ORIENTATION);
  view.setUint16(22, 3);
  view.setUint32(24, 1);
  view.setUint16(28, value);
  return segment;
}

export const isJpeg = (bytes: Uint8Array) => text(bytes, 0, 2) === '\xff\xd8';

/** Walks the segments of a JPEG, which begin with a marker and their length. */
function cleanJpeg(bytes: Uint8Array): Uint8Array<ArrayBuffer> | null {
  const view = viewOf(bytes);
  const kept = [bytes.subarray(0, 2)];
  let isClean = true;
  let at = 2;
  while (at + 4 <= bytes.length && bytes[at] === 0xff && bytes[at + 1] !== START_OF_SCAN) {
    const marker = bytes[at + 1];
    // Any number of these may stand before a marker.
    if (marker === 0xff) {
      at += 1;
      continue;
    }
    const end = at + 2 + view.getUint16(at + 2);
    if (marker === EXIF_OR_XMP || marker === RESOURCES) {
      isClean = false;
      const isExif = text(bytes, at + 4) === 'Exif';
      const orientation = isExif ? readOrientation(bytes.subarray(at + 10, end)) : 1;
      if (orientation > 1 && orientation <= 8) kept.push(onlyOrientation(orientation));
    } else kept.push(bytes.subarray(at, end));
    at = end;
  }
  return isClean ? null : join([...kept, bytes.subarray(at)]);
}

interface Part {
  name: string;
  bytes: Uint8Array;
}

/** The parts of a PNG or WebP behind its signature. What is damaged stays in one piece. */
function splitParts(bytes: Uint8Array, isPng: boolean): Part[] {
  const view = viewOf(bytes);
  const parts: Part[] = [];
  let at = isPng ? 8 : 12;
  while (at + 8 <= bytes.length) {
    const size = view.getUint32(at + (isPng ? 0 : 4), !isPng);
    const end = at + (isPng ? size + 12 : size + 8 + (size % 2));
    parts.push({ name: text(bytes, at + (isPng ? 4 : 0)), bytes: bytes.subarray(at, end) });
    at = end;
  }
  if (at < bytes.length) parts.push({ name: '', bytes: bytes.subarray(at) });
  return parts;
}

const toldInPng = ['eXIf', 'tEXt', 'zTXt', 'iTXt'];
const toldInWebp = ['EXIF', 'XMP '];
const FLAGS_OF_WEBP = 8;
const HAS_EXIF_OR_XMP = 0b1100;

function cleanPng(bytes: Uint8Array): Uint8Array<ArrayBuffer> | null {
  const parts = splitParts(bytes, true);
  const kept = parts.filter(({ name }) => !toldInPng.includes(name));
  if (kept.length === parts.length) return null;
  return join([bytes.subarray(0, 8), ...kept.map((part) => part.bytes)]);
}

function cleanWebp(bytes: Uint8Array): Uint8Array<ArrayBuffer> | null {
  const parts = splitParts(bytes, false);
  const kept = parts.filter(({ name }) => !toldInWebp.includes(name));
  if (kept.length === parts.length) return null;
  const clean = join([bytes.subarray(0, 12), ...kept.map((part) => part.bytes)]);
  viewOf(clean).setUint32(4, clean.length - 8, true);
  const flags = 12 + FLAGS_OF_WEBP;
  if (text(clean, 12) === 'VP8X') clean[flags] = (clean[flags] ?? 0) & ~HAS_EXIF_OR_XMP;
  return clean;
}

interface Box {
  name: string;
  start: number;
  /** Where its content begins, and the box ends. */
  from: number;
  to: number;
}

/** The boxes between two places of a HEIC, AVIF or film. */
export function readBoxes(bytes: Uint8Array, from: number, to: number): Box[] {
  const view = viewOf(bytes);
  const boxes: Box[] = [];
  let at = from;
  while (at + 8 <= Math.min(to, bytes.length)) {
    const short = view.getUint32(at);
    const isLong = short === 1 && at + 16 <= bytes.length;
    const size = isLong ? Number(view.getBigUint64(at + 8)) : short || to - at;
    const header = isLong ? 16 : 8;
    if (size < header) break;
    const end = Math.min(to, at + size);
    boxes.push({ name: text(bytes, at + 4), start: at, from: at + header, to: end });
    at = end;
  }
  return boxes;
}

/** The ids of what is no picture: Exif, and XMP among the texts. */
function findNotes(bytes: Uint8Array, list: Box): Set<number> {
  const view = viewOf(bytes);
  const isLong = bytes[list.from] !== 0;
  const notes = new Set<number>();
  for (const { name, from } of readBoxes(bytes, list.from + (isLong ? 8 : 6), list.to)) {
    const version = bytes[from] ?? 0;
    if (name !== 'infe' || version < 2) continue;
    const hasLongId = version > 2;
    const type = text(bytes, from + (hasLongId ? 10 : 8));
    if (type !== 'Exif' && type !== 'mime') continue;
    notes.add(hasLongId ? view.getUint32(from + 4) : view.getUint16(from + 4));
  }
  return notes;
}

/** Where the items with these ids stand: pairs of places in the file. */
function locate(
  bytes: Uint8Array,
  places: Box,
  ids: ReadonlySet<number>,
  ownData: Box | undefined,
): [number, number][] {
  const view = viewOf(bytes);
  let at = places.from;
  const read = (size: number) => {
    at += size;
    if (size === 0) return 0;
    if (size === 2) return view.getUint16(at - 2);
    return size === 4 ? view.getUint32(at - 4) : Number(view.getBigUint64(at - 8));
  };
  const version = read(4) >>> 24;
  const sizes = read(2);
  const [ofPlace, ofLength, ofBase] = [sizes >> 12, (sizes >> 8) & 15, (sizes >> 4) & 15];
  const ofIndex = version > 0 ? sizes & 15 : 0;
  const found: [number, number][] = [];
  for (let left = read(version < 2 ? 2 : 4); left > 0; left -= 1) {
    const id = read(version < 2 ? 2 : 4);
    const isInOwnData = version > 0 && (read(2) & 15) === 1;
    read(2);
    const base = read(ofBase) + (isInOwnData ? (ownData?.from ?? 0) : 0);
    for (let pieces = read(2); pieces > 0; pieces -= 1) {
      read(ofIndex);
      const from = base + read(ofPlace);
      const to = from + read(ofLength);
      if (ids.has(id)) found.push([from, to]);
    }
  }
  return found;
}

/** Other boxes hold the film of a moving photo, or what a maker adds. */
const ofThePicture = ['ftyp', 'meta', 'mdat', 'moov', 'free', 'skip'];

/** Places are counted from the start of the file: nothing is cut out, but overwritten. */
function cleanHeic(bytes: Uint8Array): Uint8Array<ArrayBuffer> | null {
  const boxes = readBoxes(bytes, 0, bytes.length);
  const meta = boxes.find(({ name }) => name === 'meta');
  const parts = meta ? readBoxes(bytes, meta.from + 4, meta.to) : [];
  const part = (wanted: string) => parts.find(({ name }) => name === wanted);
  const [list, places] = [part('iinf'), part('iloc')];
  const notes = list && places ? locate(bytes, places, findNotes(bytes, list), part('idat')) : [];
  const others = boxes
    .filter(({ name }) => !ofThePicture.includes(name))
    .map(({ from, to }): [number, number] => [from, to]);
  if (notes.length + others.length === 0) return null;
  const clean = Uint8Array.from(bytes);
  for (const [from, to] of [...notes, ...others]) clean.fill(0, from, to);
  return clean;
}

/** The photo without what a camera knows; null when there is nothing of it. */
export function withoutCameraData(bytes: Uint8Array): Uint8Array<ArrayBuffer> | null {
  if (isJpeg(bytes)) return cleanJpeg(bytes);
  if (text(bytes, 0) === '\x89PNG') return cleanPng(bytes);
  if (text(bytes, 0) === 'RIFF' && text(bytes, 8) === 'WEBP') return cleanWebp(bytes);
  return text(bytes, 4) === 'ftyp' ? cleanHeic(bytes) : null;
}

/** Whether a PNG lies on its side without its Exif. Browsers ask no other of these formats. */
export function isTurnedByExif(bytes: Uint8Array): boolean {
  if (text(bytes, 0) !== '\x89PNG') return false;
  const exif = splitParts(bytes, true).find(({ name }) => name === 'eXIf');
  return exif !== undefined && readOrientation(exif.bytes.subarray(8, -4)) > 1;
}
