import { askAgain } from '@/api/askAgain';
import type { ChatMessage } from '@/contract/messages';
import { getAppSecret, setAppSecret } from '@/crypto/vault/appSecrets';
import { type StoredText, whenTextsAreStored } from '@/crypto/vault/plaintextStore';
import { decryptInTurn, knownText } from '@/messaging/decrypt/messageText';
import { dropCachedTexts } from '@/messaging/decrypt/plaintextCache';
import { readableText } from '@/messaging/decrypt/readableText';
import { dialogEntry } from '@/messaging/store/messageStore';
import { joinStretches, type Stretch } from '@/messaging/store/readHistory';
import { fetchPage, PAGE_SIZE, type Visit } from '@/messaging/sync/loadMessages';

/** Without a key that may still come, or without the word of the user. */
const mayOpenLater = new Set<string>(['locked', 'awaiting-key', 'identity-changed']);

interface OpenedPage {
  texts: StoredText[];
  /** Whether the next search finds all of them among the stored texts. */
  isStored: boolean;
}

/** Opening a text stores it. */
async function openTexts(
  messages: readonly ChatMessage[],
  { userId, signal }: Visit,
): Promise<OpenedPage> {
  const texts: StoredText[] = [];
  let isStored = true;
  const open = async (message: ChatMessage) => {
    const { id, revision = 1, e2eeEncrypted } = message;
    if (message.isDeleted || id <= 0) return;
    if (!e2eeEncrypted) {
      const text = readableText(message);
      if (text === '') return;
      isStored = false;
      texts.push({ messageId: id, revision, text });
      return;
    }
    const known = knownText(message);
    const { text, state } =
      known === undefined
        ? await decryptInTurn(message, userId, signal)
        : { text: known, state: 'ok' };
    if (state === 'ok') texts.push({ messageId: id, revision, text });
    else if (mayOpenLater.has(state)) isStored = false;
  };
  // The newest first, as the list opens them.
  await Promise.allSettled([...messages].reverse().map(open));
  return { texts, isStored };
}

const secretName = (dialogId: number) => `searched.${dialogId}`;

async function readSearched({ userId, dialogId }: Visit): Promise<readonly Stretch[]> {
  const stored = await getAppSecret(userId, secretName(dialogId));
  try {
    const stretches: unknown = JSON.parse(stored ?? '[]');
    return Array.isArray(stretches) ? stretches : [];
  } catch {
    return [];
  }
}

/**
 * Reads a conversation back to its beginning, and gives the texts that no search has seen before. The messages do not
 * come into the list: whoever searches looks at what is found. Ends early when nobody waits for it any more.
 */
export async function* readWholeHistory(
  visit: Visit,
  isKnown: (message: ChatMessage) => boolean,
): AsyncGenerator<StoredText[]> {
  const { userId, dialogId, isCurrent } = visit;
  const { items, hasMore, nextBeforeId } = dialogEntry(dialogId);
  const unknown = items.filter((message) => !isKnown(message));
  for (let end = unknown.length; end > 0 && isCurrent(); end -= PAGE_SIZE) {
    yield (await openTexts(unknown.slice(Math.max(0, end - PAGE_SIZE), end), visit)).texts;
  }
  let searched = await readSearched(visit);
  for (let beforeId = hasMore ? nextBeforeId : null; beforeId && isCurrent(); ) {
    const last = beforeId - 1;
    const before = searched.find(({ from, to }) => from <= last && last <= to);
    if (before !== undefined) {
      beforeId = before.from;
      continue;
    }
    const end = beforeId;
    const page = await askAgain(() => fetchPage(visit, { beforeId: end }));
    if (page === null) return;
    const { texts, isStored } = await openTexts(page.messages, visit);
    if (!isCurrent()) return;
    yield texts;
    const shown = new Set(dialogEntry(dialogId).items.map(({ id }) => id));
    dropCachedTexts(page.messages.filter(({ id }) => !shown.has(id)));
    if (isStored) {
      searched = joinStretches(searched, { from: page.nextBeforeId ?? 0, to: last });
      await whenTextsAreStored();
      // On a full disk, the next search reads them again.
      await setAppSecret(userId, secretName(dialogId), JSON.stringify(searched)).catch(() => {});
    }
    beforeId = page.nextBeforeId;
  }
}
