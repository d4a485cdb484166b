import { decryptDirectMessage, encryptDirectMessage } from '@/crypto/direct/directMessages';
import { openSelfSealed, sealForSelf } from '@/crypto/identity/selfSeal';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import { ownMessagesKnown } from '@/messaging/send/overtakenKeys';
import { requireSession } from '@/session/session';

/** For another device of the account, or as a direct message to somebody else. */
export async function sealRoomKey(
  keys: OwnIdentity,
  userId: number,
  recipientId: number,
  text: string,
): Promise<string> {
  if (recipientId === userId) return sealForSelf(keys.privateKey, keys.publicKeyB64, text);
  await ownMessagesKnown(userId);
  requireSession(userId);
  // Not queued: the step of the keys is on the disk before this leaves.
  return (await encryptDirectMessage(keys, userId, recipientId, text)).wire;
}

export async function openRoomKey(
  keys: OwnIdentity,
  userId: number,
  senderId: number,
  sealed: string,
): Promise<string> {
  if (senderId === userId) return openSelfSealed(keys.privateKey, keys.publicKeyB64, sealed);
  return (await decryptDirectMessage(keys, userId, senderId, sealed)).plaintext;
}
