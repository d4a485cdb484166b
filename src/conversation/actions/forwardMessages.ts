import { askAgain } from '@/api/askAgain';
import type { DialogDetail, DialogSummary } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { saveScrollPlace } from '@/conversation/list/scrollPlaces';
import { getDialog } from '@/messaging/api/dialogs';
import { displayResult } from '@/messaging/decrypt/displayResult';
import { knownText } from '@/messaging/decrypt/messageText';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { withProvenSender } from '@/messaging/guards/provenSender';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { sendTextMessage } from '@/messaging/send/sendText';
import { currentSession } from '@/session/session';

export interface ForwardItem {
  message: ChatMessage;
  /** The words that people read. */
  text: string;
}

/** Where a private message came from stands in its sealed part alone: the server could write the field beside it. */
function originOf(message: ChatMessage): ChatMessage['forwardedFrom'] {
  if (!message.e2eeEncrypted) return message.forwardedFrom;
  const { privatePayload } = displayResult(message, knownText(message) ?? '', 'ok');
  return privatePayload?.forwardedFrom ?? null;
}

/** The list of conversations may not know the keys of the other person yet. */
export async function sendTargetOf(
  dialog: DialogSummary | DialogDetail,
  myId: number,
): Promise<SendTarget> {
  const { dialogId, type: dialogType = 'direct', savedMessages } = dialog;
  const { peerId, peerPublicKey, peerPqPublicKey } = getDialogDisplayInfo(dialog);
  const known = { dialogId, dialogType, peerUserId: peerId, peerPublicKey, peerPqPublicKey };
  if (dialogType !== 'direct' || (peerPublicKey && peerPqPublicKey)) return known;
  const detail = await askAgain(() => getDialog(dialogId));
  const person = detail.participants?.find(({ userId }) => (userId === myId) === savedMessages);
  return {
    ...known,
    peerUserId: person?.userId ?? null,
    peerPublicKey: person?.publicKey ?? null,
    peerPqPublicKey: person?.pqPublicKey ?? null,
  };
}

/** Sends the words once more, in the order in which they were written. Gives how many are on their way. */
export async function forwardMessages(
  items: readonly ForwardItem[],
  dialog: DialogSummary,
): Promise<number> {
  const session = currentSession();
  if (session === null) return 0;
  const target = await sendTargetOf(dialog, session.userId);
  let sent = 0;
  for (const { message, text } of items.toSorted((a, b) => a.message.id - b.message.id)) {
    if (session.ended.aborted) return 0;
    const forwardedFrom = originOf(message) ?? {
      id: message.id,
      senderUsername: withProvenSender(message).sender.username || null,
    };
    if (await sendTextMessage({ ...target, text, forwardedFrom })) sent += 1;
  }
  if (session.ended.aborted) return 0;
  // Whoever follows what they have sent finds it, not the place where they stopped reading there.
  if (sent > 0) saveScrollPlace(session.userId, target.dialogId, null);
  return sent;
}
