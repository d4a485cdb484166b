import type { ChatMessage } from '@/contract/messages';
import { settledWithin } from '@/lib/settledWithin';
import { dialogListChanged } from '@/messaging/api/dialogChanged';
import { endUnsavedText } from '@/messaging/drafts/unsavedTexts';
import { cancelOutboxItem } from '@/messaging/outbox/outbox';
import { useMessageStore } from '@/messaging/store/messageStore';
import { whenSessionEnds } from '@/session/accounts';
import { currentUserId } from '@/session/authStore';
import type { HeldFile } from './uploadRequest';
import { forgetCancelledFile } from './waitingFiles';

/** A store that another page blocks must not hold up what is sent now. */
const STORAGE_PATIENCE = 5_000;

// All keyed by the operation id of the message that carries the attachment.
/** Also of texts that are not in the outbox yet. */
export const uploadControllers = new Map<string, AbortController>();
export const uploadRetryRequests = new Map<string, HeldFile>();
export const uploadPreviewUrls = new Map<string, string>();

function releasePreview(tempId: string): void {
  const previewUrl = uploadPreviewUrls.get(tempId);
  if (previewUrl !== undefined) URL.revokeObjectURL(previewUrl);
  uploadPreviewUrls.delete(tempId);
}

let takenUp: Promise<void> = Promise.resolve();

/** Files that are sent now leave behind those that `takeUp` finds. */
export function holdNewFiles(takeUp: Promise<unknown>): void {
  takenUp = settledWithin(STORAGE_PATIENCE, takenUp, takeUp);
}

export const filesAreTakenUp = () => takenUp;

/** The operations of all files for a conversation that are not sent yet. */
export const uploadsTo = (dialogId: number): string[] =>
  [...uploadRetryRequests].flatMap(([tempId, file]) => (file.dialogId === dialogId ? tempId : []));

/** A file for which there was no room on the device is gone with its page. */
export const isUploadLost = ({ fileUrl, _tempId = '' }: ChatMessage): boolean =>
  !fileUrl && !uploadRetryRequests.has(_tempId);

/** The failed message that shows this preview, and would send its file again. */
export function failedUploadOf(previewUrl: string): string | undefined {
  for (const [tempId, request] of uploadRetryRequests) {
    if (request.localPreviewUrl === previewUrl) return tempId;
  }
  return undefined;
}

/** Takes a file out of this tab. */
export function forgetUpload(dialogId: number, tempId: string): void {
  uploadControllers.get(tempId)?.abort();
  uploadControllers.delete(tempId);
  uploadRetryRequests.delete(tempId);
  endUnsavedText(tempId);
  releasePreview(tempId);
  useMessageStore.getState().removeOptimistic(dialogId, tempId);
}

export function cancelUpload(dialogId: number, tempId: string): void {
  const userId = currentUserId();
  forgetUpload(dialogId, tempId);
  cancelOutboxItem(tempId).catch(() => undefined);
  if (userId !== null) forgetCancelledFile(userId, dialogId, tempId).catch(() => undefined);
  // The list still shows it as the last message.
  void dialogListChanged();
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
