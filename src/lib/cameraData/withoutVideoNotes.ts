import { findFilmNotes, freeBoxes, readBoxes } from './boxes';
import { emptyElement, findMatroskaNotes } from './matroska';
import { text } from './pieces';
import { type ReadBytes, reader } from './readBytes';

/** What stands there instead; without it, nothing. */
type Change = readonly [from: number, to: number, instead?: Uint8Array<ArrayBuffer>];

/** All others are of makers, or have words. */
const ofTheFilm = 'ftyp styp moov mdat moof mfra sidx ssix wide pdin prft'.split(' ');

async function cleanBoxes(read: ReadBytes, size: number): Promise<Change[]> {
  const changes: Change[] = [];
  for (let at = 0; at < size; ) {
    const [box] = readBoxes(await read(at, 16), 0, size - at);
    if (box === undefined) break;
    const { name, from, to } = box;
    if (name === 'moov') {
      const index = await read(at, to);
      const { boxes, samples } = findFilmNotes(index, { from, to: index.length });
      freeBoxes(index, boxes);
      if (boxes.length > 0) changes.push([at, at + index.length, index]);
      for (const range of samples) changes.push(range);
    } else if (!ofTheFilm.includes(name) && to > from) changes.push([at + from, at + to]);
    at += to;
  }
  return changes;
}

async function cleanElements(read: ReadBytes, size: number): Promise<Change[]> {
  const notes = await findMatroskaNotes(read, size);
  return notes.map(([from, to]) => [from, to, emptyElement(to - from)]);
}

async function findCleaner(read: ReadBytes) {
  const start = text(await read(0, 8), 0, 8);
  if (start.startsWith('\x1a\x45\xdf\xa3')) return cleanElements;
  return [...ofTheFilm, 'free', 'skip'].includes(start.slice(4)) ? cleanBoxes : null;
}

/** In bytes. What is changed within them becomes one part: a film of a hundred thousand would take minutes to read. */
const CLOSE = 2 ** 22;

async function apply(changes: readonly Change[], video: File): Promise<Blob[]> {
  const groups: Change[][] = [];
  for (const change of changes.toSorted((one, other) => one[0] - other[0])) {
    const group = groups.at(-1);
    if (group?.[0] && change[0] - group[0][0] < CLOSE) group.push(change);
    else groups.push([change]);
  }
  const parts: Blob[] = [];
  let done = 0;
  for (const group of groups) {
    const start = Math.max(done, group[0]?.[0] ?? 0);
    const last = group.reduce((end, [, to]) => Math.max(end, to), start);
    const end = Math.min(last, video.size);
    if (end <= start) continue;
    const bytes = new Uint8Array(await video.slice(start, end).arrayBuffer());
    let at = start;
    for (const [from, to, instead] of group) {
      const next = Math.max(at, from);
      // A hostile film may name the same place again and again.
      if (to <= next) continue;
      if (instead) bytes.set(instead.subarray(next - from), next - start);
      else bytes.fill(0, next - start, to - start);
      at = to;
    }
    parts.push(video.slice(done, start), new Blob([bytes]));
    done = end;
  }
  return [...parts, video.slice(done)];
}

/**
 * A film that does not tell where it was taken, by which camera or by whom. Picture and sound stay as they are. What
 * nobody can tell that of goes as any other file.
 */
export async function withoutVideoNotes(video: File): Promise<File> {
  const { name, type, lastModified, size } = video;
  const read = reader(video);
  const clean = await findCleaner(read);
  const changes = clean && (await clean(read, size).catch(() => null));
  if (changes === null) return new File([video], name, { lastModified });
  if (changes.length === 0) return video;
  return new File(await apply(changes, video), name, { type, lastModified });
}
