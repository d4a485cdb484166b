import { askAgain } from '@/api/askAgain';
import { pageTurns } from '@/lib/pageTurns';
import { getDialogs } from '@/messaging/api/dialogs';
import { getMessages } from '@/messaging/api/messages';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import { collectOwnMessages, type OwnMessages } from './collectOwnMessages';
import { drawPseudonymKey, pseudonymizeNames } from './pseudonymizeNames';
import { readSource } from './readSource';

const PAGE = 100;

/** Reads and cleans all that somebody has ever written. Nothing of it leaves the device here. */
export async function prepareAllChats(
  userId: number,
  names: readonly string[],
  signal: AbortSignal,
  progress: (done: number, all: number) => void,
): Promise<OwnMessages> {
  const key = await drawPseudonymKey();
  const found = await collectOwnMessages({
    userId,
    dialogs: await getDialogs(signal),
    signal,
    page: (dialogId, beforeId) =>
      askAgain(() => getMessages(dialogId, { limit: PAGE, beforeId }, signal)),
    read: (message) => readMessageForAdvisor(message, userId, signal),
    sanitize: (text) => pseudonymizeNames(text, names, key),
    progress,
  });
  // The screen reads them all at once.
  const turn = pageTurns();
  for (const source of found.sources) {
    readSource(source);
    await turn();
  }
  signal.throwIfAborted();
  return found;
}
