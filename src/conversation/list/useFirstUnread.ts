import { useMemo, useState } from 'react';
import { listedDialog } from '@/api/listedDialog';
import type { ChatMessage } from '@/contract/messages';
import { isTakenCall } from '@/messaging/dialogs/callEvent';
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
function fromOthers(
  messages: readonly ChatMessage[],
  { me, isGroup }: Reader,
  startId: number,
): ChatMessage[] {
  return messages.filter((message) => {
    const { id, senderId, isDeleted } = message;
    const isThere = id > 0 && id >= startId && !isDeleted;
    return isThere && senderId !== me && (isGroup || !isTakenCall(message));
  });
}

function unreadAtOpening(
  messages: readonly ChatMessage[],
  reader: Reader,
  count: number,
  startId = 0,
): UnreadAtOpening {
  const others = fromOthers(messages, reader, startId);
  const unread = others.filter(({ isRead, seenAt }) => !isRead && (reader.isGroup || !seenAt));
  const firstId = unread[0]?.id ?? 0;
  const reachesBack = firstId > 0 && firstId === others[0]?.id;
  const earlier = reachesBack ? Math.max(0, count - unread.length) : 0;
  return { count: unread.length + earlier, firstId, earlier };
}

/** The first unread message of those that are loaded by now; 0 for none. */
function firstUnreadOf(
  messages: readonly ChatMessage[],
  reader: Reader,
  { firstId, earlier }: UnreadAtOpening,
  startId = 0,
): number {
  if (earlier === 0) return firstId;
  const before = fromOthers(messages, reader, startId).filter(({ id }) => id < firstId);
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
  const { me, isGroup } = reader;
  const firstUnreadId = useMemo(
    () => atOpening && firstUnreadOf(messages, { me, isGroup }, atOpening, startId),
    [messages, me, isGroup, atOpening, startId],
  );
  return { firstUnreadId, unreadCount: atOpening?.count ?? 0 };
}
