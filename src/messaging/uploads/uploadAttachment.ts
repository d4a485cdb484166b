import type { AttachmentUploadRequest } from './uploadRegistry';

/** Sends one file as a message. True when it is queued; a failure has been reported by then. */
export async function uploadAttachment(_request: AttachmentUploadRequest): Promise<boolean> {
  throw new Error('not built yet');
}

export async function retryUpload(_dialogId: number, _operationId: string): Promise<void> {
  throw new Error('not built yet');
}
