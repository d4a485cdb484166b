import { isApiError } from '@/api/errors';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { connectSocket } from '@/api/socket';
import type { ChatMessage, SendMessagePayload } from '@/contract/messages';
import { MediaPayloadError, maxAttachmentBytes } from '@/crypto/envelopes/attachment';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { uploadDialogFile } from '@/messaging/api/messages';
import { applyMessageToDialogList } from '@/messaging/dialogs/dialogList';
import { endUnsavedText, keepUnsavedText } from '@/messaging/drafts/unsavedTexts';
import { requireProtection } from '@/messaging/guards/downgrade';
import { enqueueOutgoingMessage, retryOutboxItem } from '@/messaging/outbox/outbox';
import { sealOutgoing, warnOfSkippedMembers } from '@/messaging/send/sealOutgoing';
import { SendError } from '@/messaging/send/sendError';
import { createLocalMessage } from '@/messaging/store/localMessage';
import { useMessageStore } from '@/messaging/store/messageStore';
import { setBusy } from '@/page/busy';
import { useAuthStore } from '@/session/authStore';
import { currentSession, type Session } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { sealFile } from './sealFile';
import {
  type AttachmentUploadRequest,
  normalizeMimeType,
  releasePreview,
  uploadControllers,
  uploadPreviewUrls,
  uploadRetryRequests,
} from './uploadRegistry';

type Protocol = 'OMR1' | 'OGS1' | null;

const store = () => useMessageStore.getState();

const wording = {
  offline: text('No file was uploaded. Reconnect and try again.'),
  keysLocked: text('Unlock your keys in Settings → Security to send media.'),
  groupFailed: text('The current group sender key could not be prepared.'),
};

const renderData = ({ meta }: AttachmentUploadRequest) =>
  meta !== undefined && Object.keys(meta).length > 0 ? meta : undefined;

function createRow(
  { user }: Session,
  request: AttachmentUploadRequest,
  isPrivate: boolean,
): ChatMessage {
  const { dialogId, type, fileName, data, localPreviewUrl, caption } = request;
  const media = renderData(request);
  return createLocalMessage(user, crypto.randomUUID(), {
    dialogId,
    type,
    fileName,
    fileSize: data.size,
    payload: !isPrivate && media ? JSON.stringify(media) : null,
    e2eeEncrypted: isPrivate,
    _uploadProgress: 0,
    ...(localPreviewUrl && { _localPreviewUrl: localPreviewUrl }),
    ...(caption && { _captionPlain: caption }),
  });
}

/** A message that only lacks its file on the server. */
interface PreparedMessage {
  form: FormData;
  payload: Pick<SendMessagePayload, 'content'> & Partial<SendMessagePayload>;
  row: Partial<ChatMessage>;
  skippedMembers: number;
}

/** The server gets nothing but encrypted bytes: name, type and caption travel inside the message. */
async function preparePrivate(
  protocol: 'OMR1' | 'OGS1',
  userId: number,
  request: AttachmentUploadRequest,
  operationId: string,
  signal: AbortSignal,
): Promise<PreparedMessage> {
  const { data, caption, mimeType, fileName, replyToMessageId } = request;
  const descriptor = {
    mime: normalizeMimeType(mimeType),
    name: fileName,
    size: data.size,
    media: renderData(request),
    replyToMessageId,
  };
  const { file, keyPayload } = await sealFile({ data, caption, descriptor }, signal);
  const { payload, row, skippedMembers } = await sealOutgoing(
    protocol,
    userId,
    request,
    keyPayload,
    operationId,
    wording,
    { isQueued: true },
  );
  const form = new FormData();
  form.append('file', file, `${crypto.randomUUID()}.bin`);
  form.append('originalType', file.type);
  return { form, payload, row: { ...row, _plaintext: keyPayload }, skippedMembers };
}

function preparePlain(request: AttachmentUploadRequest): PreparedMessage {
  const { data, fileName, caption: content = '', replyToMessageId } = request;
  const media = renderData(request);
  const form = new FormData();
  form.append('file', data, fileName);
  return {
    form,
    payload: { content, payload: media && JSON.stringify(media), replyToMessageId },
    row: { content },
    skippedMembers: 0,
  };
}

function requireSendableSize({ data }: AttachmentUploadRequest): void {
  // Before the file is read: a film of some gigabytes would take the whole page with it.
  if (data.size <= maxAttachmentBytes) return;
  throw new MediaPayloadError(text('This file is larger than 200 MB. Choose a smaller one.'));
}

const reasonByCode: Readonly<Record<string, string>> = {
  PROTECTION_UNAVAILABLE: text(
    'Could not verify message protection. Reopen this chat and try again.',
  ),
  PEER_UNKNOWN: text('Conversation not ready. Reopen this chat and try again.'),
};

const textByStatus: Readonly<Record<number, string>> = {
  0: text('Upload failed. Check your connection and try again.'),
  401: text('Your session expired. Sign in again before uploading.'),
  413: text('This file is too large. Choose a lower video quality and try again.'),
};

function describeFailure(error: unknown): { title: string; detail: string; reason: string } {
  if (error instanceof SendError) {
    const { title, detail, code } = error;
    return { title, detail, reason: reasonByCode[code] ?? detail };
  }
  const title = text('Upload failed');
  const retry = text('Tap to retry, or check your connection.');
  if (isApiError(error)) {
    const reason = textByStatus[error.status] ?? error.message;
    return { title, detail: error.isRetryable ? retry : reason, reason };
  }
  if (error instanceof MediaPayloadError) {
    return { title, detail: error.message, reason: error.message };
  }
  if (error instanceof DOMException && error.name === 'NotReadableError') {
    const reason = text('This file has changed or is gone. Choose it again.');
    return { title, detail: reason, reason };
  }
  return { title, detail: retry, reason: text('Upload failed. Please try again.') };
}

function reportFailure(error: unknown, { onError }: AttachmentUploadRequest): void {
  const { title, detail, reason } = describeFailure(error);
  onError?.(translate(reason));
  toast.error(title, detail);
}

async function learnProtection(
  { userId, ended }: Session,
  request: AttachmentUploadRequest,
): Promise<Protocol | undefined> {
  try {
    return await requireProtection(userId, request, wording);
  } catch (error) {
    if (!ended.aborted) reportFailure(error, request);
    return undefined;
  }
}

/** Encrypts, uploads and queues what the row stands for. */
async function sendFile(
  { userId }: Session,
  request: AttachmentUploadRequest,
  protocol: Protocol,
  row: ChatMessage,
  signal: AbortSignal,
): Promise<void> {
  const { dialogId, dialogType, type } = request;
  const tempId = row.operationId ?? '';
  requireSendableSize(request);
  const prepared =
    protocol === null
      ? preparePlain(request)
      : await preparePrivate(protocol, userId, request, tempId, signal);
  signal.throwIfAborted();
  const ready = { ...row, ...prepared.row };
  store().addOptimistic(dialogId, ready);

  const onProgress = (fraction: number) => {
    store().patchMessage(dialogId, row.id, { _uploadProgress: fraction });
    request.onProgress?.(fraction);
  };
  const answer = await uploadDialogFile(dialogId, prepared.form, { onProgress, signal });
  signal.throwIfAborted();
  if (!answer?.fileUrl) throw new Error('The server did not say where the file is');
  const { fileUrl, fileName, fileSize } = answer;
  const file = protocol === null ? { fileUrl, fileName, fileSize } : { fileUrl };
  const optimistic = { ...ready, ...file, _uploadProgress: 1 };
  store().addOptimistic(dialogId, optimistic);
  await enqueueOutgoingMessage({
    userId,
    sessionVersion: useAuthStore.getState().sessionVersion,
    tempId,
    dialogId,
    dialogType,
    payload: { dialogId, type, tempId, ...prepared.payload, ...file },
    optimistic,
  });
  warnOfSkippedMembers(prepared.skippedMembers);
}

/** `onShown` runs just before the message appears in the conversation. */
async function startUpload(request: AttachmentUploadRequest, onShown = () => {}): Promise<boolean> {
  const { dialogId, localPreviewUrl, caption } = request;
  const session = currentSession();
  if (request.signal?.aborted || session === null) return false;
  connectSocket();
  const protocol = await learnProtection(session, request);
  if (protocol === undefined || request.signal?.aborted || session.ended.aborted) return false;

  const row = createRow(session, request, protocol !== null);
  const operationId = row.operationId ?? '';
  onShown();
  store().addOptimistic(dialogId, row);
  queryClient.setQueryData(queryKeys.dialogs, (dialogs) => applyMessageToDialogList(dialogs, row));
  const controller = new AbortController();
  const ends = [controller.signal, session.ended, request.signal].filter(
    (end) => end !== undefined,
  );
  const signal = AbortSignal.any(ends);
  uploadControllers.set(operationId, controller);
  setBusy(`upload ${operationId}`, true);
  uploadRetryRequests.set(operationId, request);
  if (localPreviewUrl) uploadPreviewUrls.set(operationId, localPreviewUrl);
  if (caption) keepUnsavedText(operationId, dialogId, caption);
  try {
    await sendFile(session, request, protocol, row, signal);
    endUnsavedText(operationId);
    // From here on the outbox sends it again: a second upload would be a second message.
    uploadRetryRequests.delete(operationId);
    // Only the list can still take it back, and has done so by now.
    return !controller.signal.aborted;
  } catch (error) {
    if (signal.aborted) {
      uploadRetryRequests.delete(operationId);
      endUnsavedText(operationId);
      releasePreview(operationId);
      store().removeOptimistic(dialogId, operationId);
      // The list still shows it as the last message.
      void queryClient.invalidateQueries({ queryKey: queryKeys.dialogs });
    } else {
      store().setSendStatus(dialogId, operationId, 'failed');
      reportFailure(error, request);
    }
    return false;
  } finally {
    uploadControllers.delete(operationId);
    setBusy(`upload ${operationId}`, false);
  }
}

/** Sends one file as a message. True when it is queued; a failure has been reported by then. */
export function uploadAttachment(request: AttachmentUploadRequest): Promise<boolean> {
  return startUpload(request);
}

export async function retryUpload(dialogId: number, operationId: string): Promise<void> {
  const request = uploadRetryRequests.get(operationId);
  if (request === undefined) {
    if (await retryOutboxItem(operationId)) return;
    toast.error('Retry unavailable', 'Choose the attachment again to resend it.');
    // Nothing can ever send what is left of it here.
    store().removeOptimistic(dialogId, operationId);
    return;
  }
  // A second tap must not upload it twice, and a retry that cannot begin must not lose the file.
  uploadRetryRequests.delete(operationId);
  const retry = new AbortController();
  uploadControllers.set(operationId, retry);
  store().setSendStatus(dialogId, operationId, 'sending');
  let isReplaced = false;
  await startUpload({ ...request, signal: retry.signal }, () => {
    isReplaced = true;
    uploadControllers.delete(operationId);
    uploadPreviewUrls.delete(operationId);
    endUnsavedText(operationId);
    store().removeOptimistic(dialogId, operationId);
  });
  if (isReplaced || retry.signal.aborted) return;
  uploadControllers.delete(operationId);
  uploadRetryRequests.set(operationId, request);
  store().setSendStatus(dialogId, operationId, 'failed');
}
