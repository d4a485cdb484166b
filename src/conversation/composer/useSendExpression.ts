import { useRef } from 'react';
import type { ExpressionTag } from '@/contract/expressions';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { useMessageStore } from '@/messaging/store/messageStore';

function typeOfExpression(mimeType: string) {
  if (mimeType.startsWith('video/')) return 'video';
  // Animated stickers.
  return mimeType === 'application/gzip' ? 'file' : 'image';
}

const findSent = (dialogId: number, fileName: string) =>
  useMessageStore
    .getState()
    .byDialog[dialogId]?.items.findLast((message) => message.fileName === fileName);

/** Sends a sticker, GIF or gift, one at a time. It goes to the conversation that was open when it was chosen. */
export function useSendExpression(target: SendTarget) {
  const isSending = useRef(false);
  /** The name of the file by what was chosen. */
  const lastNames = useRef(new Map<string, string>());

  return async (data: Blob, fileName: string, exp: ExpressionTag): Promise<boolean | 'kept'> => {
    const before = useChatUiStore.getState();
    const isHere = (message: { dialogId: number } | null) => message?.dialogId === target.dialogId;
    if (isSending.current || isHere(before.editTarget)) return false;
    const reply = isHere(before.replyTarget) ? before.replyTarget : null;
    const mimeType = data.type || 'image/png';
    const chosen = JSON.stringify([target.dialogId, reply?.id, exp, mimeType, data.size]);
    const lastName = lastNames.current.get(chosen) ?? '';
    isSending.current = true;

    const send = async () => {
      const { retryUpload, uploadAttachment } = await import(
        '@/messaging/uploads/uploadAttachment'
      );
      // What failed waits in the conversation to be tried again: chosen once more, it must not become two.
      const failed = findSent(target.dialogId, lastName);
      if (failed?._status === 'failed') {
        await retryUpload(target.dialogId, failed.operationId ?? '');
        return findSent(target.dialogId, lastName)?._status !== 'failed';
      }
      lastNames.current.set(chosen, fileName);
      return uploadAttachment({
        ...target,
        data,
        fileName,
        mimeType,
        type: typeOfExpression(mimeType),
        meta: { exp },
        localPreviewUrl: URL.createObjectURL(data),
        ...(reply && { replyToMessageId: reply.id }),
      });
    };
    try {
      const isSent = await send();
      const { replyTarget, clearComposerTargets } = useChatUiStore.getState();
      if (isSent && reply && replyTarget?.id === reply.id) clearComposerTargets();
      if (isSent) return true;
      return findSent(target.dialogId, lastNames.current.get(chosen) ?? '') ? 'kept' : false;
    } finally {
      isSending.current = false;
    }
  };
}
