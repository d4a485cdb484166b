/*
 * Draws the bar with the pinned message of a conversation: a button that shows a preview and jumps
 * to the message, and another that unpins it. The preview is worked out in a hook of its own, from
 * the loaded message if there is one and from stored words otherwise. Both actions take the ids
 * from the props, so the bar holds no state.
 */
import { jumpToMessage } from '@/conversation/list/jumpToMessage';
import { emptyMessage } from '@/conversation/row/emptyMessage';
import { useLoadedMessage } from '@/conversation/row/loadedMessage';
import { plainNoteOf } from '@/conversation/row/stateLines';
import { useStoredWords } from '@/conversation/row/useStoredWords';
import { translate, useLanguage } from '@/i18n/translate';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { pinMessage } from '@/messaging/dialogs/pinMessage';
import { plainWords } from '@/messaging/dialogs/plainWords';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { isChannel } from '@/messaging/guards/placement';
import { IconButton } from '@/ui/controls/IconButton';
import { mediaTypeLabel } from '@/ui/format';
import { PinIcon, XIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';

interface PinnedMessageBarProps {
  dialogId: number;
  pinnedMessageId: number;
}

function usePreview(dialogId: number, messageId: number): string {
  const message = useLoadedMessage(dialogId, messageId);
  // Hooks have to run on each render in the same order, so an empty message stands in until the
  // real one is loaded.
  const { text, state } = useDecryptedMessage(message ?? emptyMessage);
  // Stored words are asked for only while the message is not loaded; after that the id passed is
  // undefined.
  const stored = useStoredWords(dialogId, message ? undefined : messageId);
  if (message === undefined) return stored || translate('Pinned message');
  if (message.isDeleted) return translate('Deleted message');
  // From here on the order matters: a deleted message has been dealt with above, and media are
  // named by their kind without looking at the decryption state.
  if (message.type !== 'text') {
    return translate(mediaTypeLabel(message.type)) || translate('Attachment');
  }
  const isReadable = state === 'ok' || state === 'plain';
  if (!isReadable) return translate('Encrypted message');
  // The third argument says whether the conversation is private, which here means that it is not a
  // channel.
  const isNoted = plainNoteOf(message, state, !isChannel(dialogId)) !== undefined;
  return isNoted ? plainWords(text) : previewWords(text);
}

/** What the conversation keeps in view, and the way to it. */
export function PinnedMessageBar({ dialogId, pinnedMessageId }: PinnedMessageBarProps) {
  useLanguage();
  const preview = usePreview(dialogId, pinnedMessageId);

  async function show() {
    // A falsy result means that the jump did not reach the message, and only then is the notice
    // shown.
    if (await jumpToMessage(pinnedMessageId, dialogId)) return;
    toast.info('Pinned message is unavailable', 'It may have been removed.');
  }
  async function unpin() {
    // Null in place of a message id takes the pin away.
    await attempt('Unpin failed', (userId) => pinMessage(userId, dialogId, null));
  }
  return (
    <div className="pinned-bar">
      <PinIcon size={18} />
      <button type="button" onClick={show}>
        <b>{translate('Pinned message')}</b>
        <span dir="auto">{isolateNumbers(preview)}</span>
      </button>
      <IconButton label={translate('Unpin message')} onClick={unpin}>
        <XIcon />
      </IconButton>
    </div>
  );
}
