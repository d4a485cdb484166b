import { hydrateDialogPlaintext } from '@/messaging/decrypt/plaintextCache';
import { readableText } from '@/messaging/decrypt/readableText';
import { dialogEntry } from '@/messaging/store/messageStore';
import { readCachedUser } from '@/session/cachedUser';
import { isMarkdownText } from '@/tools/markdown/isMarkdownText';
import { loadMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';

/** As many as the first screen may ask for. */
const COUNT = 40;

/**
 * Takes the texts of a saved conversation into memory before it is drawn for the first time: drawn without them, its
 * rows would all be drawn again, and change their height.
 */
export async function prepareMessages(dialogId: number): Promise<void> {
  const userId = readCachedUser()?.id;
  const messages = dialogEntry(dialogId).items.slice(-COUNT);
  if (userId === undefined || messages.length === 0) return;
  await hydrateDialogPlaintext(userId, messages);
  if (messages.some((message) => isMarkdownText(readableText(message)))) await loadMarkdownReader();
}
