/*
 * Chooses between three ways to a result: the untouched file, the native export and a recording in
 * the browser. The native one goes first where it exists, and the browser steps in only if the
 * native side could not get hold of the source.
 */
import { text } from '@/i18n/text';
import {
  type MediaEdits,
  type MediaInfo,
  needsVideoExport,
  type VideoQuality,
} from '@/media/editor/mediaEdits';
import { PrepareError } from '@/media/editor/prepareError';
import { canExportVideoInBrowser, exportVideoInBrowser } from './exportVideoInBrowser';
import { exportVideoNatively, NativeMediaSourceError } from './exportVideoNatively';
import { isNativeMediaAvailable } from './nativeMedia';

/** The video as the editor shows it, and in the chosen quality. Untouched, it stays the file that it is. */
export async function exportEditedVideo(
  file: File,
  info: MediaInfo,
  edits: MediaEdits,
  quality: VideoQuality,
  signal: AbortSignal,
  onProgress: (fraction: number) => void,
): Promise<File> {
  if (!needsVideoExport(edits, quality)) return file;
  if (isNativeMediaAvailable()) {
    try {
      // The `await` is needed here: without it a rejection would pass by the `catch`.
      return await exportVideoNatively(file, edits, quality, signal, onProgress);
    } catch (error) {
      const isUnknown = error instanceof NativeMediaSourceError;
      // Other native failures reach the caller, and a cancelled export must not start afresh in
      // the browser.
      if (!isUnknown || signal.aborted || !canExportVideoInBrowser()) throw error;
    }
  }
  if (!canExportVideoInBrowser()) {
    throw new PrepareError(
      text('Video editing is unavailable in this browser. Send the original or use Osmire Beta.'),
      'UNSUPPORTED',
    );
  }
  return exportVideoInBrowser(file, info, edits, quality, signal, onProgress);
}
