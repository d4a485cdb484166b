import type { ChatMessage, MessageType } from '@/contract/messages';
import { endUnsavedText } from '@/messaging/drafts/unsavedTexts';
import { cancelOutboxItem } from '@/messaging/outbox/outbox';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { useMessageStore } from '@/messaging/store/messageStore';
import { whenSessionEnds } from '@/session/accounts';

export interface AttachmentUploadRequest extends SendTarget {
  data: File | Blob;
  fileName: string;
  mimeType: string;
  type: MessageType;
  caption?: string;
  /** What the screens need to draw the media: size, duration, spoiler. */
  meta?: Record<string, unknown>;
  localPreviewUrl?: string;
  replyToMessageId?: number;
  signal?: AbortSignal;
  onError?: (message: string) => void;
  /** How much of it is uploaded, from 0 to 1. */
  onProgress?: (fraction: number) => void;
}

// All keyed by the operation id of the message that carries the attachment.
export const uploadControllers = new Map<string, AbortController>();
export const uploadRetryRequests = new Map<string, AttachmentUploadRequest>();
export const uploadPreviewUrls = new Map<string, string>();

export function releasePreview(tempId: string): void {
  const previewUrl = uploadPreviewUrls.get(tempId);
  if (previewUrl !== undefined) URL.revokeObjectURL(previewUrl);
  uploadPreviewUrls.delete(tempId);
}

/** A file that was not uploaded is gone with its page. */
export const isUploadLost = ({ fileUrl, _tempId = '' }: ChatMessage): boolean =>
  !fileUrl && !uploadRetryRequests.has(_tempId);

/** The failed message that shows this preview, and would send its file again. */
export function failedUploadOf(previewUrl: string): string | undefined {
  for (const [tempId, request] of uploadRetryRequests) {
    if (request.localPreviewUrl === previewUrl) return tempId;
  }
  return undefined;
}

export function cancelUpload(dialogId: number, tempId: string): void {
  uploadControllers.get(tempId)?.abort();
  uploadControllers.delete(tempId);
  uploadRetryRequests.delete(tempId);
  cancelOutboxItem(tempId).catch(() => undefined);
  endUnsavedText(tempId);
  releasePreview(tempId);
  useMessageStore.getState().removeOptimistic(dialogId, tempId);
}

export function cancelAllUploads(): void {
  for (const controller of uploadControllers.values()) controller.abort();
  for (const previewUrl of uploadPreviewUrls.values()) URL.revokeObjectURL(previewUrl);
  uploadControllers.clear();
  uploadRetryRequests.clear();
  uploadPreviewUrls.clear();
}

export function normalizeMimeType(type: string): string {
  return type.split(';', 1)[0]?.trim().toLowerCase() || 'application/octet-stream';
}

// Under the session of the next account they would arrive in its name.
whenSessionEnds(cancelAllUploads);
