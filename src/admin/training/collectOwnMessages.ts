import type { ChatMessage, MessagePage } from '@/contract/messages';
import type { SourceMessage } from '@/contract/training';
import { translate } from '@/i18n/translate';
import { pageTurns } from '@/lib/pageTurns';
import { cutTrainingText, scrubTrainingText } from './scrubTrainingText';

/** What somebody has written, or a part of it, scrubbed. */
export interface TrainingSource extends SourceMessage {
  dialogId: number;
}

export interface CollectOptions {
  userId: number;
  dialogs: readonly { dialogId: number }[];
  signal: AbortSignal;
  page: (dialogId: number, beforeId: number | undefined) => Promise<MessagePage>;
  /** Null when the message cannot be read. */
  read: (message: ChatMessage) => Promise<string | null>;
  sanitize: (text: string) => Promise<string>;
  progress: (done: number, all: number) => void;
}

export interface OwnMessages {
  sources: TrainingSource[];
  /** How many messages could not be read. */
  unreadable: number;
  /** The conversations that were not read to their beginning. */
  failedDialogs: number[];
}

async function* readHistory(
  { page, signal }: CollectOptions,
  dialogId: number,
): AsyncGenerator<ChatMessage> {
  const seen = new Set<number>();
  let cursor: number | undefined;
  for (;;) {
    signal.throwIfAborted();
    const { messages, hasMore, nextBeforeId } = await page(dialogId, cursor);
    for (const message of messages.toSorted((a, b) => a.id - b.id)) {
      if (seen.has(message.id)) continue;
      seen.add(message.id);
      yield message;
    }
    if (!hasMore) return;
    if (nextBeforeId === null || (cursor !== undefined && nextBeforeId >= cursor)) {
      throw new Error(translate('History cursor did not advance'));
    }
    cursor = nextBeforeId;
  }
}

/** Reads all that somebody has written, and prepares it piece by piece. Rejects only when stopped. */
export async function collectOwnMessages(options: CollectOptions): Promise<OwnMessages> {
  const { userId, dialogs, signal, read, sanitize, progress } = options;
  const found: OwnMessages = { sources: [], unreadable: 0, failedDialogs: [] };
  const turn = pageTurns();

  async function collect(message: ChatMessage): Promise<void> {
    const { dialogId, id: messageId } = message;
    const text = await read(message).catch(() => null);
    signal.throwIfAborted();
    if (text === null) {
      found.unreadable += 1;
      return;
    }
    const sanitized = await sanitize(text);
    signal.throwIfAborted();
    for (const piece of cutTrainingText(sanitized)) {
      found.sources.push({ dialogId, messageId, text: scrubTrainingText(piece) });
    }
  }

  const dialogIds = [...new Set(dialogs.map(({ dialogId }) => dialogId))];
  for (const [place, dialogId] of dialogIds.entries()) {
    try {
      for await (const message of readHistory(options, dialogId)) {
        signal.throwIfAborted();
        const isOwn = message.dialogId === dialogId && message.senderId === userId;
        if (isOwn && message.id > 0 && !message.isDeleted && message.type === 'text') {
          await collect(message);
        }
        await turn();
      }
    } catch {
      signal.throwIfAborted();
      found.failedDialogs.push(dialogId);
    }
    progress(place + 1, dialogIds.length);
  }
  // Sorting keeps the pieces of a message in their order.
  found.sources.sort((a, b) => a.dialogId - b.dialogId || a.messageId - b.messageId);
  return found;
}
