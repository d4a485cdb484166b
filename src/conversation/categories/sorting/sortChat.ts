/*
 * Lets AI group the readable texts of a conversation and adds its answer to the stored categories.
 * The messages are gathered when the request is made, but the merge runs later, inside the change
 * of the stored list, so that folders made during the wait are kept. Failures reach the caller,
 * and the last function here turns them into words to show.
 */
import { requestAiCategorize } from '@/ai/aiClient';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { isBareGreeting } from '@/ai/redaction';
import { describeApiError, isApiError } from '@/api/errors';
import type { CategorizeMessage } from '@/contract/ai';
import type { DialogCategory } from '@/conversation/categories/categoriesDocument';
import { changeCategories } from '@/conversation/categories/storedCategories';
import { text } from '@/i18n/text';
import { readableForAi } from '@/messaging/decrypt/readableText';
import { useMessageStore } from '@/messaging/store/messageStore';
import { currentUserId } from '@/session/authStore';
import { type MergedCategories, mergeAiCategories } from './mergeAiCategories';

export const SORTED_MESSAGES = 150;

/** The newest messages that this device has read, oldest first, as people wrote them. */
export function messagesToSort(dialogId: number): CategorizeMessage[] {
  if (!hasAiConsentForDialog(dialogId)) return [];
  const me = currentUserId();
  const items = useMessageStore.getState().byDialog[dialogId]?.items ?? [];
  const messages: CategorizeMessage[] = [];
  // Goes back from the newest, and the limit counts only what was kept: of 200 suitable texts the
  // newest 150 are sent, however many pictures or greetings lie between them.
  for (let i = items.length - 1; i >= 0 && messages.length < SORTED_MESSAGES; i -= 1) {
    const message = items[i];
    // A message still on its way has a negative id that will not last, so no category may refer to
    // it.
    if (message === undefined || message.id <= 0 || message.type !== 'text') continue;
    const words = readableForAi(message);
    if (words.trim() && !isBareGreeting(words)) {
      messages.push({ id: message.id, fromMe: message.senderId === me, text: words });
    }
  }
  return messages.reverse();
}

/** Has AI sort the conversation, and adds what it has found to the categories as they are by then. */
export async function sortChat(
  dialogId: number,
  existing: readonly DialogCategory[],
): Promise<MergedCategories | undefined> {
  // What remains beside the categories says how far AI has read; it is stored along with the
  // merged list.
  const { categories, ...sorted } = await requestAiCategorize({
    dialogId,
    // First, because what is written first decides how a name comes back: as it stands in the category.
    existingCategories: existing.map(({ name, summary }) => ({ name, summary })),
    messages: messagesToSort(dialogId),
  });
  let merged: MergedCategories | undefined;
  await changeCategories(
    dialogId,
    (stored) => {
      // This can run again on a newly read list, so the result of the latest run replaces the one
      // before.
      merged = mergeAiCategories(stored, categories);
      return merged.document;
    },
    sorted,
  );
  return merged;
}

const textByServerCode: Readonly<Record<string, string>> = {
  CATEGORIZE_TOO_SHORT: text('There is not enough in this conversation to sort yet.'),
  E2EE_CONSENT_REQUIRED: text('Allow AI in this chat first.'),
  E2EE_AI_EXPORT_DISABLED: text(
    'AI access to end-to-end encrypted chats is disabled on this server.',
  ),
};

/** In English. */
export function categorizeErrorMessage(error: unknown): string {
  // A known code goes before the status: a 429 that carries one gets the text of its code.
  if (isApiError(error)) {
    const known = textByServerCode[error.serverCode ?? ''];
    if (known !== undefined) return known;
    if (error.status === 429) return text('Too many requests — give it a minute.');
  }
  return error instanceof Error ? describeApiError(error) : text('Sorting this chat failed.');
}
