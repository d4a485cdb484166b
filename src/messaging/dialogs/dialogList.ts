import type { DialogLastMessage, DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { sortDialogs } from './sortDialogs';

function lastMessageOf(message: ChatMessage): DialogLastMessage {
  return {
    content: message.content,
    type: message.type,
    createdAt: message.createdAt,
    senderId: message.senderId,
    senderUsername: message.sender.username,
    dialogId: message.dialogId,
    e2eeEncrypted: message.e2eeEncrypted,
    e2eeIv: message.e2eeIv,
    e2eeHmac: message.e2eeHmac,
    e2eePqEnvelope: message.e2eePqEnvelope,
    e2eeSenderPublicKeyAtSend: message.e2eeSenderPublicKeyAtSend,
    e2eePeerPublicKeyAtSend: message.e2eePeerPublicKeyAtSend,
    e2eeSenderPqPublicKeyAtSend: message.e2eeSenderPqPublicKeyAtSend,
    e2eePeerPqPublicKeyAtSend: message.e2eePeerPqPublicKeyAtSend,
  };
}

/** The own clock dates a message until the server has: that must not keep it from the top. */
function isOutdated(message: ChatMessage, last: DialogLastMessage | null): boolean {
  if (last === null || message.id <= 0) return false;
  const isLastItself = message.senderId === last.senderId && message.content === last.content;
  return !isLastItself && Date.parse(message.createdAt) < Date.parse(last.createdAt);
}

/**
 * The list with this message as the last one of its conversation; the same list when nothing changes. A
 * reaction or a receipt brings old messages here again, which must not replace a later one.
 */
export function applyMessageToDialogList<List extends DialogSummary[] | undefined>(
  list: List,
  message: ChatMessage,
): List | DialogSummary[] {
  const shown = list?.find(({ dialogId }) => dialogId === message.dialogId);
  if (list === undefined || shown === undefined || isOutdated(message, shown.lastMessage)) {
    return list;
  }
  const lastMessage = lastMessageOf(message);
  return sortDialogs(
    list.map((dialog) => (dialog === shown ? { ...dialog, lastMessage } : dialog)),
  );
}
