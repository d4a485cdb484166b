import { getSocket } from '@/api/socket';
import type { ChatMessage } from '@/contract/messages';
import { clearSenderKeyFetchCooldowns } from '@/crypto/group/senderKeyReceipt';
import { onPageEvent } from '@/lib/pageEvents';
import { type DisplayResult, type DisplayState, displayResult, emptyResult } from './displayResult';
import { clearGroupDecryptFailures } from './groupText';
import { isGroupProtocolMessage, isMessageEpochCurrent, noteKeysInUse } from './messageKeys';
import { decryptInTurn } from './messageText';
import { rememberPlaintext } from './plaintextCache';

const RETRY_DELAYS = [15_000, 30_000, 60_000];

/** When a missing key is asked for again, in milliseconds; nothing after the last time. A file shows nothing without. */
function retryDelay({ type }: ChatMessage, retries: number): number | undefined {
  return type === 'text' ? RETRY_DELAYS[retries] : Math.min(2000 * 2 ** retries, 10_000);
}

/**
 * Decrypts a message for as long as it is on show: again when what it lacked may have arrived. Answers how
 * to stop.
 */
export function followMessageText(
  message: ChatMessage,
  me: number,
  show: (result: DisplayResult) => void,
): () => void {
  const { dialogId, senderId } = message;
  const isGroup = isGroupProtocolMessage(message);
  const following = new AbortController();
  const { signal } = following;
  let isRunning = false;
  let runAgain = false;
  let retries = 0;
  let retry: ReturnType<typeof setTimeout> | undefined;

  const attempt = async () => {
    clearTimeout(retry);
    isRunning = true;
    const areKeysInUse = noteKeysInUse();
    const reading = decryptInTurn(message, me, signal);
    const { text, state } = await reading.catch(() => ({ text: '', state: 'failed' }) as const);
    isRunning = false;
    if (state === 'ok' && areKeysInUse() && isMessageEpochCurrent(message, me)) {
      rememberPlaintext(message, text);
    }
    if (signal.aborted) return;
    if (state === 'ok') {
      stop();
      show(displayResult(message, text, 'ok'));
      return;
    }
    show(emptyResult(shownState(state)));
    if (runAgain) {
      runAgain = false;
      attempt();
    } else if (state === 'awaiting-key') {
      const delay = retryDelay(message, retries);
      if (delay === undefined) return;
      retry = setTimeout(attempt, delay);
      retries += 1;
    }
  };

  const refresh = () => {
    if (isGroup) {
      clearGroupDecryptFailures(me, dialogId);
      clearSenderKeyFetchCooldowns(me, dialogId);
    }
    retries = 0;
    if (isRunning) runAgain = true;
    else attempt();
  };
  const refreshForKey = (key: { dialogId: number; senderId: number }) => {
    if (key.dialogId === dialogId && key.senderId === senderId) refresh();
  };

  const stop = () => {
    following.abort();
    clearTimeout(retry);
    if (!isGroup) return;
    getSocket().off('connect', refresh).off('group_sender_key_available', refreshForKey);
  };

  // Also sent when the user has accepted a contact's new security code.
  onPageEvent('osmire:e2ee-epoch-changed', refresh, signal);
  // Some keys need the word of the key directory.
  window.addEventListener('online', refresh, { signal });
  if (isGroup) {
    onPageEvent('osmire:group-sender-keys-changed', refresh, signal);
    getSocket().on('connect', refresh).on('group_sender_key_available', refreshForKey);
  }
  attempt();
  return stop;
}

/** Of a contact, and of a member of a group: both wait until the new security code is accepted. */
function shownState(state: DisplayState | 'identity-changed'): DisplayState {
  return state === 'identity-changed' ? 'identity-change' : state;
}
