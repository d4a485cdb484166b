/*
 * Chooses the line for an answered message from the nearest source: the loaded message, then the
 * words stored on this device, then the quote that came with the reply. Anything but text gets a
 * label instead of words.
 */
import type { ChatMessage } from '@/contract/messages';
import { expressionLabel } from '@/expressions/bubbles/expressionLabel';
import { translate } from '@/i18n/translate';
import { describeMedia } from '@/media/payload/mediaDescriptor';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { mediaTypeLabel } from '@/ui/format';
import { emptyMessage } from './emptyMessage';
import { useLoadedMessage } from './loadedMessage';
import { useStoredWords } from './useStoredWords';

/** The answered message in a line. `direct` says that the conversation is between two people. */
export function useReplyPreviewText(
  { dialogId, replyTo }: Pick<ChatMessage, 'dialogId' | 'replyTo'>,
  direct: boolean,
): string {
  // The hooks run before the first return, as React requires; an empty message and an undefined id
  // fill in for what is absent.
  const replied = useLoadedMessage(dialogId, replyTo?.id);
  const decrypted = useDecryptedMessage(replied ?? emptyMessage);
  const stored = useStoredWords(dialogId, replied ? undefined : replyTo?.id);
  const { text, state } = decrypted;
  if (!replyTo) return '';
  if (replyTo.type !== 'text') {
    const media = replied && describeMedia(replied, decrypted).payload;
    return (
      expressionLabel(media?.exp) ||
      translate(mediaTypeLabel(replyTo.type)) ||
      translate('Attachment')
    );
  }
  if (replied?.isDeleted) return translate('Deleted message');
  if (replied) {
    const isReadable = state === 'ok' || state === 'plain';
    return isReadable ? previewWords(text) : translate('Encrypted message');
  }
  if (stored) return stored;
  // Between two people the quote that came along is not shown, even if it has content.
  const quoted = direct ? '' : previewWords(replyTo.content ?? '');
  return quoted || translate('Encrypted message');
}
