/*
 * Turns a photo and its edits into a JPEG file by working out the final size and leaving the
 * drawing to a worker. If the worker cannot decode the file, the page decodes it into a bitmap and
 * the worker is asked a second time. Failures come back from the worker as plain strings and
 * become a PrepareError here.
 */
import { text } from '@/i18n/text';
import { askWorker } from '@/lib/askWorker';
import { nameWithoutEnding } from '@/lib/nameWithoutEnding';
import { loadPicture } from './loadPicture';
import { type ImageQuality, type MediaEdits, type MediaInfo, mediaOutputSize } from './mediaEdits';
import { PrepareError } from './prepareError';

/**
 * This is posted to the worker, so it may hold nothing but data that can be cloned. The source is
 * the file at first and a bitmap on the second attempt.
 */
export interface RenderPhotoRequest {
  source: Blob | ImageBitmap;
  info: MediaInfo;
  edits: MediaEdits;
  width: number;
  height: number;
  /** JPEG quality from 0 to 1. */
  quality: number;
}

export type RenderPhotoAnswer = Blob | 'undecodable' | 'no-canvas' | 'not-encoded';

export const unreadablePhoto = text(
  'This image format cannot be edited. Send the original instead.',
);

function render(request: RenderPhotoRequest, signal: AbortSignal): Promise<RenderPhotoAnswer> {
  const worker = new Worker(new URL('./exportEditedImage.worker.ts', import.meta.url), {
    type: 'module',
  });
  return askWorker(worker, request, signal);
}

/** What workers cannot decode, as drawings in SVG, the page itself still can. */
async function decodeInPage(file: File, signal: AbortSignal): Promise<ImageBitmap> {
  const url = URL.createObjectURL(file);
  try {
    return await createImageBitmap(await loadPicture(url, unreadablePhoto, signal));
  } catch (error) {
    // An abort also rejects loadPicture. Without this line, a cancelled export would be reported
    // as an unreadable photo.
    signal.throwIfAborted();
    throw new PrepareError(unreadablePhoto, 'UNREADABLE', { cause: error });
  } finally {
    // The await inside the try keeps the URL alive until the bitmap exists.
    URL.revokeObjectURL(url);
  }
}

function largestSide(quality: ImageQuality, { resize }: MediaEdits): number {
  if (quality === 'sd') return 1280;
  return resize ? 4096 : 2560;
}

/** A JPEG of the photo as the editor shows it. */
export async function exportEditedImage(
  file: File,
  info: MediaInfo,
  edits: MediaEdits,
  imageQuality: ImageQuality,
  signal: AbortSignal,
): Promise<File> {
  const size = mediaOutputSize(info, edits);
  // Capped at 1, so a small photo is not enlarged.
  const scale = Math.min(1, largestSide(imageQuality, edits) / Math.max(size.width, size.height));
  const request: RenderPhotoRequest = {
    source: file,
    info,
    edits,
    width: Math.max(1, Math.round(size.width * scale)),
    height: Math.max(1, Math.round(size.height * scale)),
    quality: imageQuality === 'sd' ? 0.76 : 0.92,
  };
  let photo = await render(request, signal);
  if (photo === 'undecodable') {
    // A bitmap needs no decoding in the worker, so this attempt cannot end in 'undecodable' again.
    photo = await render({ ...request, source: await decodeInPage(file, signal) }, signal);
  }
  if (photo === 'no-canvas') {
    throw new PrepareError(text('Image tools are unavailable in this browser.'), 'UNSUPPORTED');
  }
  if (typeof photo === 'string') {
    throw new PrepareError(text('Could not prepare this image.'), 'FAILED');
  }
  return new File([photo], `${nameWithoutEnding(file.name)}-edited.jpg`, { type: 'image/jpeg' });
}
