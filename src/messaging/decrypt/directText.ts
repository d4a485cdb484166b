import type { ChatMessage } from '@/contract/messages';
import { decryptDirectMessage } from '@/crypto/direct/directMessages';
import { healPeerIdentityChange } from '@/crypto/direct/identityChange';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { ownKeys } from '@/crypto/identity/ownKeys';
import { consumePrivateControl } from '@/crypto/payload/privateControls';
import {
  IdentityChangedError,
  SessionError,
  StaleEpochError,
} from '@/crypto/protocol/direct/errors';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import { decryptHistoryCopy } from '@/crypto/protocol/envelopes/historyCopy';
import { decodePrivatePayload } from '@/crypto/protocol/privatePayload';
import { noteOpenedCopy, noteOpenedMessage } from '@/crypto/replay';
import { readPlaintext, writePlaintext } from '@/crypto/vault/plaintextStore';
import { isRecord } from '@/lib/isRecord';
import { timeOf } from '@/lib/timeOf';
import { isFromBeforePin, isKnownKey } from '@/messaging/guards/sender';
import { currentSession } from '@/session/session';
import { hasVaultKey } from './messageKeys';
import { wasLookedUpInVain } from './plaintextCache';
import { openSelfCopy } from './selfCopy';

export interface DirectText {
  text: string;
  state: 'ok' | 'control' | 'locked' | 'failed' | 'stale-epoch' | 'identity-changed';
}

const without = (state: DirectText['state']): DirectText => ({ text: '', state });

/** Applies control events, which are no messages to show. */
async function classifyText(message: ChatMessage, me: number, text: string): Promise<DirectText> {
  const { dialogId, senderId } = message;
  const payload = decodePrivatePayload(text);
  if (payload?.type !== 'ctrl') return { text, state: 'ok' };
  // A token that this account gave away is of use to its recipient alone.
  const isOwnToken = senderId === me && payload.kind === 'delivery-token';
  if (!isOwnToken) {
    await consumePrivateControl({ myId: me, dialogId, authenticatedSenderId: senderId }, text);
  }
  return without('control');
}

/** The copy that the sender adds for devices without a session; null when it cannot be opened. */
async function openRecipientCopy(
  message: ChatMessage,
  identity: OwnIdentity,
  senderKey: string,
): Promise<string | null> {
  const { e2eeRecipientCopy, operationId, e2eePeerPublicKeyAtSend: ownKey } = message;
  const { pqSecretKeyB64 } = useE2eeStore.getState();
  if (!e2eeRecipientCopy || !operationId || !ownKey || !pqSecretKeyB64) return null;
  try {
    const copy: unknown = JSON.parse(e2eeRecipientCopy);
    if (!isRecord(copy) || copy.v !== 1 || copy.alg !== 'OHR1') return null;
    const { content, iv, hmac, pqEnvelope } = copy;
    if (
      typeof content !== 'string' ||
      typeof iv !== 'string' ||
      typeof hmac !== 'string' ||
      typeof pqEnvelope !== 'string'
    ) {
      return null;
    }
    return await decryptHistoryCopy(
      { content, iv, hmac, pqEnvelope },
      identity.privateKey,
      senderKey,
      ownKey,
      pqSecretKeyB64,
      operationId,
    );
  } catch {
    return null;
  }
}

/**
 * A copy opens as often as the server sends it. What a session has sealed opens once, and is being `stored` by the
 * time it is read.
 */
type Opened =
  | { text: string; isCopy: true }
  | { text: string; isCopy: false; stored: Promise<void> }
  | { failure: DirectText['state'] };

function storeText(message: ChatMessage, me: number, text: string): Promise<void> {
  const { id, dialogId, senderId, content, revision } = message;
  return writePlaintext(me, dialogId, id, text, content, revision, senderId);
}

async function openReceived(
  message: ChatMessage,
  me: number,
  identity: OwnIdentity,
): Promise<Opened> {
  const { senderId, content, createdAt, e2eeSenderPublicKeyAtSend: senderKey } = message;
  if (!senderKey) return { failure: 'failed' };
  let error: unknown;
  try {
    let stored = Promise.resolve();
    const keep = (text: string) => {
      stored = storeText(message, me, text);
      return stored;
    };
    const options = { keep, writtenAt: timeOf(createdAt) };
    const opened = await decryptDirectMessage(identity, me, senderId, content, senderKey, options);
    return { text: opened.plaintext, isCopy: false, stored };
  } catch (failure) {
    error = failure;
  }
  const isForged = error instanceof SessionError && error.code === 'SESSION_SENDER_MISMATCH';
  const isKnown = !isForged && (await isKnownKey(me, senderId, senderKey, createdAt));
  const text = isKnown ? await openRecipientCopy(message, identity, senderKey) : null;
  if (text !== null) return { text, isCopy: true };
  if (error instanceof StaleEpochError) return { failure: 'stale-epoch' };
  if (!(error instanceof IdentityChangedError)) return { failure: 'failed' };
  // Keys from before this device first met the contact are no change of today.
  if (await isFromBeforePin(me, senderId, createdAt)) return { failure: 'stale-epoch' };
  if (ownKeys(currentSession(me)) === null) return { failure: 'failed' };
  await healPeerIdentityChange(identity, me, senderId, null, {
    announce: false,
    approval: 'automatic',
  });
  return { failure: 'identity-changed' };
}

async function openText(message: ChatMessage, me: number, identity: OwnIdentity): Promise<Opened> {
  const { senderId, e2eeSelfCopy, e2eeSenderPublicKeyAtSend, e2eePeerPublicKeyAtSend } = message;
  if (senderId === me) {
    // Without the key that the message names: only the own keys prove that this account wrote the copy.
    const text = e2eeSelfCopy ? await openSelfCopy(e2eeSelfCopy) : null;
    if (text !== null) return { text, isCopy: true };
    const isToSelf =
      e2eePeerPublicKeyAtSend && e2eePeerPublicKeyAtSend === e2eeSenderPublicKeyAtSend;
    if (!isToSelf) return { failure: 'failed' };
  }
  return openReceived(message, me, identity);
}

/** The server could send a copy once more as another message. A session opens nothing twice. */
async function mayBeShown(message: ChatMessage, me: number, isCopy: boolean): Promise<boolean> {
  const { id: messageId, dialogId, senderId, revision, operationId } = message;
  const place = { userId: me, dialogId, messageId, senderId, revision };
  const copy = senderId === me ? message.e2eeSelfCopy : message.e2eeRecipientCopy;
  if (isCopy) return noteOpenedCopy(place, { copy, operationId });
  noteOpenedMessage(place, { copy, operationId });
  return true;
}

interface Reading {
  result: DirectText;
  /** Settles once the text is stored, or cannot be. */
  stored?: Promise<void>;
}

/** The result for a text that is stored already. A damaged row counts as none: the message may still open. */
async function readStored(message: ChatMessage, me: number): Promise<Reading | null> {
  const { id, content, revision } = message;
  const text = await readPlaintext(me, id, content, revision, message).catch(() => undefined);
  return text === undefined ? null : { result: await classifyText(message, me, text) };
}

async function readDirectMessage(message: ChatMessage, me: number): Promise<Reading> {
  const { id } = message;
  // Until the server has the message, opening it would use up the key that its stored copy needs.
  if (id <= 0) return { result: without('failed') };
  const known = wasLookedUpInVain(message) ? null : await readStored(message, me);
  if (known !== null) return known;
  const isOpen = await hasVaultKey(me);
  const identity = ownKeys(currentSession(me));
  if (!isOpen || identity === null) return { result: without('locked') };
  const opened = await openText(message, me, identity);
  if ('failure' in opened) {
    // Another tab may have opened it meanwhile, which nobody can do twice.
    return (await readStored(message, me)) ?? { result: without(opened.failure) };
  }
  const { text } = opened;
  if (!(await mayBeShown(message, me, opened.isCopy))) return { result: without('failed') };
  const writing = opened.isCopy ? storeText(message, me, text) : opened.stored;
  // A full disk must not hide what has been read.
  const stored = writing.catch(() => undefined);
  const result = await classifyText(message, me, text).catch(() => without('failed'));
  return { result, stored };
}

const running = new Map<string, Promise<DirectText>>();

/**
 * Reads a message of a direct conversation: from the store, from the copies it carries, or with the
 * session. Never rejects.
 */
export function decryptDirectMessageText(message: ChatMessage, me: number): Promise<DirectText> {
  const { dialogId, id, senderId, content } = message;
  const key = `${me}:${dialogId}:${id}:${senderId}:${content}`;
  const other = running.get(key);
  if (other !== undefined) return other;
  const reading = readDirectMessage(message, me);
  const result = reading.then(
    (read) => read.result,
    () => without('failed'),
  );
  running.set(key, result);
  // Whoever asks before the text is stored would find neither the text nor its key, which opens once.
  const forget = () => running.delete(key);
  reading.then(({ stored }) => stored).then(forget, forget);
  return result;
}
