import type { ChatMessage } from '@/contract/messages';
import { privateKeyFor, useE2eeStore } from '@/crypto/identity/e2eeStore';
import { isMadeForEpoch, ownPartyKey, ownPartyPqKey } from '@/messaging/store/messageIdentity';
import { currentSession } from '@/session/session';
import { requireVaultKey } from '@/storage/localVault';
import { textCacheEpoch } from './plaintextCache';

export function isDirectProtocolMessage(message: Pick<ChatMessage, 'e2eeProtocol'>): boolean {
  return message.e2eeProtocol === 'OMR1';
}

export function isGroupProtocolMessage(message: Pick<ChatMessage, 'e2eeProtocol'>): boolean {
  return message.e2eeProtocol === 'OGS1';
}

/**
 * Whether the message was made for the keys that this device has now. While they are being opened, those that it had last
 * tell: they open nothing, but what was opened with them can be read.
 */
export function isMessageEpochCurrent(message: ChatMessage, me: number): boolean {
  if (!message.e2eeEncrypted) return true;
  const { status, privateKey, lastEpoch, pqPublicKeyB64, pqSecretKeyB64 } = useE2eeStore.getState();
  if (privateKey === null) {
    if (status !== 'loading' || lastEpoch === null) return false;
    return isGroupProtocolMessage(message) || isMadeForEpoch(message, me, lastEpoch);
  }
  if (isGroupProtocolMessage(message)) return true;
  const ownKey = ownPartyKey(message, me);
  if (!ownKey || privateKeyFor(ownKey) === null) return false;
  if (!message.e2eePqEnvelope) return true;
  const ownPqKey = ownPartyPqKey(message, me);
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
