/*
 * Reads the size of a picture or video, and the length of a video, by loading it through a
 * temporary object address. `probeMediaInfo` picks the loader by type and turns failures into one
 * `PrepareError`, except when the caller cancelled. `probeRenderSize` builds on it for callers
 * that can do without an answer and gives null instead of an error.
 */
import { text } from '@/i18n/text';
import { loadPicture } from '@/media/editor/loadPicture';
import type { MediaInfo } from '@/media/editor/mediaEdits';
import { PrepareError } from '@/media/editor/prepareError';
import { isLightDrawing } from '@/media/load/isLightDrawing';
import { guessFileMime } from '@/media/payload/guessFileMime';
import { findTrueLength } from '@/media/player/trueLength';

/**
 * In milliseconds, and only for videos.
 */
const PATIENCE = 10_000;
const unreadable = text('This media could not be previewed. You can still send the original.');

async function probeVideo(url: string, signal: AbortSignal): Promise<MediaInfo> {
  const video = document.createElement('video');
  Object.assign(video, { preload: 'metadata', muted: true, playsInline: true });
  try {
    await new Promise((resolve, reject) => {
      // For a video, nothing is awaited between the check in `probeMediaInfo` and this line, so an
      // abort cannot slip by before the listener is there.
      signal.addEventListener('abort', () => reject(signal.reason));
      video.onloadedmetadata = resolve;
      video.onerror = reject;
      video.src = url;
    });
    const { videoWidth: width, videoHeight: height } = video;
    const duration = await findTrueLength(video);
    if (width === 0 || duration === 0) throw new Error('It has no pictures, or no length');
    return { width, height, duration };
  } finally {
    // The handlers go first, so that emptying the element cannot call them. `load()` after the
    // source is removed makes the element let go of the media.
    video.onloadedmetadata = null;
    video.onerror = null;
    video.removeAttribute('src');
    video.load();
  }
}

/** The size of a picture or video, and how long it plays. */
export async function probeMediaInfo(file: Blob, signal?: AbortSignal): Promise<MediaInfo> {
  signal?.throwIfAborted();
  const type = guessFileMime(file);
  if (type === 'image/svg+xml' && !(await isLightDrawing(file))) {
    throw new PrepareError(unreadable, 'UNREADABLE');
  }
  const url = URL.createObjectURL(file);
  try {
    if (type.startsWith('video/')) {
      const limit = AbortSignal.timeout(PATIENCE);
      // The `await` matters: without it, `finally` would revoke the address while the video still
      // loads from it.
      return await probeVideo(url, signal ? AbortSignal.any([signal, limit]) : limit);
    }
    const { naturalWidth, naturalHeight } = await loadPicture(url, unreadable, signal);
    return { width: naturalWidth, height: naturalHeight, duration: 0 };
  } catch (error) {
    // A caller who cancelled gets their own reason back; a video that ran out of time goes on to
    // the error below.
    signal?.throwIfAborted();
    throw new PrepareError(unreadable, 'UNREADABLE', { cause: error });
  } finally {
    URL.revokeObjectURL(url);
  }
}

/** The size in which a picture or video will be drawn, as far as it can be read. */
export async function probeRenderSize(file: File): Promise<{ w: number; h: number } | null> {
  if (!/^(image|video)\//.test(guessFileMime(file))) return null;
  try {
    const { width, height } = await probeMediaInfo(file);
    return { w: width, h: height };
  } catch {
    return null;
  }
}
