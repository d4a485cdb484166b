import { useEffect, useRef, useState } from 'react';
import { useDirectProviderAi } from '@/ai/direct-provider/useDirectProviderAi';
import { getSocket } from '@/api/socket';
import type { ChatComposerProps } from '@/conversation/composer/composerProps';
import {
  composerMaxLength,
  finishEdit,
  type MessageField,
} from '@/conversation/composer/text/useMessageField';
import { findLoadedMessage } from '@/conversation/row/loadedMessage';
import { useMessageSelectionStore } from '@/conversation/row/messageSelectionStore';
import { useIdentityChangeStore } from '@/crypto/identity/identityChangeStore';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { unsavedWords } from '@/messaging/drafts/unsavedEdits';
import { addLaterText, giveBack, startSending } from '@/messaging/drafts/unsentText';
import { editTextMessage } from '@/messaging/send/editText';
import { type SendFailure, useComposerSend } from '@/messaging/send/sendText';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { currentSession } from '@/session/session';
import { hapticLight } from '@/ui/haptics';
import { toast } from '@/ui/overlays/toast';
import { questionToAdvisor, questionToAssistant } from './addressee';

export type Sending = ReturnType<typeof useSending>;

/** What becomes of the text in the field: a message, an edit, or a question to an assistant. */
export function useSending(composer: ChatComposerProps, field: MessageField) {
  const { dialogId, dialogType, peerUserId, onConversationPrompt, onAdvisorPrompt } = composer;
  const sendText = useComposerSend(composer);
  const { run: askProvider, thinking } = useDirectProviderAi(dialogId, {
    ids: () => useMessageSelectionStore.getState().ids,
    clear: () => {
      // Elsewhere, others have been chosen by now.
      if (!closed.current) useMessageSelectionStore.getState().clear();
    },
  });
  const [failure, setFailure] = useState<SendFailure | null>(null);
  const [isSaving, setSaving] = useState(false);
  const [hasJustSent, setJustSent] = useState(false);
  const [waitingSends, setWaitingSends] = useState(0);
  const isAsking = useRef(false);
  const isSavingNow = useRef(false);
  const closed = useRef(false);
  useEffect(() => {
    closed.current = false;
    return () => {
      closed.current = true;
    };
  }, []);

  // Whoever has just accepted somebody's new keys would read on that these are in the way.
  useEffect(
    () =>
      useIdentityChangeStore.subscribe(({ peers }, before) => {
        if (peers.size < before.peers.size) setFailure(null);
      }),
    [],
  );

  function tellTyping(isTyping: boolean) {
    // Without a connection, volatile events are dropped; others would all leave when it is back.
    getSocket().volatile.emit('typing', { dialogId, isTyping });
  }

  function noteTyping() {
    setJustSent(false);
    if (field.isWriting() || field.edited || !useChatPrefsStore.getState().shareTyping) return;
    tellTyping(true);
  }

  /** Takes the next message at once, though this one may wait for keys. */
  async function sendMessage(text: string): Promise<void> {
    const session = currentSession();
    if (session === null) return;
    const { replyTarget, clearComposerTargets } = useChatUiStore.getState();
    const reply = replyTarget?.dialogId === dialogId ? replyTarget : null;
    const answer = reply ? { replyToMessageId: reply.id } : {};
    const operationId = startSending(dialogId, text, { dialogType, peerUserId, ...answer });
    setJustSent(true);
    if (reply) clearComposerTargets();
    tellTyping(false);
    field.ref.current?.focus({ preventScroll: true });
    setWaitingSends((count) => count + 1);
    const isSent = await sendText(text, {
      operationId,
      waitsForConnection: true,
      ...answer,
      onFailure: (reason) => {
        if (!closed.current) setFailure(reason);
      },
    });
    setWaitingSends((count) => count - 1);
    if (session.ended.aborted) return;
    if (isSent) {
      hapticLight();
      return;
    }
    const standsAlone = giveBack(operationId);
    const targets = useChatUiStore.getState();
    const isFree = targets.replyTarget === null && targets.editTarget === null;
    if (reply && standsAlone && isFree && !closed.current) targets.setReplyTarget(reply);
  }

  async function saveMessageEdit(text: string): Promise<void> {
    const { edited } = field;
    // A second request would name the same revision, and fail although the first has been saved.
    if (edited === null || isSavingNow.current) return;
    isSavingNow.current = true;
    setSaving(true);
    const outcome = await editTextMessage({ ...composer, message: edited, text });
    isSavingNow.current = false;
    setSaving(false);
    if (outcome === 'failed') return;
    const typed = unsavedWords(edited)?.trimStart() ?? text;
    // Who has gone on writing behind the words has begun the next message.
    const next = typed.startsWith(text) ? typed.slice(text.length).trimStart() : '';
    const hasGoneOn = next !== '';
    addLaterText(dialogId, next);
    const words = typed.startsWith(text) ? text : typed;
    const isSaved = outcome === 'saved' && words === text;
    const current = findLoadedMessage(dialogId, edited.id);
    finishEdit(edited, isSaved ? undefined : words, current, hasGoneOn);
  }

  async function sendComposerMessage(): Promise<void> {
    const text = field.ref.current?.value.trim() ?? '';
    if (text === '' || isAsking.current) return;
    if (field.edited) return saveMessageEdit(text);

    const question = questionToAssistant(text);
    if (question !== null) {
      if (onConversationPrompt) {
        field.write('');
        onConversationPrompt(question);
      } else {
        toast.info('The assistant is not available yet', 'Your text stays in the message field.');
      }
      return;
    }
    const advisorQuestion = onAdvisorPrompt ? questionToAdvisor(text) : null;
    if (advisorQuestion !== null) {
      field.write('');
      onAdvisorPrompt?.(advisorQuestion);
      return;
    }

    setFailure(null);
    const session = currentSession();
    isAsking.current = true;
    const { handled, draft } = await askProvider(text).finally(() => {
      isAsking.current = false;
    });
    if (closed.current || session?.ended.aborted) return;
    if (!handled) await sendMessage(text);
    else if (draft !== undefined) takeAnswer(draft.slice(0, composerMaxLength));
    // The field was disabled meanwhile, and has lost the focus with that.
    else if (document.activeElement === document.body) {
      field.ref.current?.focus({ preventScroll: true });
    }
  }

  function takeAnswer(answer: string) {
    const { editTarget, setDraft } = useChatUiStore.getState();
    if (editTarget?.dialogId === dialogId) setDraft(dialogId, answer);
    else field.write(answer);
  }

  return {
    sendComposerMessage,
    sendText,
    thinking,
    isSaving,
    /** Whether a message is still on its way to the outbox. */
    isSending: waitingSends > 0,
    /** Until somebody types again. */
    hasJustSent,
    /** After each change of the text. */
    noteTyping,
    failure,
    dismissFailure: () => setFailure(null),
  };
}
