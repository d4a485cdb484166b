/*
 * Decodes a picture, draws it on a canvas at its final size and encodes that as WebP. The decoded
 * bitmap is released on success and on failure.
 */
import { text } from '@/i18n/text';
import { ImportRefusedError } from './ImportRefusedError';

const QUALITY = 0.92;

/** A still picture within the given side. Browsers that cannot write WebP give a PNG. */
export async function resizeToWebp(image: Blob, longestSide: number): Promise<Blob> {
  const decoded = await createImageBitmap(image);
  try {
    // Never above 1, so a small picture is not enlarged: 10 by 10 stays as it is.
    const scale = Math.min(1, longestSide / Math.max(decoded.width, decoded.height));
    const canvas = document.createElement('canvas');
    canvas.width = Math.max(1, Math.round(decoded.width * scale));
    // A very flat picture would round to nothing: 2000 by 1 at 0.32 gives a height of 0, and a
    // canvas without height has no picture to encode.
    canvas.height = Math.max(1, Math.round(decoded.height * scale));
    const context = canvas.getContext('2d');
    if (context === null) {
      throw new ImportRefusedError(text('Image tools are unavailable in this browser.'));
    }
    context.imageSmoothingQuality = 'high';
    context.drawImage(decoded, 0, 0, canvas.width, canvas.height);
    const encoded = await new Promise<Blob | null>((resolve) =>
      canvas.toBlob(resolve, 'image/webp', QUALITY),
    );
    if (encoded === null) throw new ImportRefusedError(text('Could not optimize the image.'));
    return encoded;
  } finally {
    decoded.close();
  }
}
