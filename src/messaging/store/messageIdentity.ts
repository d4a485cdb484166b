import type { ChatMessage, EncryptionFields } from '@/contract/messages';
import type { Epoch } from '@/crypto/identity/e2eeStore';
import { normalizePublicKeyText } from '@/crypto/protocol/publicIdentity';

/** The key of the account `me` that the message was made for. */
export function ownPartyKey(message: EncryptionFields & { senderId: number }, me: number) {
  return (
    (message.senderId === me
      ? message.e2eeSenderPublicKeyAtSend
      : message.e2eePeerPublicKeyAtSend) ?? null
  );
}

/** The post-quantum key of the account `me` that the message was made for. */
export function ownPartyPqKey(message: EncryptionFields & { senderId: number }, me: number) {
  return message.senderId === me
    ? message.e2eeSenderPqPublicKeyAtSend
    : message.e2eePeerPqPublicKeyAtSend;
}

/** Whether a message that is sealed for the account `me` was made for these keys. */
export function isMadeForEpoch(message: ChatMessage, me: number, epoch: Epoch): boolean {
  const key = ownPartyKey(message, me);
  if (!key || normalizePublicKeyText(key) !== epoch.p256) return false;
  if (!message.e2eePqEnvelope) return true;
  const pqKey = ownPartyPqKey(message, me);
  return Boolean(pqKey) && normalizePublicKeyText(pqKey ?? '') === epoch.mlKem;
}

export function otherPartyKey(
  message: EncryptionFields & { senderId: number; sender?: { publicKey: string | null } },
  me: number,
) {
  if (message.senderId === me) return message.e2eePeerPublicKeyAtSend ?? null;
  return message.e2eeSenderPublicKeyAtSend ?? message.sender?.publicKey ?? null;
}

export function operationKeyOf(message: Pick<ChatMessage, 'operationId' | '_tempId'>) {
  return message.operationId || message._tempId || null;
}

export function isSameMessage(a: ChatMessage, b: ChatMessage): boolean {
  if (a.dialogId !== b.dialogId || a.senderId !== b.senderId) return false;
  // The server gives an operation one message. A second one would take the place of the first.
  if (a.id > 0 && b.id > 0) return a.id === b.id;
  const key = operationKeyOf(a);
  return key !== null && key === operationKeyOf(b);
}
