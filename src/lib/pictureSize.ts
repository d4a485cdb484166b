/** Decoded, a picture takes four bytes for each of them. A file of 30 KB can have enough to close the page of a phone. */
export const MAX_PIXELS = 2 ** 26;
/** Of a face in a list, where there are many. */
export const MAX_FACE_PIXELS = 2 ** 22;
/** Colour profiles and previews may stand before the size of a JPEG. */
export const HEAD = 1_000_000;

const startsWith = (view: DataView, start: string, at = 0) =>
  view.byteLength >= at + start.length &&
  [...start].every((letter, place) => view.getUint8(at + place) === letter.charCodeAt(0));

/** Goes from one segment to the next until one tells the size. */
function countJpeg(view: DataView): number {
  for (let at = 2; at + 9 <= view.byteLength; at += 2 + view.getUint16(at + 2)) {
    const marker = view.getUint16(at);
    const hasSize = marker >= 0xffc0 && marker <= 0xffcf && ![4, 8, 12].includes(marker & 15);
    if (hasSize) return view.getUint16(at + 5) * view.getUint16(at + 7);
    // These have no length, or are none: a browser would go on elsewhere, and could find another size there.
    const isWithoutLength = marker >= 0xffd0 && marker <= 0xffd9;
    if (marker < 0xffc0 || marker === 0xffff || isWithoutLength) return 0;
  }
  return 0;
}

function countWebp(view: DataView): number {
  if (startsWith(view, 'VP8X', 12)) {
    const side = (at: number) => 1 + (view.getUint32(at, true) & 0xffffff);
    return side(24) * side(27);
  }
  if (startsWith(view, 'VP8L', 12)) {
    const sides = view.getUint32(21, true);
    return (1 + (sides & 0x3fff)) * (1 + ((sides >> 14) & 0x3fff));
  }
  return (view.getUint16(26, true) & 0x3fff) * (view.getUint16(28, true) & 0x3fff);
}

/** "ispe". */
const SIZE_OF_PICTURE = 0x69737065;

/** An AVIF or HEIC can hold several pictures. One of its boxes says what is in the file, and how large. */
function countBoxed(view: DataView): number {
  let start = 0;
  while (start + 8 <= view.byteLength && !startsWith(view, 'meta', start + 4)) {
    start += Math.max(8, view.getUint32(start));
  }
  let pixels = 0;
  const end = start + 8 <= view.byteLength ? start + view.getUint32(start) : 0;
  for (let at = start + 8; at + 16 <= Math.min(end, view.byteLength); at += 1) {
    if (view.getUint32(at) !== SIZE_OF_PICTURE) continue;
    pixels = Math.max(pixels, view.getUint32(at + 8) * view.getUint32(at + 12));
  }
  return pixels;
}

/** What the beginning of a picture says of its size; 0 where it says nothing. */
export function countPixels(head: ArrayBuffer): number {
  const view = new DataView(head);
  if (view.byteLength < 32) return 0;
  if (startsWith(view, '\x89PNG')) return view.getUint32(16) * view.getUint32(20);
  if (startsWith(view, 'GIF8')) return view.getUint16(6, true) * view.getUint16(8, true);
  if (startsWith(view, 'BM')) return Math.abs(view.getInt32(18, true) * view.getInt32(22, true));
  if (startsWith(view, '\xff\xd8')) return countJpeg(view);
  if (startsWith(view, 'ftyp', 4)) return countBoxed(view);
  return startsWith(view, 'RIFF') && startsWith(view, 'WEBP', 8) ? countWebp(view) : 0;
}
