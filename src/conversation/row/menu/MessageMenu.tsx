/*
 * Shows the action panel of one message and, after a choice in it, the dialog for forwarding,
 * selecting text or deleting. One state value names the part that is open, so no two of them are
 * meant to stand open together. The actions come from `buildMessageActions`, and the callbacks
 * given to it here only move that state on. Once the state is null, an effect waits a moment and
 * then tells the parent through `onClosed`.
 */
import { useEffect, useState } from 'react';
import type { MessageReactions } from '@/contract/messages';
import { DeleteMessageDialog } from '@/conversation/actions/DeleteMessageDialog';
import { ForwardDialog } from '@/conversation/actions/ForwardDialog';
import { MessageActionPanel } from '@/conversation/actions/MessageActionPanel';
import type { MessageRowProps } from '@/conversation/row/messageRowProps';
import { readRecentReactions } from '@/conversation/row/reactions/recentReactions';
import type { ScreenPoint } from '@/conversation/row/reactions/toggleReaction';
import { translate } from '@/i18n/translate';
import { deleteMessageRest } from '@/messaging/api/messages';
import { useMessageStore } from '@/messaging/store/messageStore';
import { cancelUpload } from '@/messaging/uploads/uploadRegistry';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { isSignedIn } from '@/session/session';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { attempt } from '@/ui/overlays/attempt';
import { Modal } from '@/ui/overlays/Modal';
import { buildMessageActions } from './buildMessageActions';

/** Dialogs go before they are gone. */
const LEAVING_MS = 300;

interface MessageMenuProps extends MessageRowProps {
  at: ScreenPoint;
  words: string;
  hasArtifact: boolean;
  reactions: MessageReactions;
  onReact: (emoji: string, point?: ScreenPoint) => void;
  /** The panel and whatever it has opened are closed. */
  onClosed: () => void;
}

/** The menu of one message with the dialogs that it leads to. */
export function MessageMenu(props: MessageMenuProps) {
  const { message, isOwn, myId, canModerate, at, words, reactions, onReact, onClosed } = props;
  // Starting at 'panel' means that mounting the component opens the menu; null means that the
  // parent is about to be told.
  const [open, setOpen] = useState<'panel' | 'forward' | 'text' | 'delete' | null>('panel');
  // The panel closes before it runs what was chosen, which may open the next dialog.
  const closePanel = () => setOpen((current) => (current === 'panel' ? null : current));
  const close = () => setOpen(null);

  // The cleanup stops the timer when the component unmounts or something opens again. A new
  // `onClosed` function during the wait starts the 300 ms over, so the parent should keep its
  // identity stable.
  useEffect(() => {
    if (open !== null) return;
    const timer = setTimeout(onClosed, LEAVING_MS);
    return () => clearTimeout(timer);
  }, [open, onClosed]);

  // The store changes only after the server has answered, with the message from that answer, so a
  // failed request leaves the row as it was.
  async function deleteForEveryone() {
    await attempt('Delete failed', async (userId) => {
      const answer = await deleteMessageRest(message.id);
      // The account may have changed while the request ran, and the answer belongs to the one that
      // asked.
      if (!isSignedIn(userId)) return;
      useMessageStore.getState().upsertIncoming(message.dialogId, answer.message);
    });
  }

  // An id above 0 is hidden by that id. Any other message is found by its dialog and `_tempId`,
  // and its upload is cancelled instead.
  function deleteHere() {
    const { id, dialogId, _tempId = '' } = message;
    if (id > 0) useHiddenMessagesStore.getState().hide(id);
    else cancelUpload(dialogId, _tempId);
  }

  // Each entry is a pair of emoji and reaction, so `mine?.[0]` is the emoji this person chose, or
  // the first match if there are several.
  const mine = Object.entries(reactions).find(([, { userIds }]) => userIds.includes(myId));
  return (
    <>
      {open === 'panel' && (
        <MessageActionPanel
          {...at}
          reactions={message.id > 0 && !message.isDeleted ? readRecentReactions() : []}
          myReaction={mine?.[0] ?? null}
          onReact={(emoji) => onReact(emoji, at)}
          actions={buildMessageActions({
            ...props,
            // `closePanel` leaves every value but 'panel' alone, so a dialog named here also
            // survives a close that comes after it.
            onForward: () => setOpen('forward'),
            onSelectText: () => setOpen('text'),
            onDelete: () => setOpen('delete'),
          })}
          onClose={closePanel}
        />
      )}
      <ForwardDialog open={open === 'forward'} onClose={close} items={[{ message, text: words }]} />
      <Modal open={open === 'text'} onClose={close} size="sm" title={translate('Select text')}>
        <p dir="auto" className="select-text whitespace-pre-wrap wrap-anywhere text-message">
          {isolateNumbers(words)}
        </p>
      </Modal>
      <DeleteMessageDialog
        open={open === 'delete'}
        onClose={close}
        isSent={message.id > 0}
        canDeleteForEveryone={message.id > 0 && (isOwn || canModerate)}
        onDeleteForEveryone={deleteForEveryone}
        onDeleteForMe={deleteHere}
      />
    </>
  );
}
