import { useEffect, useEffectEvent } from 'react';
import { isApiError } from '@/api/errors';
import type { ChatMessage } from '@/contract/messages';
import { cancelEdit } from '@/conversation/composer/text/useMessageField';
import { findLoadedMessage, useLoadedMessage } from '@/conversation/row/loadedMessage';
import { getMessage } from '@/messaging/api/messages';
import { decryptMessageText, knownText, readMessage } from '@/messaging/decrypt/messageText';
import { rememberPlaintext } from '@/messaging/decrypt/plaintextCache';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import {
  editedMessage,
  endUnsavedEdit,
  findUnsavedEdits,
  unsavedWords,
} from '@/messaging/drafts/unsavedEdits';
import { useUnsavedTexts } from '@/messaging/drafts/unsavedTexts';
import { addEarlierText } from '@/messaging/drafts/unsentText';
import { useMessageStore } from '@/messaging/store/messageStore';
import { currentUserId } from '@/session/authStore';

/** Null when it is gone. */
async function load(dialogId: number, id: number): Promise<ChatMessage | null> {
  try {
    return findLoadedMessage(dialogId, id) ?? (await getMessage(id));
  } catch (error) {
    if (isApiError(error) && [403, 404, 410].includes(error.status)) return null;
    throw error;
  }
}

/**
 * Goes on with an edit that was neither saved nor given up: its page was closed, or somebody answered a message in
 * between. `isWriting` tells whether somebody writes by now: it would take the field from under their fingers.
 */
export function useUnsavedEdit(
  dialogId: number,
  edited: ChatMessage | null,
  isWriting: () => boolean,
): void {
  const isUnsaved = useUnsavedTexts(() => editedMessage(dialogId) !== null);
  const isAnswering = useChatUiStore(({ replyTarget }) => replyTarget?.dialogId === dialogId);
  const isLoaded = useMessageStore(({ byDialog }) => byDialog[dialogId]?.loaded === true);
  const isWaiting = isUnsaved && edited === null && !isAnswering && isLoaded;

  useEffect(() => {
    findUnsavedEdits().catch(() => undefined);
  }, []);

  const goOn = useEffectEvent(async (signal: AbortSignal) => {
    const before = editedMessage(dialogId);
    // It has just been ended.
    if (before === null) return;
    const message = await load(dialogId, before.id);
    const words = unsavedWords(before);
    if (signal.aborted || words === undefined || isWriting()) return;
    if (message && !message.isDeleted && unsavedWords(message) !== undefined) {
      useChatUiStore.getState().setEditTarget(message);
      return;
    }
    // Changed or deleted on another device: the words wait in the field, unless they were saved.
    const now = message && (await readMessage(message, currentUserId() ?? 0));
    const isSaved = now?.text === words.trim();
    if (signal.aborted) return;
    endUnsavedEdit(before);
    if (!isSaved) addEarlierText(dialogId, words);
  });
  useEffect(() => {
    if (!isWaiting) return;
    const leaving = new AbortController();
    // Without a connection, the next visit tries again.
    goOn(leaving.signal).catch(() => undefined);
    return () => leaving.abort();
  }, [isWaiting]);

  // After a look through thousands of messages, the text of one on the screen may have left the memory.
  useEffect(() => {
    if (edited === null || knownText(edited) !== undefined) return;
    decryptMessageText(edited, currentUserId() ?? 0).then(({ text, state }) => {
      const { editTarget, setEditTarget } = useChatUiStore.getState();
      if (state !== 'ok' || editTarget !== edited) return;
      rememberPlaintext(edited, text);
      setEditTarget({ ...edited });
    });
  }, [edited]);

  // Its page was closed after "Save", and the server tells only now that it has the words.
  const current = useLoadedMessage(dialogId, edited?.id);
  useEffect(() => {
    if (edited === null || !current || current.revision === edited.revision) return;
    readMessage(current, currentUserId() ?? 0).then(({ text }) => {
      const { editTarget } = useChatUiStore.getState();
      if (editTarget === edited && text === unsavedWords(edited)?.trim()) cancelEdit(edited);
    });
  }, [edited, current]);
}
