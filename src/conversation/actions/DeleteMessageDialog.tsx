/*
 * Asks how a message is to be deleted and hands the choice to the callbacks of its owner; it
 * deletes nothing itself. `canDeleteForEveryone` adds the wider choice, and `isSent` decides how
 * the narrower one is worded and coloured.
 */
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Modal } from '@/ui/overlays/Modal';

interface DeleteMessageDialogProps {
  open: boolean;
  onClose: () => void;
  /** Else it is on this device only. */
  isSent: boolean;
  canDeleteForEveryone: boolean;
  onDeleteForEveryone: () => void;
  onDeleteForMe: () => void;
}

export function DeleteMessageDialog({
  open,
  onClose,
  isSent,
  canDeleteForEveryone,
  onDeleteForEveryone,
  onDeleteForMe,
}: DeleteMessageDialogProps) {
  // Wraps a choice into a click handler that runs it and then closes the dialog. Nothing is
  // awaited, so it closes while a deletion may still be under way; if the callback throws at once,
  // `onClose` is not reached.
  const choose = (run: () => void) => () => {
    run();
    onClose();
  };
  return (
    <Modal
      open={open}
      onClose={onClose}
      size="sm"
      title={translate('Delete message?')}
      description={translate('This can’t be undone.')}
    >
      <div className="grid gap-2">
        {canDeleteForEveryone && (
          <Button variant="danger" onClick={choose(onDeleteForEveryone)}>
            {translate('Delete for everyone')}
          </Button>
        )}
        <Button variant={isSent ? 'secondary' : 'danger'} onClick={choose(onDeleteForMe)}>
          {translate(isSent ? 'Delete for me' : 'Delete')}
        </Button>
        <Button variant="ghost" onClick={onClose}>
          {translate('Cancel')}
        </Button>
        {isSent && (
          <p className="text-center text-muted text-sm">
            {translate('“For me” hides it on this device only.')}
          </p>
        )}
      </div>
    </Modal>
  );
}
