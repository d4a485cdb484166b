import { useRef } from 'react';
import type { ExpressionTag } from '@/contract/expressions';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import type { SendTarget } from '@/messaging/send/sealOutgoing';

function typeOfExpression(mimeType: string) {
  if (mimeType.startsWith('video/')) return 'video';
  // Animated stickers.
  return mimeType === 'application/gzip' ? 'file' : 'image';
}

/** Sends a sticker, GIF or gift, one at a time. It goes to the conversation that was open when it was chosen. */
export function useSendExpression(target: SendTarget) {
  const isSending = useRef(false);

  return async (data: Blob, fileName: string, exp: ExpressionTag): Promise<boolean> => {
    const before = useChatUiStore.getState();
    const isHere = (message: { dialogId: number } | null) => message?.dialogId === target.dialogId;
    if (isSending.current || isHere(before.editTarget)) return false;
    const reply = isHere(before.replyTarget) ? before.replyTarget : null;
    const mimeType = data.type || 'image/png';
    isSending.current = true;
    try {
      const { uploadAttachment } = await import('@/messaging/uploads/uploadAttachment');
      const isSent = await uploadAttachment({
        ...target,
        data,
        fileName,
        mimeType,
        type: typeOfExpression(mimeType),
        meta: { exp },
        localPreviewUrl: URL.createObjectURL(data),
        ...(reply && { replyToMessageId: reply.id }),
      });
      const { replyTarget, clearComposerTargets } = useChatUiStore.getState();
      if (isSent && reply && replyTarget?.id === reply.id) clearComposerTargets();
      return isSent;
    } finally {
      isSending.current = false;
    }
  };
}
