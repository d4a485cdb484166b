/*
 * Has the Android shell export a picked video and brings the result back as a `File`. The video is
 * first exchanged for a token, kept for as long as its `File` object lives; the export request
 * then carries that token with the edits and the quality. The answer only describes the result, so
 * the bytes are fetched from a local address and compared with the announced size. The shell is
 * told to release the export whether or not that reading succeeds.
 */
import { maxAttachmentBytes } from '@/crypto/protocol/envelopes/attachment';
import { text } from '@/i18n/text';
import { hexEncode } from '@/lib/bytes';
import { isAbort } from '@/lib/isAbort';
import type { MediaEdits, VideoQuality } from '@/media/editor/mediaEdits';
import { PrepareError } from '@/media/editor/prepareError';
import { callNativeMedia } from './nativeMedia';

const LOCAL_FILES = '/__osmire_media/';
const FINGERPRINT_BYTES = 65_536;

/** The shell does not find the video that was picked. */
export class NativeMediaSourceError extends Error {
  override readonly name = 'NativeMediaSourceError';
}

interface NativeExport {
  url: string;
  size: number;
  name: string;
  mimeType: string;
  token: string;
}

/** By which the shell knows a video again, so that another quality of it costs no second search. */
const sourceTokens = new WeakMap<File, string>();

async function sourceTokenOf(file: File, signal: AbortSignal): Promise<string> {
  const known = sourceTokens.get(file);
  if (known !== undefined) return known;
  try {
    const start = await file.slice(0, FINGERPRINT_BYTES).arrayBuffer();
    const fingerprint = hexEncode(new Uint8Array(await crypto.subtle.digest('SHA-256', start)));
    const fields = { name: file.name, size: file.size, fingerprint };
    const { token } = await callNativeMedia<{ token: string }>('source', fields, signal);
    // Set only after an answer, so a search that failed is made anew the next time.
    sourceTokens.set(file, token);
    return token;
  } catch (error) {
    if (isAbort(error)) throw error;
    const { message } = error as Error;
    throw new NativeMediaSourceError(message, { cause: error });
  }
}

async function readExport(result: NativeExport, signal: AbortSignal): Promise<File> {
  const { url, size, name, mimeType } = result;
  // Checked before the fetch, so that an oversized result is never read into memory.
  if (!url.startsWith(LOCAL_FILES) || size > maxAttachmentBytes) {
    throw new PrepareError(
      text('The prepared video is too large. Choose a lower quality.'),
      'TOO_LARGE',
    );
  }
  const answer = await fetch(url, { signal, cache: 'no-store', credentials: 'same-origin' });
  if (!answer.ok) throw new PrepareError(text('Could not read the prepared video.'), 'FAILED');
  const video = await answer.blob();
  if (video.size !== size) {
    throw new PrepareError(text('The prepared video is incomplete. Please try again.'), 'FAILED');
  }
  return new File([video], name, { type: mimeType });
}

/** Has the Android shell make the video, which reads and writes it itself. */
export async function exportVideoNatively(
  file: File,
  edits: MediaEdits,
  quality: VideoQuality,
  signal: AbortSignal,
  onProgress: (fraction: number) => void,
): Promise<File> {
  // No chosen end travels as -1, and the quality 'original' as 0.
  const fields = {
    token: await sourceTokenOf(file, signal),
    edits: { ...edits, trimEnd: edits.trimEnd ?? -1 },
    quality: quality === 'original' ? 0 : quality,
  };
  const result = await callNativeMedia<NativeExport>('export', fields, signal, onProgress);
  try {
    // Without `await`, the release below would go out while the file is still being read.
    return await readExport(result, signal);
  } finally {
    // Sent without the signal, so that an aborted export is released too; a failure here must not
    // replace the outcome.
    callNativeMedia('release', { token: result.token }).catch(() => undefined);
  }
}
