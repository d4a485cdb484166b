/*
 * Sends expression media as attachments and the current position as a text message. Both wait for
 * something slow, so each looks again afterwards at what may have changed: the reply target for
 * media, the session for a location.
 */
import { useRef } from 'react';
import type { ExpressionTag } from '@/contract/expressions';
import { formatLocationMessage } from '@/conversation/row/locationMessage';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import type { SendText } from '@/messaging/send/sendText';
import { getCurrentPosition } from '@/page/getCurrentPosition';
import { currentSession } from '@/session/session';
import { toast, useToastStore } from '@/ui/overlays/toast';

function typeOfExpression(mimeType: string) {
  if (mimeType.startsWith('video/')) return 'video';
  // Animated stickers.
  return mimeType === 'application/gzip' ? 'file' : 'image';
}

/** What the composer sends besides words. It goes to the conversation that was open when it was chosen. */
export function useTools(target: SendTarget, sendText: SendText) {
  // A ref changes at once, without waiting for a render, so a second press right after the first
  // already sees it.
  const isSendingExpression = useRef(false);

  async function sendExpressionMedia(
    data: Blob,
    fileName: string,
    exp: ExpressionTag,
  ): Promise<boolean> {
    const before = useChatUiStore.getState();
    const isHere = (message: { dialogId: number } | null) => message?.dialogId === target.dialogId;
    // False also means that nothing was tried: another expression is on its way, or a message of
    // this conversation is being edited.
    if (isSendingExpression.current || isHere(before.editTarget)) return false;
    const reply = isHere(before.replyTarget) ? before.replyTarget : null;
    // A blob without a type has an empty string here and is sent as a PNG image.
    const mimeType = data.type || 'image/png';
    isSendingExpression.current = true;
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
      // Read anew after the upload: a reply chosen meanwhile has another id and must stay.
      const { replyTarget, clearComposerTargets } = useChatUiStore.getState();
      if (isSent && reply && replyTarget?.id === reply.id) clearComposerTargets();
      return isSent;
    } finally {
      // Released on failure too, or one thrown error would block every later expression.
      isSendingExpression.current = false;
    }
  }

  async function sendLocation(live: boolean): Promise<void> {
    // Taken before the wait, so that a position arriving after this session has ended is dropped
    // instead of sent.
    const session = currentSession();
    const notice = toast.info('Getting your location…');
    try {
      // The notice goes away whether the position was found or refused.
      const position = await getCurrentPosition().finally(() =>
        useToastStore.getState().dismiss(notice),
      );
      if (session === null || session.ended.aborted) return;
      await sendText(formatLocationMessage(position, live));
    } catch {
      // Whoever has signed out meanwhile is not told of the failure.
      if (session?.ended.aborted) return;
      toast.error('Location unavailable', 'Allow location access to share where you are.');
    }
  }

  return { sendExpressionMedia, sendLocation };
}
