/*
 * Encrypts, in a worker, the file that a message brings, and posts back ciphertext and key
 * payload. Failures are caught and posted as answers too, so that sealFile can throw them on the
 * page.
 */
import { encryptAttachment, MediaPayloadError } from '@/crypto/protocol/envelopes/attachment';
import type { SealAnswer, SealRequest } from './sealFile';

async function seal({ data, caption, descriptor }: SealRequest): Promise<SealAnswer> {
  try {
    // Holds the whole file in memory at once.
    const bytes = new Uint8Array(await data.arrayBuffer());
    const { ciphertext, payload } = await encryptAttachment(bytes, caption, descriptor);
    const file = new Blob([ciphertext], { type: 'application/octet-stream' });
    return { file, keyPayload: payload };
  } catch (error) {
    // An error that crosses over loses its class.
    return error instanceof MediaPayloadError ? { refusal: error.message } : { error };
  }
}

addEventListener('message', async ({ data }: MessageEvent<SealRequest>) => {
  postMessage(await seal(data));
});
