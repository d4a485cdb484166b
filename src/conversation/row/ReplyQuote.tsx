/*
 * Renders the quote of an answered message as a button that jumps to that message. What it shows
 * comes from two sources: the copy of the message that is loaded in the dialog, if there is one,
 * and the reference that travels with the answer. The preview text is used twice, in the
 * accessible label and in the visible quote.
 */
import type { ReplyReference } from '@/contract/messages';
import { jumpToMessage } from '@/conversation/list/jumpToMessage';
import { translate } from '@/i18n/translate';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { withProvenSender } from '@/messaging/guards/provenSender';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { toast } from '@/ui/overlays/toast';
import { useLoadedMessage } from './loadedMessage';
import { ReplyTypeIcon } from './ReplyTypeIcon';
import { useReplyPreviewText } from './useReplyPreviewText';

interface ReplyQuoteProps {
  id: string;
  dialogId: number;
  replyTo: ReplyReference;
  direct: boolean;
}

/** The answered message above the answer, and the way to it. */
export function ReplyQuote({ id, dialogId, replyTo, direct }: ReplyQuoteProps) {
  const preview = useReplyPreviewText({ dialogId, replyTo }, direct);
  const loaded = useLoadedMessage(dialogId, replyTo.id);
  const replied = loaded && withProvenSender(loaded);
  // The reference's senderUsername is used while the answered message is not loaded. If neither
  // way gives a name, label and heading fall back to a plain "Reply".
  const name = replied ? nameOfPerson(replied.senderId, replied.sender) : replyTo.senderUsername;

  async function jump() {
    if (await jumpToMessage(replyTo.id, dialogId)) return;
    toast.info('Original message is unavailable', 'It may have been removed.');
  }

  return (
    <button
      id={id}
      type="button"
      aria-label={`${name ? translate('Reply to {0}', [name]) : translate('Reply')}: ${preview}`}
      className="bubble-quote reply-quote"
      onClick={(event) => {
        // Keeps the click from also reaching handlers on the elements around the quote.
        event.stopPropagation();
        void jump();
      }}
    >
      <ReplyTypeIcon dialogId={dialogId} messageId={replyTo.id} type={replyTo.type} size={30} />
      <span className="min-w-0">
        <b dir="auto">{name || translate('Reply')}</b>
        <span dir="auto" className="reply-quote-text">
          {isolateNumbers(preview)}
        </span>
      </span>
    </button>
  );
}
