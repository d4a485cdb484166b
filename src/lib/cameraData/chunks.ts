/*
 * Cuts a PNG or WebP into chunks and joins the signature with those whose names are on a list of
 * needed ones, so unknown chunks go too. The chunks are views into the input, not copies.
 */
import { joinRest, text, viewOf } from './pieces';
import { readOrientation } from './tiff';

interface Chunk {
  name: string;
  bytes: Uint8Array<ArrayBuffer>;
}

/** The chunks of a PNG or WebP behind its signature. */
function splitChunks(bytes: Uint8Array<ArrayBuffer>, isPng: boolean): Chunk[] {
  const view = viewOf(bytes);
  const chunks: Chunk[] = [];
  let at = isPng ? 8 : 12;
  while (at + 8 <= bytes.length) {
    const size = view.getUint32(at + (isPng ? 0 : 4), !isPng);
    // The size counts only the content. PNG adds length, name and checksum, 12 bytes; WebP adds
    // name and size, 8, and pads odd sizes.
    const end = at + (isPng ? size + 12 : size + 8 + (size % 2));
    chunks.push({ name: text(bytes, at + (isPng ? 4 : 0)), bytes: bytes.subarray(at, end) });
    at = end;
  }
  return chunks;
}

/** A capital letter begins the names of all without which nothing can be drawn. */
const neededInPng =
  /^([A-Z]...|tRNS|cHRM|gAMA|iCCP|sBIT|sRGB|cICP|mDCV|cLLI|bKGD|hIST|pHYs|sPLT|acTL|fcTL|fdAT)$/;

export function cleanPng(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const chunks = splitChunks(bytes, true);
  // Without an IEND, -1 + 1 gives 0 and all chunks are looked at; otherwise whatever follows IEND
  // is dropped.
  const end = chunks.findIndex(({ name }) => name === 'IEND') + 1 || chunks.length;
  const needed = chunks.slice(0, end).filter(({ name }) => neededInPng.test(name));
  return joinRest(bytes, [bytes.subarray(0, 8), ...needed.map((chunk) => chunk.bytes)]);
}

const neededInWebp = ['VP8X', 'VP8 ', 'VP8L', 'ALPH', 'ANIM', 'ANMF', 'ICCP'];
const FLAGS_OF_WEBP = 20;
const HAS_EXIF_OR_XMP = 0b1100;

export function cleanWebp(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const needed = splitChunks(bytes, false).filter(({ name }) => neededInWebp.includes(name));
  const clean = joinRest(bytes, [bytes.subarray(0, 12), ...needed.map((chunk) => chunk.bytes)]);
  // Returns before the writes below, which would otherwise change the caller's own array.
  if (clean === bytes) return bytes;
  // The RIFF size leaves out the first 8 bytes, its name and itself.
  viewOf(clean).setUint32(4, clean.length - 8, true);
  if (text(clean, 12) === 'VP8X') {
    clean[FLAGS_OF_WEBP] = (clean[FLAGS_OF_WEBP] ?? 0) & ~HAS_EXIF_OR_XMP;
  }
  return clean;
}

/** Whether a PNG lies on its side without its Exif. Browsers ask no other of these formats. */
export function isTurnedByExif(bytes: Uint8Array<ArrayBuffer>): boolean {
  if (text(bytes, 0) !== '\x89PNG') return false;
  const exif = splitChunks(bytes, true).find(({ name }) => name === 'eXIf');
  // Cuts off length and name in front and the checksum behind.
  return exif !== undefined && readOrientation(exif.bytes.subarray(8, -4)) > 1;
}
