/*
 * Asks before a pack is deleted. The pack's name is also the open state, so the host opens the
 * dialog by setting a name and closes it by setting null.
 */
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Modal } from '@/ui/overlays/Modal';

interface DeletePackDialogProps {
  /**
   * Null means closed. An empty string would still count as open.
   */
  name: string | null;
  isBusy: boolean;
  onClose: () => void;
  onDelete: (name: string) => void;
}

export function DeletePackDialog({ name, isBusy, onClose, onDelete }: DeletePackDialogProps) {
  return (
    <Modal
      open={name !== null}
      onClose={onClose}
      size="sm"
      dismissable={!isBusy}
      initialFocus="panel"
      title={translate('Delete pack?')}
      description={translate('Delete “{0}” and everything in it?', [name])}
      footer={
        <>
          <Button variant="secondary" disabled={isBusy} onClick={onClose}>
            {translate('Cancel')}
          </Button>
          <Button
            variant="danger"
            loading={isBusy}
            onClick={() => {
              // The type still allows null here, so the check narrows it to the string that
              // onDelete takes.
              if (name !== null) onDelete(name);
            }}
          >
            {translate('Delete')}
          </Button>
        </>
      }
    />
  );
}
