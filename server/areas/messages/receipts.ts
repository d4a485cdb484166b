/*
 * Records that messages have reached their recipients or been seen by them, and lets the authors
 * know. A message that the reader wrote or that already carries the mark is left out first, so a
 * repeated report changes nothing and adds no journal entry. The socket handlers look up the
 * member before they change anything. How far a member has read is stored on the member, apart
 * from the seen time stored on the message.
 */
import { addToJournal } from '../../journal.ts';
import { findMember, saveMember } from '../../rows/conversations.ts';
import { type MessageRow, messagesOf, messagesTable, saveMessage } from '../../rows/messages.ts';
import { hasSwitchedOn } from '../../rows/privacy.ts';
import type { SocketArea } from '../../sockets.ts';
import type { World } from '../../world.ts';

function reportReceipts(world: World, messages: readonly MessageRow[]): void {
  for (const { id: messageId, dialogId, senderId } of messages) {
    addToJournal(world, [senderId], {
      eventType: 'message.receipt',
      entityType: 'message_receipt',
      entityId: messageId,
      payload: { dialogId, messageId },
    });
  }
}

/** A device of the recipient has these messages now. */
export function markDelivered(
  world: World,
  messages: readonly MessageRow[],
  recipientId: number,
): void {
  // The time is kept per message and not per recipient: in a group the first member who is not the
  // author sets it, and later calls find it filled.
  const news = messages.filter(
    (message) => message.senderId !== recipientId && message.deliveredAt === null,
  );
  for (const message of news) {
    message.deliveredAt = world.isoNow();
    saveMessage(world, message);
  }
  reportReceipts(world, news);
}

function markSeen(world: World, userId: number, dialogId: number, messageIds: number[]): void {
  const seenAt = world.isoNow();
  const idsByAuthor = new Map<number, number[]>();
  const news: MessageRow[] = [];
  // The ids come from the client. The Set drops repeats, and an unknown id yields undefined, which
  // the next test skips together with messages of other conversations.
  for (const id of new Set(messageIds)) {
    const message = world.table(messagesTable).get(id);
    if (message?.dialogId !== dialogId || message.senderId === userId) continue;
    if (message.seenAt !== null) continue;
    message.seenAt = seenAt;
    // Whatever was seen has also arrived, so a missing delivery time is filled in and an earlier
    // one is kept.
    message.deliveredAt ??= seenAt;
    saveMessage(world, message);
    news.push(message);
    // Each author gets one event with their own messages only: 4 and 6 by one author and 5 by
    // another make two events, [4, 6] and [5].
    const ids = idsByAuthor.get(message.senderId);
    if (ids === undefined) idsByAuthor.set(message.senderId, [id]);
    else ids.push(id);
  }
  for (const [authorId, ids] of idsByAuthor) {
    world.hub.toUser(authorId, 'messages_seen', { dialogId, messageIds: ids, seenAt });
  }
  reportReceipts(world, news);
}

export const receiptSockets: SocketArea = {
  events: {
    mark_read: ({ world, userId }, { dialogId }) => {
      const member = findMember(world, dialogId, userId);
      const newest = messagesOf(world, dialogId).at(-1)?.id ?? 0;
      // The position only moves forward, and an empty conversation counts as 0. With readUpTo 7
      // and newest 9 it becomes 9; the same event again stops here.
      if (member === undefined || member.readUpTo >= newest) return;
      member.readUpTo = newest;
      saveMember(world, member);
      addToJournal(world, [userId], {
        eventType: 'dialog.read',
        entityType: 'dialog',
        entityId: dialogId,
        payload: { dialogId },
      });
    },
    messages_seen: ({ world, userId }, { dialogId, messageIds }) => {
      if (findMember(world, dialogId, userId) === undefined || !Array.isArray(messageIds)) return;
      // With the setting off nothing is stored either, so seenAt stays null. The unread position
      // in mark_read does not depend on it.
      if (hasSwitchedOn(world, userId, 'readReceipts')) {
        markSeen(world, userId, dialogId, messageIds);
      }
    },
  },
};
