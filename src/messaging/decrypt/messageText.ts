import type { ChatMessage } from '@/contract/messages';
import { isGenuinePlain, isInItsPlace, isRoomRecording } from '@/messaging/guards/placement';
import { runDecryptJob } from './decryptQueue';
import { type DirectText, decryptDirectMessageText } from './directText';
import { type DisplayResult, displayResult, emptyResult } from './displayResult';
import { decryptGroupMessageCached, type GroupText, recentGroupFailure } from './groupText';
import {
  isDirectProtocolMessage,
  isGroupProtocolMessage,
  isMessageEpochCurrent,
} from './messageKeys';
import { cachedPlaintextFor } from './plaintextCache';
import { decryptStaticMessageText, type StaticText } from './staticText';

/** Decrypts a message with the protocol that wrote it. */
export async function decryptMessageText(
  message: ChatMessage,
  me: number,
): Promise<DirectText | GroupText | StaticText> {
  if (!isInItsPlace(message, me)) return { text: '', state: 'failed' };
  if (isGroupProtocolMessage(message)) return decryptGroupMessageCached(message, me);
  if (isDirectProtocolMessage(message)) return decryptDirectMessageText(message, me);
  return decryptStaticMessageText(message, me);
}

/** The same as one of many, until nobody waits for it any more. */
export function decryptInTurn(message: ChatMessage, me: number, signal?: AbortSignal) {
  const decrypt = () => decryptMessageText(message, me);
  // Groups are not queued: their own lock lets one through at a time, and some wait for the network.
  return isGroupProtocolMessage(message) ? decrypt() : runDecryptJob(decrypt, signal);
}

/** The text as far as this device knows it without decrypting anything. */
export function knownText(message: ChatMessage): string | undefined {
  if (message._plaintext) return message._plaintext;
  if (message.e2eeEncrypted) return cachedPlaintextFor(message);
  // Words beside a recording would be the server's.
  if (isRoomRecording(message)) return '';
  return isGenuinePlain(message) ? message.content : undefined;
}

/** What the message shows; null when that takes decrypting it first. */
export function knownResult(message: ChatMessage, me: number): DisplayResult | null {
  if (message.isDeleted) return emptyResult('plain');
  if (!isInItsPlace(message, me)) return emptyResult('failed');
  if (!message._plaintext && !isMessageEpochCurrent(message, me)) return emptyResult('locked');
  const text = knownText(message);
  return text === undefined
    ? null
    : displayResult(message, text, message.e2eeEncrypted ? 'ok' : 'plain');
}

/** What the message says, for whoever goes on with its words; without a text where it cannot be read. */
export async function readMessage(message: ChatMessage, me: number): Promise<DisplayResult> {
  if (message.isDeleted) return emptyResult('plain');
  const text = knownText(message) ?? (await decryptMessageText(message, me)).text;
  return displayResult(message, text, 'ok');
}

/** What stands in the place of a text that is still being decrypted. */
export function pendingResult(message: ChatMessage, me: number): DisplayResult {
  const failure = isGroupProtocolMessage(message) ? recentGroupFailure(message, me) : null;
  return emptyResult(failure ?? 'decrypting');
}
