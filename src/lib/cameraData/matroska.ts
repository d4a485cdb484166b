import type { Range } from './pieces';
import type { ReadBytes } from './readBytes';

/* Matroska and WebM are made of elements: a name, a length and the content, or more elements. */

/** Of the elements that have more in them: the whole film, what it is, and its tracks. */
const containers = new Set([0x18538067, 0x1549a966, 0x1654ae6b, 0xae]);
/** Tags, attached files, titles, the names of this file and its neighbours, and checksums that would be wrong. */
const notes = new Set([0x1254c367, 0x1941a469, 0x7ba9, 0x536e, 0x7384, 0x3c83ab, 0x3e83bb, 0xbf]);

/** How many bytes a number has stands in the first of them: as many as there are zeros before its first one. */
const widthOf = (first = 0) => Math.clz32(first) - 23;

const readNumber = (bytes: Uint8Array, firstMask = 0xff) =>
  bytes.reduce((sum, byte, place) => sum * 256 + (place ? byte : byte & firstMask), 0);

/** Where elements stand that tell of a camera, its place or its people. */
export async function findMatroskaNotes(read: ReadBytes, size: number): Promise<Range[]> {
  const found: Range[] = [];
  for (let at = 0; at < size; ) {
    const head = await read(at, 12);
    const ofName = widthOf(head[0]);
    const ofLength = widthOf(head[ofName]);
    // Damaged from here on.
    if (ofName > 4 || ofLength > 8) break;
    const name = readNumber(head.subarray(0, ofName));
    const content = at + ofName + ofLength;
    const length = head.subarray(ofName, ofName + ofLength);
    // What is recorded live does not know its length yet.
    const isOpen = length.every((byte, place) => byte === (place ? 0xff : 0xff >> (ofLength - 1)));
    const end = content + readNumber(length, 0xff >> ofLength);
    if (notes.has(name)) found.push([at, Math.min(end, size)]);
    at = isOpen || containers.has(name) ? content : end;
  }
  return found;
}

/** An element that says nothing, as long as what stood there. */
export function emptyElement(length: number): Uint8Array<ArrayBuffer> {
  const element = new Uint8Array(length);
  element[0] = 0xec;
  if (length < 129) element[1] = 0x80 | (length - 2);
  else {
    element[1] = 0x01;
    new DataView(element.buffer).setUint32(5, length - 9);
  }
  return element;
}
