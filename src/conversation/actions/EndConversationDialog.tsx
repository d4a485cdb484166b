import { translate } from '@/i18n/translate';
import { DangerQuestion } from '@/ui/overlays/DangerQuestion';

interface EndConversationDialogProps {
  open: boolean;
  onClose: () => void;
  /** Clearing concerns one's own devices alone, deleting everybody. */
  isForEveryone: boolean;
  /** Nobody else has a part in Saved Messages. */
  isSaved: boolean;
  onConfirm: () => void;
}

/** Asks before a whole conversation is gone: in its menu, a finger slips easily. */
export function EndConversationDialog(props: EndConversationDialogProps) {
  const { open, onClose, isForEveryone, isSaved, onConfirm } = props;
  const scope = isSaved
    ? ''
    : isForEveryone
      ? translate('All messages disappear, for everyone here.')
      : translate('All messages disappear on your devices. Others keep theirs.');
  return (
    <DangerQuestion
      open={open}
      title={isForEveryone ? translate('Delete conversation?') : translate('Clear history?')}
      description={`${scope} ${translate('This can’t be undone.')}`.trim()}
      confirmLabel={isForEveryone ? translate('Delete') : translate('Clear history')}
      onKeep={onClose}
      onConfirm={() => {
        onClose();
        onConfirm();
      }}
    />
  );
}
