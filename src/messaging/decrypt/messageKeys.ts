import type { ChatMessage } from '@/contract/messages';
import { privateKeyFor, useE2eeStore } from '@/crypto/identity/e2eeStore';
import { ownPartyKey } from '@/messaging/store/messageIdentity';
import { currentSession } from '@/session/session';
import { requireVaultKey } from '@/storage/localVault';
import { textCacheEpoch } from './plaintextCache';

export function isDirectProtocolMessage(message: Pick<ChatMessage, 'e2eeProtocol'>): boolean {
  return message.e2eeProtocol === 'OMR1';
}

export function isGroupProtocolMessage(message: Pick<ChatMessage, 'e2eeProtocol'>): boolean {
  return message.e2eeProtocol === 'OGS1';
}

/** Whether the keys that this device has now can open the message. */
export function isMessageEpochCurrent(message: ChatMessage, me: number): boolean {
  if (!message.e2eeEncrypted) return true;
  const { privateKey, pqPublicKeyB64, pqSecretKeyB64 } = useE2eeStore.getState();
  if (isGroupProtocolMessage(message)) return privateKey !== null;
  const ownKey = ownPartyKey(message, me);
  if (!ownKey || privateKeyFor(ownKey) === null) return false;
  if (!message.e2eePqEnvelope) return true;
  const ownPqKey =
    message.senderId === me
      ? message.e2eeSenderPqPublicKeyAtSend
      : message.e2eePeerPqPublicKeyAtSend;
  return Boolean(pqSecretKeyB64 && pqPublicKeyB64 && ownPqKey?.trim() === pqPublicKeyB64.trim());
}

export function hasVaultKey(me: number): Promise<boolean> {
  return requireVaultKey(me).then(
    () => true,
    () => false,
  );
}

/** Notes account and keys of this moment. The answer tells later whether they are still in use. */
export function noteKeysInUse(): () => boolean {
  const session = currentSession();
  const epoch = textCacheEpoch();
  const { privateKey } = useE2eeStore.getState();
  return () =>
    currentSession() === session &&
    textCacheEpoch() === epoch &&
    useE2eeStore.getState().privateKey === privateKey;
}
