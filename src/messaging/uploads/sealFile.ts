import { type MediaDescriptor, MediaPayloadError } from '@/crypto/envelopes/attachment';

export interface SealRequest {
  data: Blob;
  caption: string | undefined;
  descriptor: MediaDescriptor;
}

export interface SealedFile {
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
export function sealFile(request: SealRequest, signal: AbortSignal): Promise<SealedFile> {
  return new Promise<SealedFile>((resolve, reject) => {
    signal.throwIfAborted();
    const worker = new Worker(new URL('./sealFile.worker.ts', import.meta.url), { type: 'module' });
    const end = () => {
      worker.terminate();
      signal.removeEventListener('abort', abort);
    };
    const abort = () => {
      end();
      reject(signal.reason);
    };
    signal.addEventListener('abort', abort);
    worker.onmessage = ({ data }: MessageEvent<SealAnswer>) => {
      end();
      if ('file' in data) resolve(data);
      else reject('refusal' in data ? new MediaPayloadError(data.refusal) : data.error);
    };
    worker.onerror = () => {
      end();
      reject(new Error('The file could not be encrypted'));
    };
    worker.postMessage(request);
  });
}
