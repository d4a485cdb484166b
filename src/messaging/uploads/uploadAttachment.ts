/*
 * Turns a chosen file into a message row that is shown at once, and hands both to an Upload, which
 * does the sending. The row's operation id ties together the message store, the upload registries
 * and the outbox, and a retry finds the file by it. A first send needs a session and a signal that
 * is not aborted; a retry needs the file still held in this page, or an item in the outbox.
 */
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { connectSocket } from '@/api/socket';
import type { ChatMessage } from '@/contract/messages';
import { applyMessageToDialogList } from '@/messaging/dialogs/dialogList';
import { retryOutboxItem } from '@/messaging/outbox/outbox';
import { createLocalMessage, timeInConversation } from '@/messaging/store/localMessage';
import { dialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { currentSession, type Session } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { renderData } from './prepareAttachment';
import { Upload } from './upload';
import { uploadControllers, uploadRetryRequests } from './uploadRegistry';
import type { AttachmentUploadRequest } from './uploadRequest';
import { noteFailure } from './waitingFiles';

const store = () => useMessageStore.getState();

function createRow({ user }: Session, request: AttachmentUploadRequest): ChatMessage {
  const { dialogId, dialogType, type, fileName, data, localPreviewUrl, caption } = request;
  // Without media details the payload is null. Otherwise it is the JSON text of what the screens
  // draw, for example '{"w":4}'.
  const media = renderData(request);
  return createLocalMessage(user, crypto.randomUUID(), {
    dialogId,
    type,
    fileName,
    fileSize: data.size,
    payload: media ? JSON.stringify(media) : null,
    e2eeEncrypted: dialogType !== 'channel',
    _uploadProgress: 0,
    ...(localPreviewUrl && { _localPreviewUrl: localPreviewUrl }),
    ...(caption && { _captionPlain: caption }),
  });
}

/**
 * Sends one file as a message. True when it is queued, or waits for a connection or for files before it; a failure has
 * been reported by then.
 */
export async function uploadAttachment(request: AttachmentUploadRequest): Promise<boolean> {
  // Signal, callbacks and the file before this one belong to this call alone. They are split off
  // so that they are not part of the file handed to the Upload; a retry runs without them.
  const { signal, onError, onProgress, after, ...file } = request;
  const session = currentSession();
  // Nothing has been shown yet, so there is no row to take back.
  if (signal?.aborted || session === null) return false;
  connectSocket();
  const row = createRow(session, request);
  const show = () => {
    // Until its turn, others may have written.
    const shown = { ...row, createdAt: timeInConversation(row.dialogId, Date.now()) };
    store().addOptimistic(row.dialogId, shown);
    queryClient.setQueryData(queryKeys.dialogs, (dialogs) =>
      applyMessageToDialogList(dialogs, shown),
    );
  };
  // A file that follows another gets its row later: show goes along to the Upload, to be called
  // when its turn comes.
  if (after === undefined) show();
  const watch = { signal, onError, onProgress };
  return new Upload(session, file, row, watch, after && { after, show }).run();
}

export async function retryUpload(dialogId: number, operationId: string): Promise<void> {
  const session = currentSession();
  // A second tap must not upload it twice.
  if (session === null || uploadControllers.has(operationId)) return;
  const file = uploadRetryRequests.get(operationId);
  const row = dialogEntry(dialogId).items.findLast((message) => message._tempId === operationId);
  // Without a held file the message may already be sealed and queued, so the outbox is asked
  // first. Only if it has nothing to retry is the row given up.
  if (file === undefined || row === undefined) {
    if (await retryOutboxItem(operationId)) return;
    toast.error('Retry unavailable', 'Choose the attachment again to resend it.');
    // Nothing can ever send what is left of it here.
    store().removeOptimistic(dialogId, operationId);
    return;
  }
  store().setSendStatus(dialogId, operationId, 'sending');
  const upload = new Upload(session, file, row);
  // A stored file has its failure noted on the device as well, and false takes that back. If this
  // cannot be written, the retry goes on all the same.
  if (file.isStored) await noteFailure(file, row, false).catch(() => undefined);
  await upload.run({ isRetry: true });
}
