import { isAnimatedWebp } from './animatedWebp';
import { isTurnedByExif } from './cameraData/chunks';
import { withoutCameraData } from './cameraData/withoutCameraData';
import type { DownscaleRequest } from './downscaleImage';
import { countPixels, MAX_PIXELS } from './pictureSize';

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

/** Null where the file is better left as it is. */
async function downscale(request: DownscaleRequest): Promise<Blob | null> {
  const { file, maxW, maxH } = request;
  const { type } = file;
  const bytes = new Uint8Array(await file.arrayBuffer());
  const moves = type === 'image/gif' || (type === 'image/webp' && isAnimatedWebp(bytes));
  // What this browser cannot read, others may.
  const smaller = moves ? null : await encode(request).catch(() => null);
  const clean = withoutCameraData(bytes, type);
  // A drawing of one colour takes few bytes and gigabytes of memory.
  const isTooLarge = countPixels(bytes.buffer) > Math.min(MAX_PIXELS, 4 * maxW * maxH);
  // Most browsers show none of them.
  const isForFew = /^image\/(?:hei[cf]|tiff)$/.test(type);
  // What the camera says is also which way is up.
  const isDrawnAnew =
    clean === null || isTooLarge || isForFew || (clean !== bytes && isTurnedByExif(bytes));
  if (smaller !== null && (smaller.size < file.size || isDrawnAnew)) return smaller;
  // No photo for anybody: it goes as any other file.
  if (clean === null) return new Blob([bytes]);
  return clean === bytes ? null : new Blob([clean], { type });
}

addEventListener('message', ({ data }: MessageEvent<DownscaleRequest>) => {
  // Sent as it is, a photo that could not be looked at might tell its place.
  downscale(data).then((answer) => postMessage(answer), reportError);
});
