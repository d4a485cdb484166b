import { type MediaDescriptor, MediaPayloadError } from '@/crypto/protocol/envelopes/attachment';
import { askWorker } from '@/lib/askWorker';

export interface SealRequest {
  data: Blob;
  caption: string | undefined;
  descriptor: MediaDescriptor;
}

interface SealedFile {
  /** Nothing but ciphertext. */
  file: Blob;
  /** The body of the message that lets its readers open the file. */
  keyPayload: string;
}

export type SealAnswer = SealedFile | { refusal: string } | { error: unknown };

/**
 * Encrypts a file beside the page, which would stand still for seconds with a large one. Cancelling ends
 * the work at once.
 */
export async function sealFile(request: SealRequest, signal: AbortSignal): Promise<SealedFile> {
  signal.throwIfAborted();
  const worker = new Worker(new URL('./sealFile.worker.ts', import.meta.url), { type: 'module' });
  const answer = await askWorker<SealAnswer>(worker, request, signal);
  if ('file' in answer) return answer;
  throw 'refusal' in answer ? new MediaPayloadError(answer.refusal) : answer.error;
}
