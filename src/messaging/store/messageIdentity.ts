import type { ChatMessage, EncryptionFields } from '@/contract/messages';

/** The key of the account `me` that the message was made for. */
export function ownPartyKey(message: EncryptionFields & { senderId: number }, me: number) {
  return (
    (message.senderId === me
      ? message.e2eeSenderPublicKeyAtSend
      : message.e2eePeerPublicKeyAtSend) ?? null
  );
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
