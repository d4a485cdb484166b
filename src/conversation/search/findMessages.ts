import type { StoredText } from '@/crypto/vault/plaintextStore';
import { foldText, searchFolded } from '@/lib/searchText';
import { readableStoredText, readableText } from '@/messaging/decrypt/readableText';
import type { DialogMessages } from '@/messaging/store/messageStore';

export const SHORTEST_QUERY = 2;

interface IndexedText {
  revision: number;
  /** Folded. */
  text: string;
}

/** The stored texts of a conversation by message, the newest first. */
export type TextIndex = Map<number, IndexedText>;

export function addToIndex(index: TextIndex, texts: readonly StoredText[]): void {
  for (const { messageId, revision, text } of texts) {
    index.set(messageId, { revision, text: foldText(readableStoredText(text)) });
  }
}

/** Whether the conversation may still hold a message that is not loaded; what was cleared has left it. */
function isInHistory({ hasMore, nextBeforeId }: DialogMessages, id: number): boolean {
  return hasMore && (nextBeforeId === null || id < nextBeforeId);
}

/** The messages with these words, the newest first. */
export function findMessages(
  query: string,
  conversation: DialogMessages,
  index: TextIndex,
  hidden: ReadonlySet<number>,
): number[] {
  if (foldText(query.trim()).length < SHORTEST_QUERY) return [];
  const isWanted = searchFolded(query.trim());
  const loaded = new Set<number>();
  const found: number[] = [];
  for (const message of conversation.items) {
    const { id, isDeleted, revision = 1 } = message;
    if (id <= 0) continue;
    loaded.add(id);
    if (isDeleted || hidden.has(id)) continue;
    const stored = index.get(id);
    const isStored = stored?.revision === revision;
    const words = isStored ? stored.text : foldText(readableText(message));
    if (isWanted(words)) found.push(id);
  }
  for (const [id, { text }] of index) {
    if (loaded.has(id) || hidden.has(id) || !isWanted(text)) continue;
    if (isInHistory(conversation, id)) found.push(id);
  }
  return found.sort((a, b) => b - a);
}
