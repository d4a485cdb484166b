import { askAgain } from '@/api/askAgain';
import { isApiError } from '@/api/errors';
import { inTime } from '@/api/inTime';
import type { ChatMessage } from '@/contract/messages';
import { getMessage } from '@/messaging/api/messages';

/** Any message of a conversation; null where its reader can have none. Fails where nobody could say. */
export async function findMessage(
  messageId: number,
  dialogId: number,
  leaving = new AbortController().signal,
): Promise<ChatMessage | null> {
  const read = () => getMessage(messageId, AbortSignal.any([leaving, inTime()]));
  const message = await askAgain(read).catch((error: unknown) => {
    if (isApiError(error) && error.isRetryable) throw error;
    return null;
  });
  return message?.dialogId === dialogId ? message : null;
}
