import { askWorker } from './askWorker';
import { nameWithoutEnding } from './nameWithoutEnding';

interface DownscaleOptions {
  maxW: number;
  maxH?: number;
  /** JPEG quality from 0 to 1. */
  quality?: number;
  signal?: AbortSignal;
}

export type DownscaleRequest = Required<Omit<DownscaleOptions, 'signal'>> & { file: File };

/**
 * A JPEG within the bounds, or the file itself where that would not save anything or would spoil it. A photo never
 * takes along where it was taken; what is called one and cannot be read has no type any more. The page goes on
 * meanwhile: a photo from a camera would hold it up for a second.
 */
export async function downscaleImage(file: File, options: DownscaleOptions): Promise<File> {
  const { maxW, maxH = Number.POSITIVE_INFINITY, quality = 0.86, signal } = options;
  const { type, name } = file;
  if (!type.startsWith('image/') || type === 'image/svg+xml') return file;
  const request: DownscaleRequest = { file, maxW, maxH, quality };
  const worker = new Worker(new URL('./downscaleImage.worker.ts', import.meta.url), {
    type: 'module',
  });
  const changed = await askWorker<Blob | null>(worker, request, signal);
  if (changed === null) return file;
  const isJpeg = changed.type === 'image/jpeg';
  return new File([changed], isJpeg ? `${nameWithoutEnding(name)}.jpg` : name, {
    type: changed.type,
  });
}
