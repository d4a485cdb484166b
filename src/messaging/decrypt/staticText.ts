import type { ChatMessage } from '@/contract/messages';
import { privateKeyFor, useE2eeStore } from '@/crypto/identity/e2eeStore';
import { decryptMessage, type PqOpening } from '@/crypto/protocol/envelopes/staticEnvelope';
import { noteOpenedText } from '@/crypto/replay';
import { findPeerId } from '@/messaging/guards/placement';
import { isKnownKey } from '@/messaging/guards/sender';
import { otherPartyKey, ownPartyKey } from '@/messaging/store/messageIdentity';

export interface StaticText {
  text: string;
  state: 'ok' | 'locked' | 'failed';
}

/** What opens everything in a message that was encrypted before there were protocols with sessions. */
export interface StaticOpening {
  privateKey: CryptoKey;
  otherKey: string;
  pq: PqOpening | null;
}

/** `envelope` is the post-quantum one of the part that is to be opened. */
export async function openStaticMessage(
  message: ChatMessage,
  me: number,
  envelope: string | null,
): Promise<StaticOpening | 'locked' | 'failed'> {
  const { dialogId, senderId, createdAt } = message;
  const { pqSecretKeyB64: secretKeyB64 } = useE2eeStore.getState();
  const ownPublicKey = ownPartyKey(message, me);
  const privateKey = ownPublicKey && privateKeyFor(ownPublicKey);
  if (!privateKey || (envelope && !secretKeyB64)) return 'locked';
  const otherKey = otherPartyKey(message, me);
  // Either side can write such an envelope in the name of the other.
  const otherId = senderId === me ? await findPeerId(dialogId, me) : senderId;
  // Without a peer, the account is gone that the conversation was with.
  const isKnown = !otherId || (await isKnownKey(me, otherId, otherKey ?? '', createdAt));
  if (!otherKey || !isKnown) return 'failed';
  const role = senderId === me ? 'sender' : 'peer';
  const pq = envelope && secretKeyB64 ? ({ envelope, secretKeyB64, role } as const) : null;
  return { privateKey, otherKey, pq };
}

/** Reads the text of such a message. Never rejects. */
export async function decryptStaticMessageText(
  message: ChatMessage,
  me: number,
): Promise<StaticText> {
  const { id: messageId, dialogId, senderId, revision, content } = message;
  const { e2eeIv: iv, e2eeHmac: hmac } = message;
  if (!iv) return { text: '', state: 'locked' };
  try {
    const keys = await openStaticMessage(message, me, message.e2eePqEnvelope);
    if (keys === 'locked') return { text: '', state: 'locked' };
    if (keys !== 'failed') {
      const { privateKey, otherKey, pq } = keys;
      const text = await decryptMessage({ content, iv, hmac }, privateKey, otherKey, pq);
      const origin = { userId: me, dialogId, messageId, senderId, revision };
      if (await noteOpenedText(origin, content)) return { text, state: 'ok' };
    }
  } catch {
    // Whatever was wrong with it, there is nothing to show.
  }
  return { text: '', state: 'failed' };
}
