import { isAnimatedWebp } from './animatedWebp';
import type { DownscaleRequest } from './downscaleImage';

async function encode({ file, maxW, maxH, quality }: DownscaleRequest): Promise<Blob> {
  const image = await createImageBitmap(file);
  const scale = Math.min(1, maxW / image.width, maxH / image.height);
  const width = Math.max(1, Math.round(image.width * scale));
  const height = Math.max(1, Math.round(image.height * scale));
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (context === null) throw new Error('This browser draws nothing beside the page.');
  // JPEG has no transparency, and what shows through would turn black.
  context.fillStyle = 'white';
  context.fillRect(0, 0, width, height);
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, width, height);
  image.close();
  return canvas.convertToBlob({ type: 'image/jpeg', quality });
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

/** Null where the file is better left as it is. */
async function downscale(request: DownscaleRequest): Promise<Blob | null> {
  const { file } = request;
  const bytes = new Uint8Array(await file.arrayBuffer());
  if (file.type === 'image/webp' && isAnimatedWebp(bytes)) return null;
  const smaller = await encode(request);
  const tellsPlace = file.type === 'image/jpeg' && hasCameraData(bytes);
  return smaller.size < file.size || tellsPlace ? smaller : null;
}

addEventListener('message', async ({ data }: MessageEvent<DownscaleRequest>) => {
  postMessage(await downscale(data).catch(() => null));
});
