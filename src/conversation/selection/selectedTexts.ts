import type { ChatMessage } from '@/contract/messages';
import type { ForwardItem } from '@/conversation/actions/forwardMessages';
import { hydrateDialogPlaintext } from '@/messaging/decrypt/plaintextCache';
import { readableText } from '@/messaging/decrypt/readableText';
import { currentUserId } from '@/session/authStore';

/** The chosen text messages with their words, those left out that have none here. */
export async function selectedTexts(messages: readonly ChatMessage[]): Promise<ForwardItem[]> {
  const texts = messages.filter(({ type, isDeleted }) => type === 'text' && !isDeleted);
  // The words of messages further up may not be in memory.
  await hydrateDialogPlaintext(currentUserId() ?? 0, texts).catch(() => undefined);
  return texts
    .map((message) => ({ message, text: readableText(message) }))
    .filter(({ text }) => text !== '');
}
