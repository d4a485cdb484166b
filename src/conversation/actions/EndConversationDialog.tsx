/*
 * Words the question for clearing, deleting or leaving a conversation and passes the answer on.
 * `questionOf` picks the texts from the kind of ending, the type and whether it is Saved Messages;
 * the component spreads them into `DangerQuestion`.
 */
import type { DialogType } from '@/contract/dialogs';
import { wordingOf } from '@/conversation/group-info/groupWording';
import { translate } from '@/i18n/translate';
import { DangerQuestion } from '@/ui/overlays/DangerQuestion';

/** Clearing concerns one's own devices alone, deleting everybody. */
export type ConversationEnd = 'clear' | 'delete' | 'leave';

interface EndConversationDialogProps {
  open: boolean;
  onClose: () => void;
  end: ConversationEnd;
  type: DialogType | undefined;
  /** Nobody else has a part in Saved Messages. */
  isSaved: boolean;
  onConfirm: () => void;
}

type Conversation = Pick<EndConversationDialogProps, 'type' | 'isSaved'>;

function questionOf(end: ConversationEnd, { type, isSaved }: Conversation) {
  // Leaving returns early, since its wording depends on the type of conversation; below, only
  // `isSaved` still matters.
  if (end === 'leave') {
    const { mayLeave, leave } = wordingOf(type);
    return {
      title: translate(mayLeave),
      description: translate('You will no longer get its messages.'),
      confirmLabel: translate(leave),
    };
  }
  const isDeletion = end === 'delete';
  const scope = isDeletion
    ? translate('All messages disappear, for everyone here.')
    : translate('All messages disappear on your devices. Others keep theirs.');
  // Without a scope the text would begin with the joining space, which `trim` removes: for Saved
  // Messages just “This can’t be undone.” is left.
  return {
    title: isDeletion ? translate('Delete conversation?') : translate('Clear history?'),
    description: `${isSaved ? '' : scope} ${translate('This can’t be undone.')}`.trim(),
    confirmLabel: isDeletion ? translate('Delete') : translate('Clear history'),
  };
}

/** Asks before a whole conversation is gone: in its menu, a finger slips easily. */
export function EndConversationDialog(props: EndConversationDialogProps) {
  const { open, onClose, end, onConfirm } = props;
  return (
    <DangerQuestion
      open={open}
      {...questionOf(end, props)}
      onKeep={onClose}
      onConfirm={() => {
        // Closing comes first, so the question is already dismissed when `onConfirm` starts
        // something else or throws.
        onClose();
        onConfirm();
      }}
    />
  );
}
