import * as v from 'valibot';
import { readable } from '@/contract/fields';
import { type ChatMessage, type MessagePage, storedMessage } from '@/contract/messages';
import { currentSession } from '@/session/session';

/**
 * Beside its text a message carries a copy for its author's devices and one for its reader's. Each weighs more than all
 * the rest, so the one that this account cannot open stays with the server.
 */
function withOwnCopies(message: ChatMessage): ChatMessage {
  const { senderId, e2eeSenderPublicKeyAtSend, e2eePeerPublicKeyAtSend } = message;
  const me = currentSession()?.userId;
  const isForBoth = e2eeSenderPublicKeyAtSend === e2eePeerPublicKeyAtSend;
  // What the schema gives was filled field by field. Browsers keep such objects as tables, which weigh five times more
  // than this literal.
  if (me === undefined || isForBoth) return { ...message };
  return { ...message, [senderId === me ? 'e2eeRecipientCopy' : 'e2eeSelfCopy']: null };
}

/**
 * The message without the fields that only this device sets, which the schema does not name. `_plaintext` is shown as
 * it stands: a server that sent it along would put words into anybody's mouth.
 */
export function receivedMessage(message: unknown): ChatMessage {
  return withOwnCopies(v.parse(storedMessage, message));
}

export function receivedPage(page: MessagePage): MessagePage {
  return { ...page, messages: readable(storedMessage, page.messages).map(withOwnCopies) };
}
