import type { ChatMessage } from '@/contract/messages';
import { decodePrivatePayload, type PrivateTextPayload } from '@/crypto/protocol/privatePayload';
import { isProtocolData } from '@/crypto/replay';

/** No version of the app has ever sent more. A text of megabytes would freeze the list. */
const MAX_UNCHECKED_LENGTH = 20_000;

export type DisplayState =
  /** Not encrypted, or deleted. */
  | 'plain'
  | 'ok'
  | 'decrypting'
  /** The keys that it needs are not on this device now. */
  | 'locked'
  /** An event that changes something and is not shown as a message. */
  | 'control'
  /** Sent before the contact's security code changed. */
  | 'stale-epoch'
  /** The group key of its sender has not arrived yet. */
  | 'awaiting-key'
  /** Sent before the user joined the group: its key never comes. */
  | 'before-joining'
  /** Its sender's new security code waits for the user's confirmation. */
  | 'identity-change'
  /** Its key has been used up: nobody can open it here any more. */
  | 'unavailable'
  | 'failed';

export interface DisplayResult {
  text: string;
  state: DisplayState;
  /** Reply, forward and application data that came inside the encrypted text. */
  privatePayload: PrivateTextPayload | null;
}

export function emptyResult(state: DisplayState): DisplayResult {
  return { text: '', state, privatePayload: null };
}

/** What a known text of the message shows. */
export function displayResult(
  message: Pick<ChatMessage, 'e2eeEncrypted' | 'type'>,
  text: string,
  state: DisplayState,
): DisplayResult {
  if (!message.e2eeEncrypted || message.type !== 'text') {
    return { text, state, privatePayload: null };
  }
  try {
    const decoded = decodePrivatePayload(text);
    if (decoded === null) {
      if (isProtocolData(text)) return emptyResult('failed');
      return { text: text.slice(0, MAX_UNCHECKED_LENGTH), state, privatePayload: null };
    }
    if (decoded.type === 'ctrl') return emptyResult('control');
    const { type: _, ...privatePayload } = decoded;
    return { text: privatePayload.body, state, privatePayload };
  } catch {
    return emptyResult('failed');
  }
}
