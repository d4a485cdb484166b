import { joinRest, text, viewOf } from './pieces';
import { ORIENTATION, readOrientation } from './tiff';

const START = 0xd8;
const END = 0xd9;
const START_OF_SCAN = 0xda;
const EXIF = 0xe1;
const COMMENT = 0xfe;

/** Of what programs add, these belong to the picture. All else tells of its camera, its place or its people. */
const neededAdditions: Readonly<Record<number, string>> = {
  224: 'JFIF',
  226: 'ICC_PROFILE',
  238: 'Adobe',
};

function isNeeded(bytes: Uint8Array, marker: number, content: number): boolean {
  if (marker < 0xe0 || (marker > 0xef && marker !== COMMENT)) return true;
  const name = neededAdditions[marker];
  return name !== undefined && text(bytes, content, name.length) === name;
}

/** A segment that says nothing else: length, name, byte order, one entry of one short number. */
function onlyOrientation(value: number): Uint8Array<ArrayBuffer> {
  const segment = new TextEncoder().encode(`\0\0\0\x22Exif\0\0MM\0\x2a${'\0'.repeat(22)}`);
  const view = viewOf(segment);
  view.setUint16(0, 0xff00 | EXIF);
  view.setUint32(14, 8);
  view.setUint16(18, 1);
  view.setUint16(20, ORIENTATION);
  view.setUint16(22, 3);
  view.setUint32(24, 1);
  view.setUint16(28, value);
  return segment;
}

/** Where the next segment begins. Signs that stand within the picture are passed over, and so is what fills up. */
function findMarker(bytes: Uint8Array, from: number): number {
  for (let at = bytes.indexOf(0xff, from); at >= 0; at = bytes.indexOf(0xff, at + 1)) {
    const marker = bytes[at + 1] ?? 0;
    const isWithoutContent = marker < 0x02 || (marker >= 0xd0 && marker <= 0xd7);
    if (marker !== 0xff && !isWithoutContent) return at;
  }
  return bytes.length;
}

/** Goes from segment to segment up to the end of the first picture: behind it, phones put a film, or more pictures. */
export function cleanJpeg(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const view = viewOf(bytes);
  const rest = [bytes.subarray(0, 2)];
  let isInPicture = false;
  for (let at = 2; at < bytes.length; ) {
    const next = findMarker(bytes, at);
    // Elsewhere, what is no segment is skipped by everybody who draws it.
    if (isInPicture) rest.push(bytes.subarray(at, next));
    const marker = bytes[next + 1];
    if (marker === undefined || marker === START) break;
    if (marker === END) {
      rest.push(bytes.subarray(next, next + 2));
      break;
    }
    const content = next + 4;
    at = content <= bytes.length ? Math.max(content, next + 2 + view.getUint16(next + 2)) : content;
    if (isNeeded(bytes, marker, content)) rest.push(bytes.subarray(next, at));
    else if (marker === EXIF && text(bytes, content) === 'Exif') {
      const orientation = readOrientation(bytes.subarray(content + 6, at));
      if (orientation > 1) rest.push(onlyOrientation(orientation));
    }
    isInPicture = marker === START_OF_SCAN;
  }
  return joinRest(bytes, rest);
}
