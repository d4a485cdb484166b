/*
 * Serves the shared media of a dialog: a count for its info page and a list of the newest items.
 * Both start from the messages this member may see and use the same filter, so they agree on what
 * counts, though the list is cut to a limit and the count is not.
 */
import type { DialogMediaItem } from '../../../src/contract/messages.ts';
import { type Api, answer, limitParam } from '../../http.ts';
import {
  encryptionFieldsOf,
  type MessageRow,
  senderFor,
  visibleMessages,
} from '../../rows/messages.ts';
import { requireDialogCall } from '../dialogs/dialogCalls.ts';

/**
 * Whatever is neither text nor a call counts as media, so a new message type would appear here
 * without further change. Deleted messages keep their type and have to be left out by deletedAt.
 */
const isMedia = (message: MessageRow) =>
  message.deletedAt === null && message.type !== 'text' && message.type !== 'call';

export function addMediaRoutes(api: Api): void {
  api.get('/api/chat/dialogs/:id/info', (call) => {
    const { world, member } = requireDialogCall(call);
    return answer(call, {
      info: { mediaCount: visibleMessages(world, member).filter(isMedia).length },
    });
  });

  api.get('/api/chat/dialogs/:id/media', (call) => {
    const { world, userId, member } = requireDialogCall(call);
    // The limit is applied after the filter, so text messages in between do not shorten the list.
    const newest = visibleMessages(world, member).filter(isMedia).slice(-limitParam(call, 100));
    const media = newest.reverse().map((message): DialogMediaItem => {
      const sender = senderFor(world, message.senderId, userId);
      return {
        ...encryptionFieldsOf(message),
        id: message.id,
        dialogId: message.dialogId,
        senderId: message.senderId,
        operationId: message.operationId,
        revision: message.revision,
        content: message.content,
        type: message.type,
        url: message.fileUrl,
        filename: message.fileName,
        size: message.fileSize,
        payload: message.payload,
        createdAt: message.createdAt,
        sender,
        senderUsername: sender.username,
      };
    });
    return answer(call, { media });
  });
}
