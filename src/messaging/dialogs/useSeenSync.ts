import { useEffect, useRef } from 'react';
import { getSocket } from '@/api/socket';
import type { ChatMessage } from '@/contract/messages';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { useAuthStore } from '@/session/authStore';
import { reportRead } from './dialogNews';

/** Tells the server what the user sees, as long as the window has the focus. */
export function useSeenSync(dialogId: number, messages: readonly ChatMessage[]): void {
  const me = useAuthStore(({ user }) => user?.id);
  const reported = useRef({ dialogId, ids: new Set<number>() });

  useEffect(() => {
    if (reported.current.dialogId !== dialogId) reported.current = { dialogId, ids: new Set() };
    const { ids } = reported.current;
    // In a group somebody else may have seen a message first, which does not make it read here.
    const isNews = ({ id, senderId, seenAt, isRead }: ChatMessage) =>
      id > 0 && senderId !== me && !(seenAt && isRead) && !ids.has(id);

    function report(): void {
      if (me === undefined || !document.hasFocus()) return;
      const news = messages.filter(isNews);
      if (news.length === 0) return;
      for (const { id } of news) ids.add(id);
      const socket = getSocket();
      const messageIds = news.filter(({ seenAt }) => !seenAt).map(({ id }) => id);
      if (messageIds.length > 0 && useChatPrefsStore.getState().sendReadReceipts) {
        socket.emit('messages_seen', { dialogId, messageIds });
      }
      // Otherwise the next visit would take them for unread.
      useMessageStore.getState().markRead(dialogId, ids);
      reportRead(dialogId);
    }
    report();
    // Whoever comes back to the window reads what has arrived meanwhile.
    window.addEventListener('focus', report);
    return () => window.removeEventListener('focus', report);
  }, [dialogId, messages, me]);
}
