/*
 * Turns a newly arrived message into one spoken line and places it in a live region that is hidden
 * from sight. The message is decrypted first; then text, media and calls each get their words, and
 * the sender's name goes in front. A note about the message's state may follow at the end.
 */
import type { ChatMessage } from '@/contract/messages';
import { describeCall } from '@/conversation/row/CallPill';
import { plainNoteOf } from '@/conversation/row/stateLines';
import { expressionLabel } from '@/expressions/bubbles/expressionLabel';
import { translate } from '@/i18n/translate';
import { describeMedia } from '@/media/payload/mediaDescriptor';
import type { DisplayResult } from '@/messaging/decrypt/displayResult';
import { stateWords } from '@/messaging/decrypt/stateWords';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { readCallEvent } from '@/messaging/dialogs/callEvent';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { displayNameOf, mediaTypeLabel } from '@/ui/format';

function callWords(message: ChatMessage): string {
  const event = readCallEvent(message);
  if (event.kind !== 'room') return describeCall(event);
  return translate(event.status === 'live' ? 'Room is live' : 'Room ended');
}

/**
 * Calls are handled first, as they have neither caption nor file name to describe.
 */
function mediaWords(message: ChatMessage, read: DisplayResult): string {
  if (message.type === 'call') return callWords(message);
  const { payload, caption, fileName } = describeMedia(message, read);
  const kind = expressionLabel(payload?.exp) ?? translate(mediaTypeLabel(message.type));
  // Empty parts are dropped before joining, so an image without a caption gives 'Photo
  // Passport.jpg' with a single space.
  return [kind, previewWords(caption), fileName].filter(Boolean).join(' ');
}

/** Also of what cannot be read: whoever sees the list is told why, too. */
function Words({ message, isPrivate }: { message: ChatMessage; isPrivate: boolean | undefined }) {
  const read = useDecryptedMessage(message);
  const { text, state } = read;
  // Nothing is said while decryption runs, so that no interim text is read out before the final
  // one.
  if (state === 'decrypting' || state === 'control') return null;
  const words = message.type === 'text' ? previewWords(text, 5000) : mediaWords(message, read);
  // The state's words step in only when the message yields none itself, as with a locked text:
  // 'Ada: Encrypted — unlock to read'.
  const said = `${displayNameOf(message.sender)}: ${words || translate(stateWords[state] ?? '')}`;
  const plainNote = plainNoteOf(message, state, isPrivate);
  return plainNote ? `${said}, ${translate(plainNote)}` : said;
}

interface ArrivalAnnouncementProps {
  message: ChatMessage | null;
  /** As in a `MessageRow`. */
  isPrivate?: boolean | undefined;
}

/** Lets a screen reader say each new message once. The list itself is silent: it would read out older pages too. */
export function ArrivalAnnouncement({ message, isPrivate }: ArrivalAnnouncementProps) {
  // The paragraph stays mounted even without a message, because screen readers announce changes
  // inside a live region that already exists. The key gives each message a fresh `Words`.
  return (
    <p aria-live="polite" className="sr-only">
      {message && <Words key={message.id} message={message} isPrivate={isPrivate} />}
    </p>
  );
}
