import type { ChatMessage } from '@/contract/messages';
import { decryptMessage } from '@/crypto/envelopes/staticEnvelope';
import { privateKeyFor, useE2eeStore } from '@/crypto/identity/e2eeStore';
import { noteOpenedText } from '@/crypto/replay';
import { findPeerId } from '@/messaging/guards/placement';
import { isKnownKey } from '@/messaging/guards/sender';
import { otherPartyKey, ownPartyKey } from '@/messaging/store/messageIdentity';

export interface StaticText {
  text: string;
  state: 'ok' | 'locked' | 'failed';
}

/** Reads an encrypted message from before there were protocols with sessions. Never rejects. */
export async function decryptStaticMessageText(
  message: ChatMessage,
  me: number,
): Promise<StaticText> {
  const { dialogId, senderId, createdAt, content } = message;
  const { e2eeIv: iv, e2eeHmac: hmac, e2eePqEnvelope: envelope } = message;
  const { pqSecretKeyB64: secretKeyB64 } = useE2eeStore.getState();
  const ownPublicKey = ownPartyKey(message, me);
  const privateKey = ownPublicKey && privateKeyFor(ownPublicKey);
  if (!iv || !privateKey || (envelope && !secretKeyB64)) return { text: '', state: 'locked' };
  const otherKey = otherPartyKey(message, me);
  const pq =
    envelope && secretKeyB64
      ? { envelope, secretKeyB64, role: senderId === me ? ('sender' as const) : ('peer' as const) }
      : null;
  try {
    // Either side can write such an envelope in the name of the other.
    const otherId = senderId === me ? await findPeerId(dialogId, me) : senderId;
    // Without a peer, the account is gone that the conversation was with.
    const isKnown = !otherId || (await isKnownKey(me, otherId, otherKey ?? '', createdAt));
    if (otherKey && isKnown) {
      const text = await decryptMessage({ content, iv, hmac }, privateKey, otherKey, pq);
      const { id: messageId, revision } = message;
      const origin = { userId: me, dialogId, messageId, senderId, revision };
      if (await noteOpenedText(origin, content)) return { text, state: 'ok' };
    }
  } catch {
    // Whatever was wrong with it, there is nothing to show.
  }
  return { text: '', state: 'failed' };
}
