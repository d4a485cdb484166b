/*
 * Shows whom and what an answer refers to, with the decrypted text for a text message and the
 * translated name of its type for other messages. Both the button and going back end in the same
 * onCancel.
 */
import type { ChatMessage } from '@/contract/messages';
import { translate, useLanguage } from '@/i18n/translate';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { useBackHandler } from '@/page/useBackHandler';
import { IconButton } from '@/ui/controls/IconButton';
import { displayNameOf, mediaTypeLabel } from '@/ui/format';
import { ReplyIcon, XIcon } from '@/ui/icons';

interface ReplyTargetProps {
  message: ChatMessage;
  onCancel: () => void;
}

/** The message that is answered, above the answer. */
export function ReplyTarget({ message, onCancel }: ReplyTargetProps) {
  useLanguage();
  // Called for media too, where the text goes unused, because hooks must run in the same order at
  // each render.
  const { text } = useDecryptedMessage(message);
  // Always on: the parent ends it by no longer rendering this component.
  useBackHandler(true, onCancel);
  return (
    <div className="reply-target">
      <ReplyIcon size={18} />
      <p>
        <b>{translate('Reply to {0}', [displayNameOf(message.sender)])}</b>
        <span dir="auto">
          {message.type === 'text' ? text : translate(mediaTypeLabel(message.type))}
        </span>
      </p>
      <IconButton label={translate('Cancel reply')} onClick={onCancel}>
        <XIcon />
      </IconButton>
    </div>
  );
}
