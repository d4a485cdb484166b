import { useEffect, useRef } from 'react';
import { getSocket } from '@/api/socket';
import type { ChatMessage } from '@/contract/messages';
import { onPageEvent } from '@/lib/pageEvents';
import { useMessageStore } from '@/messaging/store/messageStore';
import { isPageCovered, usePageCovered } from '@/page/pageCover';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { useAuthStore } from '@/session/authStore';
import { reportRead } from './reportRead';

/** Tells the server what the user sees, as long as the window has the focus and nothing lies over the app. */
export function useSeenSync(dialogId: number, messages: readonly ChatMessage[]): void {
  const me = useAuthStore(({ user }) => user?.id);
  const isCovered = usePageCovered();
  const reported = useRef({ dialogId, ids: new Set<number>() });

  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever hangs up reads what has arrived meanwhile
  useEffect(() => {
    if (reported.current.dialogId !== dialogId) reported.current = { dialogId, ids: new Set() };
    const { ids } = reported.current;
    // In a group somebody else may have seen a message first, which does not make it read here.
    const isNews = ({ id, senderId, seenAt, isRead }: ChatMessage) =>
      id > 0 && senderId !== me && !(seenAt && isRead) && !ids.has(id);

    const isLooking = () => document.hasFocus() && !isPageCovered();

    /** Gives whether there was anything to tell. */
    function report(): boolean {
      if (me === undefined || !isLooking()) return false;
      const news = messages.filter(isNews);
      if (news.length === 0) return false;
      for (const { id } of news) ids.add(id);
      const socket = getSocket();
      const messageIds = news.filter(({ seenAt }) => !seenAt).map(({ id }) => id);
      if (messageIds.length > 0 && useChatPrefsStore.getState().sendReadReceipts) {
        socket.emit('messages_seen', { dialogId, messageIds });
      }
      // Otherwise the next visit would take them for unread.
      useMessageStore.getState().markRead(dialogId, ids);
      reportRead(dialogId);
      return true;
    }
    // What was said as the line broke may be lost: the others would wait for it, and other devices count it as unread.
    function reportAgain(): void {
      if (ids.size === 0) return;
      ids.clear();
      if (!report() && isLooking()) reportRead(dialogId);
    }
    report();
    // Whoever comes back to the window reads what has arrived meanwhile.
    window.addEventListener('focus', report);
    const stopWaiting = onPageEvent('osmire:connected', reportAgain);
    return () => {
      window.removeEventListener('focus', report);
      stopWaiting();
    };
  }, [dialogId, messages, me, isCovered]);
}
