import type { ChatMessage } from '@/contract/messages';
import type { SourceMessage } from '@/contract/training';
import { readPlaintext } from '@/crypto/vault/plaintextStore';
import { pageTurns } from '@/lib/pageTurns';
import { displayResult } from '@/messaging/decrypt/displayResult';
import { knownText } from '@/messaging/decrypt/messageText';
import { coverSpoilers } from '@/messaging/dialogs/previewWords';
import { asShown } from '@/messaging/store/asShown';
import { useMessageStore } from '@/messaging/store/messageStore';
import { meaningfulTrainingText } from './meaningfulTrainingText';
import { drawPseudonymKey, pseudonymizeNames } from './pseudonymizeNames';
import { cutTrainingText, scrubTrainingText, trainingSourceLimit } from './scrubTrainingText';

const MOST_MESSAGES = 100;

export interface PreviewLine extends SourceMessage {
  /** It says too little, and is not sent. */
  isDropped: boolean;
  isShortened: boolean;
}

export const isTooShort = (text: string): boolean => meaningfulTrainingText(text) === '';

/** Null when this device does not hold the text, and for reactions, which are messages too. */
async function readOwnText(message: ChatMessage, userId: number): Promise<string | null> {
  const { id, content, revision, e2eeEncrypted } = message;
  const stored =
    knownText(message) ||
    (e2eeEncrypted && (await readPlaintext(userId, id, content, revision, message)));
  if (!stored) return null;
  const { text, state } = displayResult(message, stored, 'ok');
  if (state === 'failed') throw new Error('A message is damaged');
  return state === 'control' ? null : coverSpoilers(text);
}

/** The newest own messages of an opened conversation, as they would be sent. Nothing is sent here. */
export async function previewOwnMessages(
  userId: number,
  dialogId: number,
  names: readonly string[],
): Promise<PreviewLine[]> {
  const key = await drawPseudonymKey();
  const loaded = useMessageStore.getState().byDialog[dialogId]?.items ?? [];
  const own = loaded.filter(
    (message) =>
      message.senderId === userId &&
      message.id > 0 &&
      message.type === 'text' &&
      !asShown(message).isDeleted,
  );
  const turn = pageTurns();
  const lines = own.slice(-MOST_MESSAGES).map(async (message): Promise<PreviewLine | null> => {
    const written = await readOwnText(message, userId);
    if (written === null) return null;
    await turn();
    const whole = await pseudonymizeNames(written, names, key);
    const isShortened = whole.length > trainingSourceLimit;
    const text = isShortened ? scrubTrainingText(cutTrainingText(whole)[0] ?? '') : whole;
    return { messageId: message.id, text, isDropped: isTooShort(text), isShortened };
  });
  return (await Promise.all(lines)).filter((line) => line !== null);
}
