import type { ChatMessage } from '@/contract/messages';
import { coverSpoilers } from '@/messaging/dialogs/previewWords';
import { asShown } from '@/messaging/store/asShown';
import { isSignedIn } from '@/session/session';
import { runDecryptJob } from './decryptQueue';
import { displayResult } from './displayResult';
import { isMessageEpochCurrent, noteKeysInUse } from './messageKeys';
import { decryptMessageText, knownText } from './messageText';
import { rememberPlaintext } from './plaintextCache';

const stopped = (why: string) => new DOMException(why, 'AbortError');

/**
 * The text of a message for AI, with spoilers covered: empty for one without text, null for one that cannot be read.
 * Rejects with an abort error when cancelled, or when account or keys have changed.
 */
export async function readMessageForAdvisor(
  message: ChatMessage,
  me: number,
  signal?: AbortSignal,
): Promise<string | null> {
  if (!isSignedIn(me)) throw stopped('Account changed');
  if (signal?.aborted) throw stopped('Cancelled');
  if (asShown(message).isDeleted) return '';
  if (!isMessageEpochCurrent(message, me)) return null;
  let text = knownText(message);
  if (text === undefined) {
    const areKeysInUse = noteKeysInUse();
    const read = await runDecryptJob(() => decryptMessageText(message, me), signal);
    if (signal?.aborted) throw stopped('Cancelled');
    if (!areKeysInUse()) throw stopped('Account or keys changed');
    if (read.state === 'control') return '';
    if (read.state !== 'ok') return null;
    text = read.text;
  }
  const shown = displayResult(message, text, message.e2eeEncrypted ? 'ok' : 'plain');
  if (shown.state === 'failed') return null;
  if (message.e2eeEncrypted) rememberPlaintext(message, text);
  // That of a file holds its key.
  return message.type === 'text' ? coverSpoilers(shown.text) : shown.text;
}
