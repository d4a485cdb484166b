/*
 * Shows over the message field which message is being edited or answered. The bar for an answer
 * prefers the loaded copy of the message to the one it was given, decrypts it and reduces it to
 * one line of preview.
 */
import type { ChatMessage } from '@/contract/messages';
import { useLoadedMessage } from '@/conversation/row/loadedMessage';
import { ReplyTypeIcon } from '@/conversation/row/ReplyTypeIcon';
import { expressionLabel } from '@/expressions/bubbles/expressionLabel';
import { translate } from '@/i18n/translate';
import { describeMedia } from '@/media/payload/mediaDescriptor';
import type { DisplayResult } from '@/messaging/decrypt/displayResult';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { withProvenSender } from '@/messaging/guards/provenSender';
import { mediaTypeLabel } from '@/ui/format';
import { EditIcon, ReplyIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';

/** What is answered, in a line. */
function replyTargetPreviewText(message: ChatMessage, decrypted: DisplayResult): string {
  // Comes first, so that a deleted message is named as such whatever its type.
  if (message.isDeleted) return translate('Deleted message');
  if (message.type === 'text') {
    // While the text is still being decrypted the line stays empty, instead of calling a message
    // unreadable that may be readable a moment later.
    const isUnreadable = message.e2eeEncrypted && decrypted.state !== 'decrypting';
    return previewWords(decrypted.text) || (isUnreadable ? translate('Encrypted message') : '');
  }
  // The label of an expression wins; without one, the type of the message is named.
  const { payload } = describeMedia(message, decrypted);
  return expressionLabel(payload?.exp) ?? translate(mediaTypeLabel(message.type));
}

export function EditBar() {
  return (
    <div className="target-bar">
      <EditIcon size={18} />
      <p>
        <b>{translate('Editing message')}</b>
        <span>{translate('Update your message')}</span>
      </p>
    </div>
  );
}

/**
 * `target` is the message as it was handed over, and stands in only while no loaded copy is found.
 */
export function ReplyBar({ message: target }: { message: ChatMessage }) {
  // Edited or deleted while somebody answers it.
  const message = useLoadedMessage(target.dialogId, target.id) ?? target;
  const { dialogId, id, type, senderId, sender } = withProvenSender(message);
  // The hook runs for deleted messages and media too, because hooks must be called in the same
  // order on every render.
  const preview = replyTargetPreviewText(message, useDecryptedMessage(message));
  return (
    <div className="target-bar">
      <ReplyIcon size={18} />
      <ReplyTypeIcon dialogId={dialogId} messageId={id} type={type} size={34} />
      <p>
        <b>{translate('Reply to {0}', [nameOfPerson(senderId, sender)])}</b>
        <span dir="auto">{isolateNumbers(preview)}</span>
      </p>
    </div>
  );
}
