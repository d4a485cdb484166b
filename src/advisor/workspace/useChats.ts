/*
 * Connects the chat store with the open advisor: it opens the user's chats while the advisor is
 * active, closes them afterwards, and returns the actions for the list. Each action first settles
 * what happens to a running question, then changes the store. Deleting and clearing also rewrite
 * the stored history.
 */
import { type RefObject, useEffect, useState } from 'react';
import { leaveAsk, stopAsk } from '@/advisor/asking/askAdvisor';
import { patchAsk } from '@/advisor/asking/askState';
import { saveAdvisorMemory } from '@/advisor/asking/saveAdvisorMemory';
import { dropSentQuestion, returnSentQuestion, typeQuestion } from '@/advisor/asking/typedQuestion';
import {
  activeIn,
  activeSession,
  clearChat,
  deleteChat,
  openChats,
  renameChat,
  selectChat,
  startChat,
  useChatStore,
} from '@/advisor/chats/chatStore';
import { type AdvisorRecord, readAdvisorRecord } from '@/advisor/preferences/advisorRecord';

interface ChatsOptions {
  userId: number;
  savedDialogId: number;
  isActive: boolean;
  known: () => AdvisorRecord;
  field: RefObject<HTMLTextAreaElement | null>;
}

/** The chats of the open advisor, and what can be done with them. */
export function useChats({ userId, savedDialogId, isActive, known, field }: ChatsOptions) {
  const [isListOpen, setListOpen] = useState(false);
  useEffect(() => {
    if (!isActive) return;
    // The loader supplies the history of the stored record, or an empty list if there is none.
    const close = openChats(userId, async () => (await readAdvisorRecord(userId))?.history ?? []);
    return () => {
      // The running question is left before the chats it belongs to are closed.
      leaveAsk();
      close();
    };
  }, [userId, isActive]);
  const state = useChatStore();
  const session = activeIn(state);
  const shownId = session?.id;
  useEffect(() => {
    if (shownId !== undefined) void returnSentQuestion(shownId);
  }, [shownId]);

  /** What was deleted must not come back from what the advisor goes on from. */
  function forgetHistory() {
    // Read from the store and not from session above, which still holds the state from before the
    // deletion in this same handler.
    const history = activeSession()?.turns ?? [];
    void saveAdvisorMemory(userId, savedDialogId, { history }, known()).catch(() => undefined);
  }

  return {
    sessions: state.sessions,
    session,
    isListOpen,
    openList: () => setListOpen(true),
    closeList: () => setListOpen(false),
    start() {
      leaveAsk();
      typeQuestion('');
      patchAsk({ error: '' });
      startChat();
      setListOpen(false);
      // The list gives the focus back to its button as it goes.
      setTimeout(() => field.current?.focus(), 50);
    },
    select(id: string) {
      // Picking the chat already shown only closes the list and does not disturb its running
      // question.
      if (id !== activeSession()?.id) {
        leaveAsk();
        patchAsk({ error: '' });
        selectChat(id);
      }
      setListOpen(false);
    },
    rename: renameChat,
    remove(id: string) {
      // Only the shown chat's question is stopped; for another chat its sent question is dropped.
      if (id === activeSession()?.id) stopAsk();
      else dropSentQuestion(id);
      // Has to come before forgetHistory, which saves the turns of whichever chat is active by
      // then.
      deleteChat(id);
      forgetHistory();
    },
    clear() {
      stopAsk();
      const session = activeSession();
      if (session) clearChat(session.id);
      forgetHistory();
    },
  };
}
