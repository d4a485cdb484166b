import type { ChatMessage } from '@/contract/messages';
import { translate } from '@/i18n/translate';
import { peekDecryptedText } from '@/messaging/decrypt/plaintextCache';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { mediaTypeLabel } from '@/ui/format';
import { emptyMessage } from './emptyMessage';
import { useLoadedMessage } from './loadedMessage';

/** The answered message in a line. `direct` says that the conversation is between two people. */
export function useReplyPreviewText(
  { dialogId, replyTo }: Pick<ChatMessage, 'dialogId' | 'replyTo'>,
  direct: boolean,
): string {
  const replied = useLoadedMessage(dialogId, replyTo?.id);
  const { text, state } = useDecryptedMessage(replied ?? emptyMessage);
  if (!replyTo) return '';
  if (replyTo.type !== 'text') {
    return translate(mediaTypeLabel(replyTo.type)) || translate('Attachment');
  }
  if (replied?.isDeleted) return translate('Deleted message');
  const known = peekDecryptedText(replyTo.id);
  if (known) return known;
  if (replied) return state === 'ok' || state === 'plain' ? text : translate('Encrypted message');
  return direct ? translate('Encrypted message') : (replyTo.content ?? '');
}
