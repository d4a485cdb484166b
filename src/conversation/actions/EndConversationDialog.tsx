import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Modal } from '@/ui/overlays/Modal';

export interface EndConversationDialogProps {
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
    <Modal
      open={open}
      onClose={onClose}
      size="sm"
      initialFocus="panel"
      title={isForEveryone ? translate('Delete conversation?') : translate('Clear history?')}
      description={`${scope} ${translate('This can’t be undone.')}`.trim()}
      footer={
        <>
          <Button variant="secondary" onClick={onClose}>
            {translate('Cancel')}
          </Button>
          <Button
            variant="danger"
            onClick={() => {
              onClose();
              onConfirm();
            }}
          >
            {isForEveryone ? translate('Delete') : translate('Clear history')}
          </Button>
        </>
      }
    />
  );
}
