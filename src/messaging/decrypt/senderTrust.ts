import { classifySenderIdentity, getPeerIdentityPin } from '@/crypto/direct/peerPins';
import type { ChatMessage } from '@/messaging/records';

/**
 * Whether the sender's key that a message names is one of those that this device knows of that person.
 * History copies and old envelopes are opened with the named key, so that whoever can write a message into
 * the server's database could otherwise speak as any contact. Nothing is known yet of people without a
 * pin, nor of the time before it.
 */
export async function isKnownSenderKey(
  { senderId, createdAt }: Pick<ChatMessage, 'senderId' | 'createdAt'>,
  me: number,
  key: string,
): Promise<boolean> {
  if (senderId === me) return true;
  const pin = await getPeerIdentityPin(me, senderId);
  if (pin === undefined || Date.parse(createdAt) < pin.firstSeenAt) return true;
  // The key as it stands: one that cannot be normalised must count as changed, not as missing.
  return classifySenderIdentity(pin, key) !== 'changed';
}
