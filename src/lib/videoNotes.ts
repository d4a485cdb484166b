import { readBoxes } from './cameraData';

/** More than films of hours have. */
const LONGEST_INDEX = 64 * 1024 * 1024;

/** Overwrites what phones add to the index of a film: the place, the owner's name, the device. */
function overwriteNotes(bytes: Uint8Array, from: number, to: number): boolean {
  let hasNotes = false;
  for (const box of readBoxes(bytes, from, to)) {
    if (box.name === 'trak') hasNotes = overwriteNotes(bytes, box.from, box.to) || hasNotes;
    if (box.name !== 'udta' && box.name !== 'meta') continue;
    hasNotes = true;
    bytes.set(new TextEncoder().encode('free'), box.start + 4);
    bytes.fill(0, box.from, box.to);
  }
  return hasNotes;
}

/** An MP4 or QuickTime film that does not tell where it was taken. Picture and sound stay as they are. */
export async function withoutVideoNotes(video: File): Promise<File> {
  const { name, type, lastModified, size } = video;
  for (let at = 0; at + 16 <= size; ) {
    const [box] = readBoxes(
      new Uint8Array(await video.slice(at, at + 16).arrayBuffer()),
      0,
      Infinity,
    );
    if (box === undefined) return video;
    const end = at + box.to;
    if (box.name === 'moov' && box.to <= LONGEST_INDEX) {
      const index = new Uint8Array(await video.slice(at, end).arrayBuffer());
      if (!overwriteNotes(index, box.from, index.length)) return video;
      return new File([video.slice(0, at), index, video.slice(end)], name, { type, lastModified });
    }
    at = end;
  }
  return video;
}
