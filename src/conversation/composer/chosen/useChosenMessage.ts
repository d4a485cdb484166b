import { useEffect, useRef } from 'react';
import { cancelEdit, type MessageField } from '@/conversation/composer/text/useMessageField';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { unsavedWords } from '@/messaging/drafts/unsavedEdits';
import { useBackHandler } from '@/page/useBackHandler';
import { currentUserId } from '@/session/authStore';
import { lastEditableMessage } from './lastEditableMessage';
import { useUnsavedEdit } from './useUnsavedEdit';

const BACK_PRIORITY = 60;

export type ChosenMessage = ReturnType<typeof useChosenMessage>;

/** The message that somebody answers or edits. */
export function useChosenMessage(dialogId: number, { ref, edited }: MessageField) {
  const reply = useChatUiStore(({ replyTarget }) =>
    replyTarget?.dialogId === dialogId ? replyTarget : null,
  );
  const message = edited ?? reply;
  /** What was answered when the conversation was left, until somebody has done with it. */
  const lastReply = useRef(reply?.id);
  /** Since the conversation was opened, or the message was chosen. */
  const hasTyped = useRef(false);
  useUnsavedEdit(dialogId, edited, () => hasTyped.current);

  function cancel() {
    if (edited) cancelEdit(edited);
    else useChatUiStore.getState().clearComposerTargets();
  }
  useBackHandler(message !== null, cancel, BACK_PRIORITY);

  const id = message?.id;
  useEffect(() => {
    if (id !== lastReply.current) lastReply.current = undefined;
    if (id === undefined) return;
    hasTyped.current = false;
    // Nobody has chosen it just now: on a touch screen this would open the keyboard.
    const { editTarget } = useChatUiStore.getState();
    const goesOn = editTarget ? unsavedWords(editTarget) !== undefined : id === lastReply.current;
    if (goesOn && !matchMedia('(pointer: fine)').matches) return;
    // After the menu in which it was chosen has given the focus back.
    const frame = requestAnimationFrame(() => ref.current?.focus({ preventScroll: true }));
    return () => cancelAnimationFrame(frame);
  }, [id, ref]);

  return {
    message,
    isEditing: edited !== null,
    cancel,
    /** False when there is none. */
    editLast(): boolean {
      const last = lastEditableMessage(dialogId, currentUserId() ?? 0);
      if (last) useChatUiStore.getState().setEditTarget(last);
      return last !== undefined;
    },
    noteTyping: () => {
      hasTyped.current = true;
    },
  };
}
