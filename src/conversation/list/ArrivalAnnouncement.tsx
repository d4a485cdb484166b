import type { ChatMessage } from '@/contract/messages';
import { expressionLabel } from '@/expressions/bubbles/expressionLabel';
import { translate } from '@/i18n/translate';
import { describeMedia } from '@/media/payload/mediaDescriptor';
import type { DisplayResult } from '@/messaging/decrypt/displayResult';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { displayNameOf, mediaTypeLabel } from '@/ui/format';

function mediaWords(message: ChatMessage, read: DisplayResult): string {
  const { payload, caption, fileName } = describeMedia(message, read);
  const kind = expressionLabel(payload?.exp) ?? translate(mediaTypeLabel(message.type));
  return [kind, previewWords(caption), fileName].filter(Boolean).join(' ');
}

function Words({ message }: { message: ChatMessage }) {
  const read = useDecryptedMessage(message);
  if (read.state !== 'ok' && read.state !== 'plain') return null;
  const said = message.type === 'text' ? previewWords(read.text, 5000) : mediaWords(message, read);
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
