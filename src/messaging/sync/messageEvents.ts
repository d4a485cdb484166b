/*
 * Turns what the socket reports about messages into changes of the message store, the dialog list
 * and the outbox, and into notifications or toasts. `messageEvents` ties each event name to its
 * handler. New messages and acknowledgements pass through `receivedMessage` and
 * `withOwnControlText` first, so the store and the dialog list get the same completed object. The
 * handlers keep no state here: they read the store afresh for each event, and edits or reactions
 * for messages that are not loaded are dropped.
 */
import type { SocketHandlers } from '@/api/socket';
import type {
  DeletedMessage,
  EditedMessage,
  MessageAck,
  OperationFailure,
  ReactionChange,
  RealtimeError,
  SeenMessages,
} from '@/contract/events';
import type { ChatMessage } from '@/contract/messages';
import {
  discountDeletion,
  showDeletionInDialogList,
  showInDialogList,
} from '@/messaging/dialogs/dialogNews';
import { receivedMessage } from '@/messaging/guards/localFields';
import { notifyIncomingMessage } from '@/messaging/notifications/notifyIncomingMessage';
import { acknowledgeOutboxItem, failOutboxItem } from '@/messaging/outbox/outbox';
import { getPendingControlPlaintext } from '@/messaging/send/controlEvents';
import { noticeOwnMessage } from '@/messaging/send/overtakenKeys';
import { forgetTexts } from '@/messaging/store/forgetMessages';
import { useMessageStore } from '@/messaging/store/messageStore';
import { currentUserId } from '@/session/authStore';
import { toast } from '@/ui/overlays/toast';
import { noteArrival, takeMessage } from './takeMessage';

/** An own event that shows no message comes back as one that this device could not read. */
function withOwnControlText(message: ChatMessage, operationId = message.operationId): ChatMessage {
  const me = currentUserId();
  if (me === null || message.senderId !== me) return message;
  const text = getPendingControlPlaintext(me, message.dialogId, operationId);
  return text === undefined ? message : { ...message, _plaintext: text };
}

/**
 * The message is in the store before its arrival is noted, so whoever learns from `hasJustArrived`
 * that it is here can rely on that. The promise of `noticeOwnMessage` is noted with it: if that
 * work fails, the message counts as not arrived. With nobody signed in there is no such work, and
 * `noteArrival` falls back to a resolved promise.
 */
function handleNewMessage(sent: ChatMessage): void {
  const message = receivedMessage(sent);
  takeMessage(withOwnControlText(message));
  const me = currentUserId();
  noteArrival(message.id, me === null ? undefined : noticeOwnMessage(me, message));
  if (message.senderId !== me && message.type !== 'call') {
    void notifyIncomingMessage(message);
  }
}

/**
 * `tempId` is the key for all three lookups: the pending control text, the outbox item and the
 * provisional entry in the store. The message's own `operationId` is not used here.
 */
function handleMessageAck({ tempId, message }: MessageAck): void {
  const stored = withOwnControlText(receivedMessage(message), tempId);
  void acknowledgeOutboxItem(tempId, stored);
  useMessageStore.getState().reconcileAck(message.dialogId, tempId, stored);
  showInDialogList(stored);
}

function handleMessageEdited(edit: EditedMessage): void {
  const { dialogId, messageId, content, revision } = edit;
  const { byDialog, patchMessage } = useMessageStore.getState();
  const shown = byDialog[dialogId]?.items.find(({ id }) => id === messageId);
  // Whoever edited it here has the text already, and could not decrypt it again.
  if (shown === undefined || shown.content === content) return;
  // A message without a revision counts as revision 1. So an edit with revision 2 is taken, while
  // the same edit arriving again, or a late revision 1 after it, changes nothing.
  if (revision <= (shown.revision ?? 1)) return;
  // Whatever the edit leaves out is set to null or false explicitly. Otherwise the new content
  // could stand beside the envelope, copies or keys of the previous revision, which do not belong
  // to it.
  patchMessage(dialogId, messageId, {
    content,
    // A text that is stored under an earlier revision gives way to what another tab has read before.
    revision,
    payload: edit.payload ?? null,
    editedAt: edit.editedAt ?? null,
    e2eeEncrypted: edit.e2eeEncrypted ?? false,
    e2eeProtocol: edit.e2eeProtocol ?? null,
    e2eeIv: edit.e2eeIv ?? null,
    e2eeHmac: edit.e2eeHmac ?? null,
    e2eePqEnvelope: edit.e2eePqEnvelope ?? null,
    e2eeSelfCopy: edit.e2eeSelfCopy ?? null,
    e2eeRecipientCopy: edit.e2eeRecipientCopy ?? null,
    e2eeSenderPublicKeyAtSend: edit.e2eeSenderPublicKeyAtSend ?? null,
    e2eePeerPublicKeyAtSend: edit.e2eePeerPublicKeyAtSend ?? null,
    e2eeSenderPqPublicKeyAtSend: edit.e2eeSenderPqPublicKeyAtSend ?? null,
    e2eePeerPqPublicKeyAtSend: edit.e2eePeerPqPublicKeyAtSend ?? null,
  });
}

function handleMessageDeleted({ dialogId, messageId, deletedAt }: DeletedMessage): void {
  const deletion = { isDeleted: true, deletedAt, content: '' };
  // This comes before the patch, while the store still holds the message as it was; the patch then
  // empties its content.
  discountDeletion(dialogId, messageId);
  useMessageStore.getState().patchMessage(dialogId, messageId, deletion);
  showDeletionInDialogList(dialogId, messageId);
  forgetTexts([messageId]);
}

function handleMessagesSeen({ dialogId, messageIds, seenAt }: SeenMessages): void {
  useMessageStore.getState().markSeen(dialogId, messageIds, seenAt);
}

function handleReactionUpdated({ messageId, emoji, count, userIds }: ReactionChange): void {
  const { byDialog, applyReaction } = useMessageStore.getState();
  // The event names no dialog, so the loaded ones are searched for the message. Object keys are
  // strings, hence the `Number` below.
  const found = Object.entries(byDialog).find(([, { items }]) =>
    items.some(({ id }) => id === messageId),
  );
  if (found === undefined) return;
  // A count of 0 passes null instead of an entry; a count of 2 passes the count with its user ids.
  applyReaction(Number(found[0]), messageId, emoji, count > 0 ? { count, userIds } : null);
}

/**
 * Only `send_message` asks the outbox, and an answer of false ends here without a toast. Other
 * operations skip that call and go straight to the toast.
 */
async function handleOperationFailed(failure: OperationFailure): Promise<void> {
  const { operation, operationId, retryable, message } = failure;
  // Sent by the queue and by a new connection at once, a message is refused twice; and whoever sent an event
  // past the queue tells of its failure.
  const isTold = operation === 'send_message' && !(await failOutboxItem(operationId, retryable));
  if (isTold) return;
  if (retryable) toast.error('Message not delivered', message);
  else toast.error('Message rejected', message);
}

function handleRealtimeError({ message, code, operationId }: RealtimeError): void {
  // `operation_failed` tells of it.
  if (operationId) return;
  if (code === 'E2EE_REQUIRED') {
    toast.error('Encryption required', 'Restore your encryption keys to send in this chat.');
  } else {
    toast.error('Realtime error', message);
  }
}

export const messageEvents = {
  new_message: handleNewMessage,
  message_ack: handleMessageAck,
  message_edited: handleMessageEdited,
  message_deleted: handleMessageDeleted,
  messages_seen: handleMessagesSeen,
  reaction_updated: handleReactionUpdated,
  operation_failed: handleOperationFailed,
  error: handleRealtimeError,
} satisfies SocketHandlers;
