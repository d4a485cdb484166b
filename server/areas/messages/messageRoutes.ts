/*
 * Reads, edits, deletes and reacts to messages that are already stored. The routes for a single
 * message look it up through requireMessage with the caller's id, and the changing ones then
 * follow one order: check, change the row, save it, send the live event to the members, and record
 * the news with tellOfMessage. Edits and deletions raise the revision, by which an edit made from
 * an outdated copy is noticed. Deleting empties a message but keeps its row.
 */
import type { MessageEdit, MessagePage } from '../../../src/contract/messages.ts';
import { isEmoji } from '../../../src/lib/emoji.ts';
import {
  type Api,
  answer,
  idParam,
  limitParam,
  Refusal,
  readBody,
  requireUserId,
  textField,
} from '../../http.ts';
import {
  isManager,
  type MemberRow,
  memberIdsOf,
  requireMayWrite,
  saveDialog,
} from '../../rows/conversations.ts';
import {
  encryptionFieldsOf,
  forgetMessages,
  type MessageRow,
  messageFor,
  placeAfter,
  requireMessage,
  saveMessage,
  tellOfMessage,
  visibleMessages,
} from '../../rows/messages.ts';
import type { World } from '../../world.ts';
import { requireDialogCall } from '../dialogs/dialogCalls.ts';
import { announceDialog } from '../dialogs/dialogNews.ts';
import { markDelivered } from './receipts.ts';
import { readEncryptionFields, requireProtocol } from './sending.ts';

/**
 * Cuts one page from the newest end and says where the next older one begins. With visible ids 3,
 * 5, 8 and 9 and a limit of 2, the first page is 8 and 9 with nextBeforeId 8; asking before 8
 * gives 3 and 5, and null because nothing is left.
 */
function readPage(
  world: World,
  member: MemberRow,
  { limit, beforeId, since }: { limit: number; beforeId: number; since: string },
) {
  const visible = visibleMessages(world, member);
  const older = beforeId > 0 ? visible.slice(0, placeAfter(visible, beforeId - 1)) : visible;
  // The times are compared as text, which works as long as both are ISO strings of the same form.
  // A message changed exactly at the given time is left out.
  const wanted = since === '' ? older : older.filter((message) => message.changedAt > since);
  const page = wanted.slice(-limit);
  const hasMore = wanted.length > page.length;
  return { page, hasMore, nextBeforeId: hasMore ? (page[0]?.id ?? null) : null };
}

function emptyMessage(world: World, message: MessageRow, deletedAt: string): void {
  // The address of the file is read before it is cleared below, since forgetMessages needs it to
  // decide about the file.
  const { id, fileUrl } = message;
  message.deletedAt = deletedAt;
  message.updatedAt = deletedAt;
  message.revision += 1;
  Object.assign(message, readEncryptionFields({}), {
    content: '',
    payload: null,
    fileUrl: null,
    fileName: null,
    fileSize: null,
    replyToId: null,
    forwardedFromId: null,
    reactions: {},
  });
  // Saved before forgetMessages, so that the search for other messages with the same file no
  // longer finds this one.
  saveMessage(world, message);
  forgetMessages(world, [{ id, fileUrl }]);
}

export function addMessageRoutes(api: Api): void {
  api.get('/api/chat/dialogs/:id/messages', (call) => {
    const { world, userId, member } = requireDialogCall(call);
    const { page, hasMore, nextBeforeId } = readPage(world, member, {
      limit: limitParam(call, 50),
      beforeId: Number(call.req.query('beforeId') || 0),
      since: call.req.query('since') ?? '',
    });
    markDelivered(world, page, userId);
    const messages = page.map((message) => messageFor(world, message, member));
    return answer<MessagePage>(call, { messages, hasMore, nextBeforeId });
  });

  api.get('/api/chat/messages/:id', (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const { message, member } = requireMessage(world, idParam(call, 'id'), userId);
    markDelivered(world, [message], userId);
    return answer(call, { message: messageFor(world, message, member) });
  });

  api.patch('/api/chat/messages/:id', async (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    // The body is awaited before the message is looked up. From there on nothing waits, so no
    // other request can change the message between the check of its revision and the save.
    const body = await readBody<MessageEdit>(call);
    const { message, member, dialog } = requireMessage(world, idParam(call, 'id'), userId);
    if (message.senderId !== userId) throw new Refusal(403, 'Only its author can edit a message.');
    if (message.deletedAt !== null) throw new Refusal(404, 'This message was deleted.');
    requireMayWrite(world, { dialog, member });
    const content = textField(body, 'content', 1_000_000);
    const encryption = readEncryptionFields(body);
    requireProtocol(dialog, encryption);
    // If two devices both edit revision 4, the first makes it 5 and the second, still expecting 4,
    // gets the 409 instead of overwriting the other's text.
    if (body.expectedRevision !== message.revision) {
      throw new Refusal(409, 'This message was changed in the meantime.');
    }
    const editedAt = world.isoNow();
    Object.assign(message, encryption, {
      content,
      editedAt,
      updatedAt: editedAt,
      revision: message.revision + 1,
    });
    saveMessage(world, message);
    world.hub.toUsers(memberIdsOf(world, dialog.id), 'message_edited', {
      ...encryptionFieldsOf(message),
      dialogId: dialog.id,
      messageId: message.id,
      content,
      payload: message.payload,
      editedAt,
      revision: message.revision,
    });
    tellOfMessage(world, message, 'message.edited');
    return answer(call, { message: messageFor(world, message, member) });
  });

  api.delete('/api/chat/messages/:id', (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const { message, member, dialog } = requireMessage(world, idParam(call, 'id'), userId);
    // In a direct dialog only the author may delete; elsewhere a manager may as well.
    if (message.senderId !== userId && (dialog.type === 'direct' || !isManager(member))) {
      throw new Refusal(403, 'You cannot delete this message.');
    }
    // Deleting a message twice gives the same answer again, but no second event and no higher
    // revision.
    if (message.deletedAt === null) {
      const deletedAt = world.isoNow();
      emptyMessage(world, message, deletedAt);
      world.hub.toUsers(memberIdsOf(world, dialog.id), 'message_deleted', {
        dialogId: dialog.id,
        messageId: message.id,
        deletedAt,
      });
      tellOfMessage(world, message, 'message.deleted');
      // The pin would otherwise go on pointing at an emptied message.
      if (dialog.pinnedMessageId === message.id) {
        dialog.pinnedMessageId = null;
        saveDialog(world, dialog);
        announceDialog(world, dialog.id, 'message_pinned');
      }
    }
    return answer(call, { message: messageFor(world, message, member) });
  });

  api.put('/api/chat/messages/:id/reaction', async (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const body = await readBody<{ emoji: string; active: boolean }>(call);
    const { message } = requireMessage(world, idParam(call, 'id'), userId);
    const emoji = textField(body, 'emoji', 64);
    if (!isEmoji(emoji)) throw new Refusal(400, 'Choose a reaction.');
    if (message.deletedAt !== null) throw new Refusal(404, 'This message was deleted.');
    // The user is taken out first and put back only if the reaction is active, so repeating a
    // request does not count them twice. From users 3 and 7, an active request of 7 gives 3 and 7
    // again, an inactive one gives 3.
    const userIds = (message.reactions[emoji] ?? []).filter((id) => id !== userId);
    if (body.active === true) userIds.push(userId);
    // When the last user is gone the emoji's key is dropped as well, so no empty list stays in the
    // row.
    const { [emoji]: _, ...others } = message.reactions;
    message.reactions = userIds.length > 0 ? { ...message.reactions, [emoji]: userIds } : others;
    saveMessage(world, message);
    // The event carries the full list of users for this emoji, not the difference, so a client can
    // replace what it has.
    const change = { messageId: message.id, emoji, count: userIds.length, userIds };
    world.hub.toUsers(memberIdsOf(world, message.dialogId), 'reaction_updated', change);
    tellOfMessage(world, message, 'message.reaction');
    return answer(call, {});
  });
}
