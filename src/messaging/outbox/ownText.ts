import type { ChatMessage } from '@/contract/messages';
import { noteOpenedCopy } from '@/crypto/replay';
import { writePlaintext } from '@/crypto/vault/plaintextStore';
import { displayResult } from '@/messaging/decrypt/displayResult';
import { openSelfCopy } from '@/messaging/decrypt/selfCopy';
import { writeDraftsNow } from '@/messaging/drafts/composerDrafts';
import { keepUnsavedText } from '@/messaging/drafts/unsavedTexts';
import { useMessageStore } from '@/messaging/store/messageStore';
import { isSignedIn } from '@/session/session';
import type { OutboxItem } from './outboxItem';

/** What a queued message says; `messageId` is the one that the server gave it. */
export async function ownTextOf(item: OutboxItem, messageId?: number): Promise<string | null> {
  const { dialogId, optimistic, payload } = item;
  const shown = useMessageStore.getState().byDialog[dialogId]?.items;
  const text = optimistic._plaintext ?? shown?.findLast(({ id }) => id === messageId)?._plaintext;
  if (text !== undefined) return text;
  const copy = optimistic.e2eeSelfCopy ?? payload.e2eeSelfCopy;
  return copy ? openSelfCopy(copy, optimistic.e2eeSenderPublicKeyAtSend) : null;
}

/**
 * Stores the text of a queued message under the id that the server gave it, since nobody can decrypt an own
 * message a second time. Whether nothing is lost now when the item goes.
 */
export async function keepOwnText(item: OutboxItem, message: ChatMessage): Promise<boolean> {
  const { userId, dialogId, payload, tempId } = item;
  const { id, content, revision } = message;
  // After an edit elsewhere, the queued text is no longer that of the message.
  if (payload.e2eeProtocol === undefined || content !== payload.content) return true;
  const text = await ownTextOf(item, id);
  if (text === null) return false;
  const origin = { userId, dialogId, messageId: id, senderId: userId, revision };
  await noteOpenedCopy(origin, { copy: payload.e2eeSelfCopy, operationId: tempId });
  await writePlaintext(userId, dialogId, id, text, content, revision, userId);
  return true;
}

/**
 * The server has refused them. They stand in their row, where somebody may send them again; whoever opens the next page
 * finds them in the field.
 */
export async function keepWordsOf(item: OutboxItem): Promise<void> {
  const { userId, dialogId, tempId, optimistic, payload } = item;
  const text = optimistic.type === 'text' ? await ownTextOf(item) : null;
  if (text === null || !isSignedIn(userId)) return;
  const { text: words, privatePayload } = displayResult(optimistic, text, 'ok');
  // Polls and cards are no words for a field.
  if (privatePayload?.payload || payload.payload) return;
  keepUnsavedText(tempId, dialogId, words);
  writeDraftsNow();
}
