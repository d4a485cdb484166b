import { isAnimatedWebp } from './animatedWebp';

export interface DownscaleOptions {
  maxW: number;
  maxH?: number;
  /** JPEG quality from 0 to 1. */
  quality?: number;
}

const DEFAULT_QUALITY = 0.86;

async function encodeSmaller(file: File, options: DownscaleOptions): Promise<Blob | null> {
  const { maxW, maxH = Number.POSITIVE_INFINITY, quality = DEFAULT_QUALITY } = options;
  const image = await createImageBitmap(file);
  try {
    const scale = Math.min(1, maxW / image.width, maxH / image.height);
    const canvas = document.createElement('canvas');
    canvas.width = Math.max(1, Math.round(image.width * scale));
    canvas.height = Math.max(1, Math.round(image.height * scale));
    const context = canvas.getContext('2d');
    if (context === null) return null;
    // JPEG has no transparency, and what shows through would turn black.
    context.fillStyle = 'white';
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.imageSmoothingQuality = 'high';
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    return await new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality));
  } finally {
    image.close();
  }
}

/** Where Exif and XMP stand. Cameras write there what they know, the place among it. */
const APP1 = 0xe1;
const START_OF_SCAN = 0xda;

/** Walks the segments of a JPEG, which begin with a marker and their length. */
function hasCameraData(bytes: Uint8Array): boolean {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = 2; at + 4 <= bytes.length && bytes[at] === 0xff; at += 2 + view.getUint16(at + 2)) {
    if (bytes[at + 1] === APP1) return true;
    if (bytes[at + 1] === START_OF_SCAN) return false;
  }
  return false;
}

/**
 * A JPEG within the bounds, or the file itself where that would not save anything or would spoil it. A photo never
 * takes along where it was taken.
 */
export async function downscaleImage(file: File, options: DownscaleOptions): Promise<File> {
  const { type, name } = file;
  if (!type.startsWith('image/') || type === 'image/gif' || type === 'image/svg+xml') return file;
  try {
    const bytes = new Uint8Array(await file.arrayBuffer());
    if (type === 'image/webp' && isAnimatedWebp(bytes)) return file;
    const smaller = await encodeSmaller(file, options);
    if (smaller === null) return file;
    const tellsPlace = type === 'image/jpeg' && hasCameraData(bytes);
    if (smaller.size >= file.size && !tellsPlace) return file;
    return new File([smaller], `${name.replace(/\.[^.]*$/, '')}.jpg`, { type: 'image/jpeg' });
  } catch {
    return file;
  }
}
