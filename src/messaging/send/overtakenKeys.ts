import type { DialogType } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import {
  isInOvertakenSession,
  isSealedAlike,
  noticeOwnDirectMessage,
} from '@/crypto/direct/overtakenSession';
import {
  isSealedAlike as isGroupSealedAlike,
  isOvertakenGroupKey,
  noticeOwnGroupMessage,
} from '@/crypto/group/overtakenKey';
import { findPeerId } from '@/messaging/guards/placement';
import { ensureOutboxLoaded, queuedItems } from '@/messaging/outbox/outboxQueue';

/*
 * Where a backup was restored or a browser profile copied, the account's own messages tell which keys have been used
 * elsewhere since. They are looked at before the first message after a start leaves, and whenever one arrives.
 */

type CatchUp = (userId: number) => Promise<void>;

let catchUp: CatchUp = async () => undefined;

/** `by` resolves once `noticeOwnMessage` has seen everything that was written while this page was not there. */
export function learnOwnMessages(by: CatchUp): void {
  catchUp = by;
}

/** Nothing that was encrypted may leave before this. */
export function ownMessagesKnown(userId: number): Promise<void> {
  return catchUp(userId);
}

/** Whether a message that waits here was sealed with the same key and nonce as one that the server has. */
async function isUsedTwice(
  userId: number,
  { dialogId, content, operationId, e2eeProtocol }: ChatMessage,
): Promise<boolean> {
  await ensureOutboxLoaded(userId);
  const isAlike = e2eeProtocol === 'OGS1' ? isGroupSealedAlike : isSealedAlike;
  return queuedItems(userId).some(
    ({ tempId, payload }) =>
      tempId !== operationId &&
      payload.dialogId === dialogId &&
      payload.e2eeProtocol === e2eeProtocol &&
      isAlike(payload.content, content),
  );
}

/** Fails only where it has to be looked at again. */
export async function noticeOwnMessage(userId: number, message: ChatMessage): Promise<void> {
  const { senderId, dialogId, content, e2eeProtocol } = message;
  if (senderId !== userId || content === '') return;
  const isDirect = e2eeProtocol === 'OMR1';
  if (!isDirect && e2eeProtocol !== 'OGS1') return;
  const peerId = isDirect ? await findPeerId(dialogId, userId) : undefined;
  try {
    const isTwice = await isUsedTwice(userId, message);
    if (!isDirect) await noticeOwnGroupMessage(userId, dialogId, content, isTwice);
    else if (peerId) await noticeOwnDirectMessage(userId, peerId, content, isTwice);
  } catch {
    // A key that cannot be read seals nothing, and what is no envelope was sealed with none.
  }
}

/** Whether something that waits was sealed with a key that has been used elsewhere. */
export function isSealedWithOvertakenKey(
  userId: number,
  { dialogId, dialogType, peerUserId }: Conversation,
  wire: string,
): Promise<boolean> {
  if (dialogType === 'group') return isOvertakenGroupKey(userId, dialogId, wire);
  return isInOvertakenSession(userId, peerUserId ?? 0, wire);
}

interface Conversation {
  dialogId: number;
  dialogType: DialogType;
  peerUserId?: number | null;
}
