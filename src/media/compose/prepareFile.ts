/*
 * Turns a picked file and the choices made for it into the file that will be sent. `prepareFile`
 * hands the work to `applyChoices`, which takes a different path for videos that need an export,
 * other videos, pictures and everything else. The result must then pass a check for cancellation
 * and one for size.
 */
import { maxAttachmentBytes } from '@/crypto/protocol/envelopes/attachment';
import { text } from '@/i18n/text';
import { withoutVideoNotes } from '@/lib/cameraData/withoutVideoNotes';
import { downscaleImage } from '@/lib/downscaleImage';
import { exportEditedImage } from '@/media/editor/exportEditedImage';
import {
  defaultMediaEdits,
  hasVisualEdits,
  type ImageQuality,
  type MediaEdits,
  type MediaInfo,
  needsVideoExport,
  type VideoQuality,
} from '@/media/editor/mediaEdits';
import { PrepareError } from '@/media/editor/prepareError';
import { exportEditedVideo } from '@/media/export/exportEditedVideo';
import { type FileKind, guessFileMime } from '@/media/payload/guessFileMime';

/** What was chosen for a file, and the file to send once it is prepared. */
export interface ComposerFileState {
  edits: MediaEdits;
  quality: VideoQuality;
  imageQuality: ImageQuality;
  prepared: File | null;
  /** An object address of `prepared`. */
  preparedUrl: string | null;
}

/**
 * Spreading this copies only the top level, so the items share one `edits` object. Replace it for
 * an item; never change it in place.
 */
export const defaultComposerFileState: ComposerFileState = {
  edits: defaultMediaEdits(),
  quality: 'original',
  imageQuality: 'hd',
  prepared: null,
  preparedUrl: null,
};

interface FileToPrepare extends ComposerFileState {
  file: File;
  kind: FileKind;
  info: MediaInfo | null;
}

const photoBounds = { hd: { maxW: 2560, quality: 0.9 }, sd: { maxW: 1280, quality: 0.74 } };

/**
 * A file of exactly the limit passes; an empty one is refused like one that is too large.
 */
function refuseUnfit({ size }: Blob): void {
  if (size > 0 && size <= maxAttachmentBytes) return;
  throw new PrepareError(
    text('Files must be 200 MB or smaller. Choose a lower quality.'),
    'TOO_LARGE',
  );
}

async function applyChoices(
  { file: picked, kind, info, edits, quality, imageQuality }: FileToPrepare,
  signal: AbortSignal,
  onProgress: (fraction: number) => void,
): Promise<File> {
  if (kind === 'video' && needsVideoExport(edits, quality)) {
    // The export needs the measurements of the video, so it cannot start before they are known.
    if (info === null) {
      throw new PrepareError(
        text('Wait for the video preview, or choose Original to send it unchanged.'),
        'UNREADABLE',
      );
    }
    return withoutVideoNotes(
      await exportEditedVideo(picked, info, edits, quality, signal, onProgress),
    );
  }
  const type = guessFileMime(picked);
  const { name, lastModified } = picked;
  // A File cannot change its type, so a differing guess needs a new one around the same bytes.
  // Name and date are carried over by hand, as they would otherwise be lost.
  const file = type === picked.type ? picked : new File([picked], name, { type, lastModified });
  if (kind === 'video') {
    // That makes it no smaller, and takes long for gigabytes.
    refuseUnfit(file);
    return withoutVideoNotes(file);
  }
  if (kind !== 'image') return file;
  if (info && hasVisualEdits(edits)) {
    return exportEditedImage(file, info, edits, imageQuality, signal);
  }
  return downscaleImage(file, { ...photoBounds[imageQuality], signal });
}

/** Makes the file that will be sent of the one that was picked. */
export async function prepareFile(
  item: FileToPrepare,
  signal: AbortSignal,
  onProgress: (fraction: number) => void,
): Promise<File> {
  const prepared = await applyChoices(item, signal, onProgress);
  // The work may finish although it was cancelled meanwhile; this keeps such a result from being
  // returned.
  signal.throwIfAborted();
  refuseUnfit(prepared);
  return prepared;
}
