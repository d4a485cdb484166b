import type { ChatMessage } from '@/contract/messages';
import { translate } from '@/i18n/translate';
import { readableText } from '@/messaging/decrypt/readableText';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { displayNameOf, mediaTypeLabel } from '@/ui/format';

function Words({ message }: { message: ChatMessage }) {
  const { state, text } = useDecryptedMessage(message);
  if (state !== 'ok' && state !== 'plain') return null;
  const said =
    message.type === 'text'
      ? previewWords(text, 5000)
      : `${translate(mediaTypeLabel(message.type))} ${previewWords(readableText(message))}`;
  return `${displayNameOf(message.sender)}: ${said}`;
}

/** Lets a screen reader say each new message once. The list itself is silent: it would read out older pages too. */
export function ArrivalAnnouncement({ message }: { message: ChatMessage | null }) {
  return (
    <p aria-live="polite" className="sr-only">
      {message && <Words key={message.id} message={message} />}
    </p>
  );
}
