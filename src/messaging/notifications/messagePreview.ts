import type { ChatMessage } from '@/contract/messages';
import { translate } from '@/i18n/translate';
import { displayResult } from '@/messaging/decrypt/displayResult';
import { isGroupProtocolMessage } from '@/messaging/decrypt/messageKeys';
import { decryptMessageText, knownText } from '@/messaging/decrypt/messageText';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { checkReaders } from '@/messaging/guards/audience';
import { isKnownConversation } from '@/messaging/guards/placement';
import { isKnownKey } from '@/messaging/guards/sender';
import { otherPartyKey } from '@/messaging/store/messageIdentity';
import { currentUserId } from '@/session/authStore';
import { mediaTypeLabel } from '@/ui/format';

async function readPreview(message: ChatMessage, me: number): Promise<string | null> {
  if (message.type !== 'text') return translate(mediaTypeLabel(message.type));
  const { dialogId } = message;
  // What arrives now was written now, whatever date it bears: no earlier rules and keys hold for it.
  const createdAt = new Date().toISOString();
  if (!message.e2eeEncrypted) {
    // Whether anybody can write so there, only the conversation tells.
    if (!isKnownConversation(dialogId)) return '';
    await checkReaders(me, { dialogId, dialogType: 'channel' });
    return knownText({ ...message, createdAt }) ?? '';
  }
  // The key of a group may be on its way still, and the conversation waits for it better.
  if (isGroupProtocolMessage(message)) return '';
  const { text, state } = await decryptMessageText(message, me);
  if (state === 'control') return null;
  const senderKey = otherPartyKey(message, me) ?? '';
  const isTheirs = state === 'ok' && (await isKnownKey(me, message.senderId, senderKey, createdAt));
  if (!isTheirs) return '';
  const shown = displayResult(message, text, 'ok');
  return shown.state === 'control' ? null : shown.text;
}

/** What an announcement says of a message; null for an event that is no message to people. */
export async function messagePreviewText(message: ChatMessage): Promise<string | null> {
  const me = currentUserId();
  const preview = me === null ? '' : await readPreview(message, me).catch(() => '');
  return preview === null ? null : previewWords(preview) || translate('New message');
}
