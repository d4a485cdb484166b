import { useMemo, useState } from 'react';
import { listedDialog } from '@/api/listedDialog';
import type { ChatMessage } from '@/contract/messages';
import { useMessageStore } from '@/messaging/store/messageStore';

/** What was unread when a conversation was opened. From then on everything in it counts as read. */
interface UnreadAtOpening {
  /** In all, also of those that were not loaded. */
  count: number;
  /** The first that was loaded; 0 for none. */
  firstId: number;
  /** How many more stand before it. */
  earlier: number;
}

interface Reader {
  me: number;
  /** Where somebody else may have seen a message first. */
  isGroup: boolean;
}

/** Those that count, of the messages that reach to the newest without a gap. */
const fromOthers = (messages: readonly ChatMessage[], me: number, startId: number) =>
  messages.filter(
    ({ id, senderId, isDeleted }) => id > 0 && id >= startId && senderId !== me && !isDeleted,
  );

function unreadAtOpening(
  messages: readonly ChatMessage[],
  { me, isGroup }: Reader,
  count: number,
  startId = 0,
): UnreadAtOpening {
  const others = fromOthers(messages, me, startId);
  const unread = others.filter(({ isRead, seenAt }) => !isRead && (isGroup || !seenAt));
  const firstId = unread[0]?.id ?? 0;
  const reachesBack = firstId > 0 && firstId === others[0]?.id;
  const earlier = reachesBack ? Math.max(0, count - unread.length) : 0;
  return { count: unread.length + earlier, firstId, earlier };
}

/** The first unread message of those that are loaded by now; 0 for none. */
function firstUnreadOf(
  messages: readonly ChatMessage[],
  me: number,
  { firstId, earlier }: UnreadAtOpening,
  startId = 0,
): number {
  if (earlier === 0) return firstId;
  const before = fromOthers(messages, me, startId).filter(({ id }) => id < firstId);
  return before.slice(-earlier)[0]?.id ?? firstId;
}

/** Where the unread messages begin, as far as they are loaded; null until it is known what is new. */
export function useFirstUnread(
  dialogId: number,
  messages: readonly ChatMessage[],
  reader: Reader,
  isReady: boolean,
): { firstUnreadId: number | null; unreadCount: number } {
  const startId = useMessageStore(({ byDialog }) => byDialog[dialogId]?.nextBeforeId) ?? 0;
  const [atOpening, setAtOpening] = useState<UnreadAtOpening | null>(null);
  if (isReady && atOpening === null) {
    const count = listedDialog(dialogId)?.unreadCount ?? 0;
    setAtOpening(unreadAtOpening(messages, reader, count, startId));
  }
  const { me } = reader;
  const firstUnreadId = useMemo(
    () => atOpening && firstUnreadOf(messages, me, atOpening, startId),
    [messages, me, atOpening, startId],
  );
  return { firstUnreadId, unreadCount: atOpening?.count ?? 0 };
}
