import { useEffect, useMemo, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { ChatMessage } from '@/contract/messages';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { writePlaintext } from '@/crypto/vault/plaintextStore';
import { useAuthStore } from '@/session/authStore';
import { type DisplayResult, emptyResult } from './displayResult';
import { followMessageText } from './followMessageText';
import { isDirectProtocolMessage, isGroupProtocolMessage, noteKeysInUse } from './messageKeys';
import { knownResult, pendingResult } from './messageText';
import { cachedPlaintextFor, isSameToRead, rememberPlaintext } from './plaintextCache';

const opening = emptyResult('decrypting');
const unavailable = emptyResult('unavailable');

/** The same object until the text may be another: a reaction or a receipt must not decrypt anything. */
function useReadMessage(message: ChatMessage): ChatMessage {
  const [held, hold] = useState(message);
  if (held === message || isSameToRead(held, message)) return held;
  hold(message);
  return message;
}

/** Keeps the text of an own message, which no key of this device opens again. */
function keepText(message: ChatMessage, me: number): void {
  const { id, dialogId, senderId, content, revision, _plaintext: text } = message;
  const isSealed = isDirectProtocolMessage(message) || isGroupProtocolMessage(message);
  if (!text || !isSealed || id <= 0 || cachedPlaintextFor(message) === text) return;
  const areKeysInUse = noteKeysInUse();
  writePlaintext(me, dialogId, id, text, content, revision, senderId).then(
    () => areKeysInUse() && rememberPlaintext(message, text),
    () => undefined,
  );
}

/** What a message shows, kept current while its row is there. */
export function useDecryptedMessage(message: ChatMessage): DisplayResult {
  const me = useAuthStore(({ user }) => user?.id ?? 0);
  const keys = useE2eeStore(
    useShallow(({ privateKey, privateKeysByPublicKey, lastEpoch, status, pqSecretKeyB64 }) => ({
      privateKey,
      privateKeysByPublicKey,
      lastEpoch,
      status,
      pqSecretKeyB64,
    })),
  );
  const read = useReadMessage(message);
  const work = useMemo(
    () => ({ message: read, me, keys, known: knownResult(read, me) }),
    [read, me, keys],
  );
  const [latest, setLatest] = useState<{ work: typeof work; result: DisplayResult }>();
  useEffect(() => {
    if (work.known === null) {
      return followMessageText(work.message, work.me, (result) => setLatest({ work, result }));
    }
    keepText(work.message, work.me);
  }, [work]);
  const result = work.known ?? (latest?.work === work ? latest.result : pendingResult(read, me));
  // Nobody else has this key. It is asked for all the same: another device of the account may still bring it.
  if (result.state === 'awaiting-key' && message.senderId === me) return unavailable;
  if (result.state !== 'locked') return result;
  // At each start the keys come a moment after the messages: nobody has to unlock anything.
  if (keys.status === 'loading') return opening;
  // Made for keys that the account has given up: there is nothing to unlock either.
  return keys.status === 'unlocked' ? unavailable : result;
}
