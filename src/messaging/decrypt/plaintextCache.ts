import type { ChatMessage } from '@/contract/messages';
import { type MessageWire, readPlaintextBatch } from '@/crypto/vault/plaintextStore';
import { onPageEvent } from '@/lib/pageEvents';
import { useAuthStore } from '@/session/authStore';
import { readCachedUser } from '@/session/cachedUser';
import { isSignedIn } from '@/session/session';
import { displayResult } from './displayResult';

const CACHED_TEXTS = 1200;

interface CachedText {
  source: string;
  text: string;
}

/** By message id; least recently used first. */
const cachedTexts = new Map<number, CachedText>();
let epoch = 0;

onPageEvent('osmire:e2ee-epoch-changed', () => {
  epoch += 1;
  cachedTexts.clear();
});

/** Rises whenever the texts that were decrypted before must no longer be shown. */
export function textCacheEpoch(): number {
  return epoch;
}

/** All that a message was sealed in. */
const sealedParts = (message: ChatMessage) => [
  message.content,
  message.e2eeIv ?? '',
  message.e2eeHmac ?? '',
  message.e2eePqEnvelope ?? '',
  message.e2eeProtocol ?? '',
  message.operationId ?? '',
  message.e2eeSelfCopy ?? '',
  message.e2eeRecipientCopy ?? '',
  message.e2eeSenderPublicKeyAtSend ?? '',
  message.e2eePeerPublicKeyAtSend ?? '',
  message.e2eeSenderPqPublicKeyAtSend ?? '',
  message.e2eePeerPqPublicKeyAtSend ?? '',
];

function hashOf(parts: readonly string[]): string {
  let a = 0;
  let b = 0;
  for (const part of parts) {
    for (let i = 0; i < part.length; i += 1) {
      const code = part.charCodeAt(i);
      a = Math.imul(a ^ code, 0x9e3779b1);
      b = (Math.imul(b, 31) + code) | 0;
    }
    a = Math.imul(a ^ part.length, 0x85ebca77);
  }
  return `${a}:${b}`;
}

const knownSources = new WeakMap<ChatMessage, string>();

/**
 * Names everything that the text of a message depends on. The sealed parts are some KB, which would stay in memory with
 * the text of each message that was only looked through. Other parts with the same hash could show no other words than
 * those that this author wrote in this place.
 */
function textSource(message: ChatMessage): string {
  let source = knownSources.get(message);
  if (source === undefined) {
    const { dialogId, senderId, revision = 1 } = message;
    source = [dialogId, senderId, revision, hashOf(sealedParts(message))].join(':');
    knownSources.set(message, source);
  }
  return source;
}

/** Whether everything that the text of a message depends on is the same in both copies. */
export function isSameToRead(a: ChatMessage, b: ChatMessage): boolean {
  const partsOfB = sealedParts(b);
  return (
    a.id === b.id &&
    a.dialogId === b.dialogId &&
    a.senderId === b.senderId &&
    a.type === b.type &&
    a.isDeleted === b.isDeleted &&
    a._plaintext === b._plaintext &&
    a.sender.publicKey === b.sender.publicKey &&
    (a.revision ?? 1) === (b.revision ?? 1) &&
    sealedParts(a).every((part, i) => part === partsOfB[i])
  );
}

/** The text that was decrypted from exactly this state of the message. */
export function cachedPlaintextFor(message: ChatMessage): string | undefined {
  const cached = cachedTexts.get(message.id);
  if (cached === undefined || cached.source !== textSource(message)) return undefined;
  cachedTexts.delete(message.id);
  cachedTexts.set(message.id, cached);
  return cached.text;
}

export function rememberPlaintext(message: ChatMessage, text: string): void {
  if (message.id < 0) return;
  cachedTexts.delete(message.id);
  cachedTexts.set(message.id, { source: textSource(message), text });
  for (const oldest of cachedTexts.keys()) {
    if (cachedTexts.size <= CACHED_TEXTS) break;
    cachedTexts.delete(oldest);
  }
}

/** For messages that leave the memory, and their texts with them. */
export function dropCachedTexts(messages: readonly ChatMessage[]): void {
  for (const { id } of messages) cachedTexts.delete(id);
}

/** What was last read of a text message, without decrypting anything; nothing for a control event. */
export function peekDecryptedText(messageId: number): string | undefined {
  const cached = cachedTexts.get(messageId);
  if (cached === undefined) return undefined;
  const { text, state } = displayResult({ e2eeEncrypted: true, type: 'text' }, cached.text, 'ok');
  return state === 'ok' ? text : undefined;
}

/** Messages that had no stored text when their page was looked up. */
const lookedUpInVain = new WeakSet<ChatMessage>();

/** Whether the store has just been asked for the text of this message: one look is enough. */
export function wasLookedUpInVain(message: ChatMessage): boolean {
  return lookedUpInVain.delete(message);
}

/** Before the first screen is drawn, nobody is signed in yet: the device remembers whose caches it reads. */
function isAccountHere(userId: number): boolean {
  const { status, user } = useAuthStore.getState();
  const isStarting = status === 'loading' && user === null;
  return isStarting ? readCachedUser()?.id === userId : isSignedIn(userId);
}

/** Takes the stored texts of these messages into memory, so that their rows need not decrypt anything. */
export async function hydrateDialogPlaintext(
  userId: number,
  messages: readonly ChatMessage[],
): Promise<void> {
  const unknown = messages.filter(
    (message) =>
      message.e2eeEncrypted && message.id > 0 && cachedPlaintextFor(message) === undefined,
  );
  if (unknown.length === 0 || !isAccountHere(userId)) return;
  const startedIn = epoch;
  const texts = await readPlaintextBatch(userId, unknown);
  if (epoch !== startedIn || !isAccountHere(userId)) return;
  for (const message of unknown) {
    const text = texts.get(message.id);
    if (text === undefined) lookedUpInVain.add(message);
    else rememberPlaintext(message, text);
  }
}

/**
 * The same for the list of conversations, which has a message only in part. Whoever opens the message itself reads its
 * text again: it would not be found by this part.
 */
export async function hydrateListedText(userId: number, part: MessageWire): Promise<void> {
  const startedIn = epoch;
  const text = (await readPlaintextBatch(userId, [part])).get(part.id);
  const isKnown = cachedTexts.has(part.id);
  if (text === undefined || isKnown || epoch !== startedIn || !isSignedIn(userId)) return;
  cachedTexts.set(part.id, { source: '', text });
}
