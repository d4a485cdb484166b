import { useEffect, useMemo, useState } from 'react';
import { checkLocalDateTime, parseSmartActionRecord } from '@/ai/modules';
import type { ChatMessage } from '@/contract/messages';
import { isPositiveId } from '@/lib/ids';
import { displayResult } from '@/messaging/decrypt/displayResult';
import { knownText } from '@/messaging/decrypt/messageText';
import { hydrateDialogPlaintext } from '@/messaging/decrypt/plaintextCache';
import { readableText } from '@/messaging/decrypt/readableText';
import { useMessageStore } from '@/messaging/store/messageStore';
import { currentUserId } from '@/session/authStore';
import type { SavedEntry } from '@/tools/saved/savedEntry';

/** What was saved to the assistant are messages to oneself that carry a record of where they came from. */

const nothing: readonly ChatMessage[] = [];

/** Null for a text that names no minute of the local clock. */
function parseSavedTime(text: string | undefined): Date | null {
  const time = checkLocalDateTime(text);
  return time === null ? null : new Date(time.replace(' ', 'T'));
}

interface SavedMessage {
  messageId: number;
  /** The record, as JSON. */
  payload: string | null | undefined;
  text: string;
  savedAt: Date;
}

export function parseSavedEntry({
  messageId,
  payload,
  text,
  savedAt,
}: SavedMessage): SavedEntry | null {
  const record = isPositiveId(messageId) ? parseSmartActionRecord(payload) : null;
  if (record === null) return null;
  const { targetTab: target, intent, sourceDialogId, sourceMessageId, at } = record;
  const lines = text.split('\n').map((line) => line.trim());
  // The words may say the time once more.
  const [title, ...others] = lines.filter((line) => line !== '' && line !== at);
  if (title === undefined) return null;
  return {
    messageId,
    target,
    intent,
    sourceDialogId,
    sourceMessageId,
    at: parseSavedTime(at),
    savedAt,
    title,
    body: others.join('\n'),
  };
}

/** What stands beside a sealed text is the server's, which could write whatever it likes there. */
function recordOf(message: ChatMessage): string | null | undefined {
  if (!message.e2eeEncrypted) return message.payload;
  return displayResult(message, knownText(message) ?? '', 'ok').privatePayload?.payload;
}

/** Of the loaded messages, newest first. */
export function useSavedEntries(savedDialogId: number): readonly SavedEntry[] {
  const messages = useMessageStore(({ byDialog }) => byDialog[savedDialogId]?.items) ?? nothing;
  const [read, setRead] = useState(nothing);
  useEffect(() => {
    let isCurrent = true;
    // Their rows, which would read them, may never have been on the screen.
    hydrateDialogPlaintext(currentUserId() ?? 0, messages)
      .catch(() => undefined)
      .then(() => isCurrent && setRead(messages));
    return () => {
      isCurrent = false;
    };
  }, [messages]);

  return useMemo(
    () =>
      read
        .filter(({ type, isDeleted }) => type === 'text' && !isDeleted)
        .flatMap((message) => {
          const entry = parseSavedEntry({
            messageId: message.id,
            payload: recordOf(message),
            text: readableText(message),
            savedAt: new Date(message.createdAt),
          });
          return entry ?? [];
        })
        .sort((a, b) => b.savedAt.getTime() - a.savedAt.getTime()),
    [read],
  );
}
