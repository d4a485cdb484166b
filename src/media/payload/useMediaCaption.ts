/*
 * Gives the caption the descriptor already has, or else opens the one sealed in the payload of an
 * encrypted message that follows neither the direct nor the group protocol. Opening happens in an
 * effect, and its text is kept together with the sealed object it came from. Until that is done,
 * and when it fails, the caption is empty.
 */
import { useEffect, useState } from 'react';
import type { ChatMessage } from '@/contract/messages';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { decryptMessage } from '@/crypto/protocol/envelopes/staticEnvelope';
import { isDirectProtocolMessage, isGroupProtocolMessage } from '@/messaging/decrypt/messageKeys';
import { openStaticMessage } from '@/messaging/decrypt/staticText';
import { useAuthStore } from '@/session/authStore';
import type { MessageMediaDescriptor } from './mediaDescriptor';
import type { SealedCaption } from './mediaPayload';

async function openCaption(message: ChatMessage, me: number, sealed: SealedCaption) {
  const { c: content, iv, h: hmac, pq: envelope = null } = sealed;
  const keys = await openStaticMessage(message, me, envelope);
  // A string in place of keys means there is nothing to decrypt with.
  if (typeof keys === 'string') return '';
  return decryptMessage({ content, iv, hmac }, keys.privateKey, keys.otherKey, keys.pq);
}

/** The words under a file. In the oldest encrypted messages they are sealed apart from it. */
export function useMediaCaption(
  message: ChatMessage,
  media: MessageMediaDescriptor | null,
): string {
  const { caption = '', payload = null } = media ?? {};
  const me = useAuthStore(({ user }) => user?.id ?? 0);
  const privateKey = useE2eeStore((keys) => keys.privateKey);
  const isSealedApart =
    message.e2eeEncrypted && !isDirectProtocolMessage(message) && !isGroupProtocolMessage(message);
  // Compared by identity below, so the descriptor must stay the same object between renders, or
  // the caption is opened again and again.
  const sealed = isSealedApart && payload?.cap;
  const [opened, setOpened] = useState<{ sealed: SealedCaption; text: string }>();
  useEffect(() => {
    if (!sealed || privateKey === null) return;
    let isCurrent = true;
    const show = (text: string) => isCurrent && setOpened({ sealed, text });
    openCaption(message, me, sealed).then(show, () => show(''));
    return () => {
      isCurrent = false;
    };
  }, [sealed, message, me, privateKey]);
  if (caption || !sealed) return caption;
  // Words opened for an earlier message never appear under this one, and they disappear once the
  // private key is gone.
  return privateKey !== null && opened?.sealed === sealed ? opened.text : '';
}
