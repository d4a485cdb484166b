import type { ChatMessage } from '@/contract/messages';
import { useLoadedMessage } from '@/conversation/row/loadedMessage';
import { ReplyTypeIcon } from '@/conversation/row/ReplyTypeIcon';
import { expressionLabel } from '@/expressions/bubbles/expressionLabel';
import { translate } from '@/i18n/translate';
import { describeMedia } from '@/media/payload/mediaDescriptor';
import { displayResult } from '@/messaging/decrypt/displayResult';
import { knownText } from '@/messaging/decrypt/messageText';
import { readableText } from '@/messaging/decrypt/readableText';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { withProvenSender } from '@/messaging/guards/provenSender';
import { mediaTypeLabel } from '@/ui/format';
import { EditIcon, ReplyIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';

/** What is answered, in a line. */
export function replyTargetPreviewText(message: ChatMessage): string {
  if (message.isDeleted) return translate('Deleted message');
  if (message.type === 'text') {
    const words = previewWords(readableText(message));
    return words || (message.e2eeEncrypted ? translate('Encrypted message') : '');
  }
  const read = displayResult(message, knownText(message) ?? '', 'ok');
  const { payload } = describeMedia(message, read);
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

export function ReplyBar({ message: target }: { message: ChatMessage }) {
  // Edited or deleted while somebody answers it.
  const message = useLoadedMessage(target.dialogId, target.id) ?? target;
  const { dialogId, id, type, senderId, sender } = withProvenSender(message);
  return (
    <div className="target-bar">
      <ReplyIcon size={18} />
      <ReplyTypeIcon dialogId={dialogId} messageId={id} type={type} size={34} />
      <p>
        <b>{translate('Reply to {0}', [nameOfPerson(senderId, sender)])}</b>
        <span dir="auto">{isolateNumbers(replyTargetPreviewText(message))}</span>
      </p>
    </div>
  );
}
