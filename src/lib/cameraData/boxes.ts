import { type Range, text, viewOf } from './pieces';

export interface Box {
  /** Empty for what is no box. */
  name: string;
  start: number;
  /** Where its content begins, and the box ends. */
  from: number;
  to: number;
}

/** The boxes between two places of a HEIC, AVIF or film, and what is left behind the last one. */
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
  if (at < to) boxes.push({ name: '', start: at, from: at, to });
  return boxes;
}

export const findBox = (boxes: readonly Box[], ...names: string[]) =>
  boxes.find(({ name }) => names.includes(name));

/** Lists of samples begin with their version and how many there are. */
const LIST = 8;

/** Where the samples of a track stand in the film: in pieces, of which each has a number of them. */
function locateSamples(index: Uint8Array, tables: readonly Box[]): Range[] {
  const sizes = findBox(tables, 'stsz');
  const amounts = findBox(tables, 'stsc');
  const places = findBox(tables, 'stco', 'co64');
  if (!sizes || !amounts || !places) return [];
  const view = viewOf(index);
  const isLong = places.name === 'co64';
  const sizeOfAll = view.getUint32(sizes.from + 4);
  let nextSize = sizes.from + 12;
  let amount = amounts.from + LIST;
  const found: Range[] = [];
  const width = isLong ? 8 : 4;
  for (let at = places.from + LIST, piece = 1; at + width <= places.to; at += width, piece += 1) {
    // Each holds for all pieces from its first one on.
    while (amount + 24 <= amounts.to && view.getUint32(amount + 12) <= piece) amount += 12;
    const samples = view.getUint32(amount + 4);
    let size = sizeOfAll * samples;
    const end = sizeOfAll ? 0 : Math.min(sizes.to, nextSize + 4 * samples);
    for (; nextSize < end; nextSize += 4) size += view.getUint32(nextSize);
    const from = isLong ? Number(view.getBigUint64(at)) : view.getUint32(at);
    found.push([from, from + size]);
  }
  return found;
}

const containers = ['trak', 'mdia', 'minf', 'stbl'];
/** Pictures, sound, and the time that is shown with them. In others, cameras write the way that they went. */
const neededTracks = ['vide', 'soun', 'pict', 'auxv', 'tmcd'];

interface FilmNotes {
  /** In the index of the film. */
  boxes: Box[];
  /** In the film itself. */
  samples: Range[];
}

/** What the index of a film tells of its camera, its place or its people, and where there is more of it. */
export function findFilmNotes(
  index: Uint8Array,
  { from, to }: Pick<Box, 'from' | 'to'>,
  notes: FilmNotes = { boxes: [], samples: [] },
): FilmNotes {
  for (const box of readBoxes(index, from, to)) {
    const { name } = box;
    const inside = (...path: string[]) =>
      path.reduce<Box | undefined>(
        (outer, wanted) => outer && findBox(readBoxes(index, outer.from, outer.to), wanted),
        box,
      );
    const handler = name === 'trak' ? inside('mdia', 'hdlr') : undefined;
    if (handler && !neededTracks.includes(text(index, handler.from + 8))) {
      const table = inside('mdia', 'minf', 'stbl');
      const tables = table ? readBoxes(index, table.from, table.to) : [];
      for (const range of locateSamples(index, tables)) notes.samples.push(range);
      notes.boxes.push(box);
    } else if (['udta', 'meta', 'uuid'].includes(name) || name.startsWith('\xa9')) {
      notes.boxes.push(box);
    } else if (containers.includes(name)) findFilmNotes(index, box, notes);
  }
  return notes;
}

/** Frees the places of boxes without moving what follows. */
export function freeBoxes(bytes: Uint8Array, boxes: readonly Box[]): void {
  for (const { start, from, to } of boxes) {
    bytes.set(new TextEncoder().encode('free'), start + 4);
    bytes.fill(0, from, to);
  }
}
