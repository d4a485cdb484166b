import { useEffect } from 'react';
import { getSocket } from '@/api/socket';
import { useActiveBranchStore } from '@/conversation/categories/activeBranchStore';
import { useMessageSelectionStore } from '@/conversation/row/messageSelectionStore';
import { isPositiveId } from '@/lib/ids';
import { sendPageEvent } from '@/lib/pageEvents';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { useMessageStore } from '@/messaging/store/messageStore';

/** Tells the server which conversation is open, and ends with it whatever must not reach the next one. */
export function useVisit(dialogId: number): void {
  useEffect(() => {
    if (!isPositiveId(dialogId)) return;
    // A folder that was being made when the conversation was left would show now.
    useActiveBranchStore.getState().clear(dialogId);
    const socket = getSocket();
    const join = () => socket.emit('join_dialog', { dialogId });
    // Without a connection this would wait for the next one, which joins anyway.
    if (socket.connected) join();
    socket.on('connect', join);
    return () => {
      socket.off('connect', join);
      if (socket.connected) socket.emit('leave_dialog', { dialogId });
      useMessageSelectionStore.getState().clear();
      useActiveBranchStore.getState().clear(dialogId);
      const { replyTarget, getDraft, ...composer } = useChatUiStore.getState();
      // Half an answer goes on as one: its words stay in the field as well.
      const isAnswered = replyTarget !== null && getDraft(replyTarget.dialogId).trim() !== '';
      if (!isAnswered) composer.clearComposerTargets();
      composer.setPendingMediaFiles([]);
    };
  }, [dialogId]);

  const isReadable = useMessageStore(({ byDialog }) => byDialog[dialogId]?.loaded === true);
  useEffect(() => {
    if (!isReadable || !isPositiveId(dialogId)) return;
    sendPageEvent('osmire:zubi-activity', { type: 'chat', id: String(dialogId) });
  }, [dialogId, isReadable]);
}
