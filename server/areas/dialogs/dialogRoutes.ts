/*
 * Maps the HTTP calls on conversations to row changes and notices: listing, opening, deleting,
 * pinning, theme and pinned message. Handlers that need a body await it first and then look up the
 * caller's membership, so that check, change and save run without a pause. What concerns just the
 * caller's own view is stored on the membership and told to the caller alone. What is shared is
 * stored on the conversation and announced to its members.
 */
import {
  type Api,
  answer,
  type Call,
  idParam,
  Refusal,
  readBody,
  requireUserId,
  textField,
} from '../../http.ts';
import { requirePermission, saveDialog, saveMember } from '../../rows/conversations.ts';
import { messagesOf, requireMessage } from '../../rows/messages.ts';
import { findUser, findUserByName } from '../../rows/users.ts';
import { deleteDialog } from './deletion.ts';
import { requireDialogCall } from './dialogCalls.ts';
import { announceDialog, tellOfDialog } from './dialogNews.ts';
import { dialogDetail, dialogSummaries } from './dialogViews.ts';
import { openDirectDialog } from './newDialogs.ts';

/**
 * The pin belongs to the caller's membership, so other members neither see it nor hear of it.
 * Unpinning sends the same event type; clients have to read the new state from pinnedAt.
 */
function setPinned(call: Call, pinned: boolean): Response {
  const { world, userId, dialog, member } = requireDialogCall(call);
  member.pinnedAt = pinned ? world.isoNow() : null;
  saveMember(world, member);
  tellOfDialog(world, dialog.id, 'dialog.pinned', [userId]);
  return answer(call, {});
}

export function addDialogRoutes(api: Api): void {
  api.get('/api/chat/dialogs', (call) =>
    answer(call, { dialogs: dialogSummaries(call.get('world'), requireUserId(call)) }),
  );

  api.post('/api/chat/dialogs', async (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const peer = findUserByName(
      world,
      textField(await readBody<{ username: string }>(call), 'username'),
    );
    if (peer === undefined) throw new Refusal(404, 'This person was not found.');
    return answer(call, { dialogId: openDirectDialog(world, userId, peer.id).id });
  });

  // Saved messages are a direct conversation in which both sides are the caller.
  api.post('/api/chat/dialogs/saved', (call) => {
    const userId = requireUserId(call);
    return answer(call, { dialogId: openDirectDialog(call.get('world'), userId, userId).id });
  });

  api.post('/api/chat/dialogs/with/:userId', (call) => {
    const userId = requireUserId(call);
    const world = call.get('world');
    const peerId = idParam(call, 'userId');
    if (findUser(world, peerId) === undefined) throw new Refusal(404, 'This person was not found.');
    return answer(call, { dialogId: openDirectDialog(world, userId, peerId).id });
  });

  api.get('/api/chat/dialogs/:id', (call) => {
    const { world, dialog, member } = requireDialogCall(call);
    return answer(call, dialogDetail(world, { dialog, member }));
  });

  api.delete('/api/chat/dialogs/:id', async (call) => {
    const { scope } = await readBody<{ scope: 'self' | 'everyone' }>(call);
    const { world, userId, dialog, member } = requireDialogCall(call);
    if (scope === 'everyone') {
      // Either person may delete a direct conversation for both, whereas a group or channel needs
      // its owner.
      if (dialog.type !== 'direct' && member.role !== 'owner') {
        throw new Refusal(403, 'Only the owner can delete this for everyone.');
      }
      deleteDialog(world, dialog.id);
    } else if (scope === 'self') {
      member.clearedAt = world.isoNow();
      // Clearing hides messages by a mark instead of removing them. With messages 3, 7 and 9 the
      // mark becomes 9, so a later message 10 shows up again as the last one. An empty
      // conversation gets 0.
      member.clearedUpTo = messagesOf(world, dialog.id).at(-1)?.id ?? 0;
      saveMember(world, member);
      tellOfDialog(world, dialog.id, 'dialog.cleared', [userId]);
    } else throw new Refusal(400, 'Choose for whom the conversation is deleted.');
    return answer(call, {});
  });

  api.post('/api/chat/dialogs/:id/pin', (call) => setPinned(call, true));
  api.delete('/api/chat/dialogs/:id/pin', (call) => setPinned(call, false));

  api.put('/api/chat/dialogs/:id/theme', async (call) => {
    const { accent } = await readBody<{ accent: string | null }>(call);
    const { world, dialog, member } = requireDialogCall(call);
    requirePermission({ dialog, member }, 'changeInfo');
    // Null takes the accent away. Otherwise exactly six hex digits in either case are needed:
    // "#3366FF" passes, while "#36f" and a missing value are refused.
    if (accent !== null && !(typeof accent === 'string' && /^#[0-9a-f]{6}$/i.test(accent))) {
      throw new Refusal(400, 'Choose a colour like #3366ff.');
    }
    dialog.themeAccent = accent;
    saveDialog(world, dialog);
    announceDialog(world, dialog.id, 'dialog_theme_updated');
    return answer(call, {});
  });

  api.put('/api/chat/dialogs/:id/pinned-message', async (call) => {
    const { messageId } = await readBody<{ messageId: number | null }>(call);
    const { world, userId, dialog, member } = requireDialogCall(call);
    requirePermission({ dialog, member }, 'pinMessages');
    if (messageId !== null) {
      const { message } = requireMessage(world, Number(messageId), userId);
      // A message from another conversation is answered like a missing one, even if the caller can
      // read it there. Without this check a conversation could point to a message that its members
      // cannot open.
      if (message.dialogId !== dialog.id || message.deletedAt !== null) {
        throw new Refusal(404, 'This message was not found.');
      }
    }
    // Null unpins, which is why it skips the message checks above. One field holds the pin, so a
    // new one replaces the old.
    dialog.pinnedMessageId = messageId as number | null;
    saveDialog(world, dialog);
    announceDialog(world, dialog.id, 'message_pinned');
    return answer(call, {});
  });
}
