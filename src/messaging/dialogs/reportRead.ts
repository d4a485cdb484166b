import { listedDialog } from '@/api/listedDialog';
import { getSocket, isSocketConnected } from '@/api/socket';
import type { ChatMessage } from '@/contract/messages';
import { timeOf } from '@/lib/timeOf';
import { getMessages } from '@/messaging/api/messages';
import { whenAccountLeaves } from '@/session/accounts';
import { currentSession, type Session } from '@/session/session';
import { isEvent, mayBeEvent, showReadInDialogList } from './dialogNews';
import { knownMessagesOf } from './knownLastMessages';

/**
 * What was read and the server has not confirmed: conversations, with the time of the newest message that was here then.
 * There may be no connection, or one that is dead already.
 */
const unconfirmed = new Map<number, number>();
whenAccountLeaves(() => unconfirmed.clear());

export const confirmRead = (dialogId: number) => unconfirmed.delete(dialogId);

/** By the server's clock, which no message has that is still on its way there. */
function newestTime(dialogId: number): number {
  const last = listedDialog(dialogId)?.lastMessage;
  const stored = knownMessagesOf(dialogId).items.findLast(({ id }) => id > 0);
  const listed = (last?._id ?? 1) > 0 ? last : null;
  return Math.max(timeOf(listed?.createdAt), timeOf(stored?.createdAt));
}

/** Tells the server that everything in the conversation has been read; no receipt goes out. */
export function reportRead(dialogId: number): void {
  const isConnected = isSocketConnected();
  // The server is silent about what it had as read before.
  const isNews = (listedDialog(dialogId)?.unreadCount ?? 0) > 0;
  if (!isConnected || isNews) unconfirmed.set(dialogId, newestTime(dialogId));
  if (isConnected) getSocket().emit('mark_read', { dialogId });
  showReadInDialogList(dialogId);
}

const MOST_MISSED = 30;

/** Whether something has been written since that nobody has read on any device. */
async function hasNews(dialogId: number, since: number, session: Session): Promise<boolean> {
  const { userId: me, ended } = session;
  const { messages } = await getMessages(dialogId, { limit: MOST_MISSED }, ended);
  const isNew = ({ senderId, isRead, isDeleted, createdAt }: ChatMessage) =>
    senderId !== me && !isRead && !isDeleted && timeOf(createdAt) > since;
  for (const message of messages.filter(isNew)) {
    if (!mayBeEvent(message) || !(await isEvent(message, me))) return true;
  }
  return false;
}

/**
 * For a new connection. The server takes all that it has by now for read: said as late as this, it would hide on every
 * device what has come while this one was away.
 */
export async function reportReadMeanwhile(): Promise<void> {
  const session = currentSession();
  if (session === null) return;
  for (const [dialogId, since] of [...unconfirmed]) {
    // What cannot be asked waits for the next connection: a conversation that is gone holds up no other.
    const isUnread = await hasNews(dialogId, since, session).catch(() => null);
    if (session.ended.aborted || !isSocketConnected()) return;
    if (isUnread === null) continue;
    if (unconfirmed.get(dialogId) === since) unconfirmed.delete(dialogId);
    if (!isUnread) reportRead(dialogId);
  }
}
