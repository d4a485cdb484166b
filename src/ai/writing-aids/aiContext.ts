/*
 * Gathers what a conversation offers AI as context. It walks the stored messages from the newest
 * back, skips those that yield no text, and returns the rest in reading order, marked as me or
 * them. The helpers below it answer small questions about that list and about encryption.
 */
import { attachmentsForAi } from '@/ai/attachmentsForAi';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { isBareGreeting } from '@/ai/redaction';
import type { SuggestContextItem } from '@/contract/ai';
import type { DialogType } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { cachedSecurityLevel } from '@/crypto/securityLevels';
import { readableForAi } from '@/messaging/decrypt/readableText';
import { asShown } from '@/messaging/store/asShown';
import { useMessageStore } from '@/messaging/store/messageStore';
import { currentUserId } from '@/session/authStore';

const DEFAULT_AI_CONTEXT_SIZE = 24;

/** What a message says to AI, as far as it has been read on this device already. */
function aiContextText(message: ChatMessage): string | undefined {
  if (message.type === 'text') return readableForAi(message).trim() || undefined;
  return asShown(message).isDeleted ? undefined : attachmentsForAi[message.type];
}

/** The newest messages of a conversation that say something, oldest first, as people wrote them. */
export function collectAiContext(
  dialogId: number,
  limit = DEFAULT_AI_CONTEXT_SIZE,
): SuggestContextItem[] {
  // Without consent the messages are not even read, whoever calls.
  if (!hasAiConsentForDialog(dialogId)) return [];
  const me = currentUserId();
  const items = useMessageStore.getState().byDialog[dialogId]?.items ?? [];
  const context: SuggestContextItem[] = [];
  // The limit counts kept messages, not visited ones: with a limit of 8 and 3 skipped on the way,
  // the walk covers 11.
  for (let i = items.length - 1; i >= 0 && context.length < limit; i -= 1) {
    const message = items[i];
    const text = message && aiContextText(message);
    if (text && !isBareGreeting(text))
      context.push({ role: message.senderId === me ? 'me' : 'them', text });
  }
  return context.reverse();
}

/**
 * One message from the other side is enough, or two of one's own.
 */
export const hasReadableContext = (context: readonly SuggestContextItem[]) =>
  context.length > 1 || context.some(({ role }) => role === 'them');

export const lastIncomingText = (context: readonly SuggestContextItem[]) =>
  context.findLast(({ role }) => role === 'them')?.text;

/**
 * Any level but 'off' counts as encrypted.
 */
export const isEncryptedForAi = (dialogId: number, dialogType: DialogType) =>
  dialogType !== 'channel' && cachedSecurityLevel(dialogId) !== 'off';
