import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { AlertIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';

interface ResetKeysDialogProps {
  open: boolean;
  busy: boolean;
  onClose: () => void;
  onReset: () => void;
}

export function ResetKeysDialog({ open, busy, onClose, onReset }: ResetKeysDialogProps) {
  return (
    <Modal
      open={open}
      onClose={onClose}
      size="sm"
      initialFocus="panel"
      title={translate('Reset encryption identity?')}
      description={translate(
        'This replaces your encryption key everywhere. Existing encrypted messages will no longer be readable, and you’ll get a new recovery key.',
      )}
      footer={
        <>
          <Button variant="ghost" onClick={onClose}>
            {translate('Cancel')}
          </Button>
          <Button variant="danger" loading={busy} onClick={onReset}>
            {translate('Reset & create new key')}
          </Button>
        </>
      }
    />
  );
}

interface RecentResetDialogProps {
  /** What the server said when it refused, in the person's language; null while nobody is asked. */
  warning: string | null;
  onClose: () => void;
  onReset: () => void;
}

/** Two resets in a row are mostly one person with two devices, each of which undoes the other's keys. */
export function RecentResetDialog({ warning, onClose, onReset }: RecentResetDialogProps) {
  return (
    <Modal
      open={warning !== null}
      onClose={onClose}
      size="sm"
      initialFocus="panel"
      title={translate('You just set up keys somewhere else')}
      description={translate('Doing it again here would undo that.')}
    >
      <div className="space-y-3">
        <Notice tone="warning" icon={<AlertIcon />}>
          {warning}
        </Notice>
        <Button fullWidth onClick={onClose}>
          {translate('Keep my present keys')}
        </Button>
        <Button variant="ghost" fullWidth className="text-danger" onClick={onReset}>
          {translate('Create new keys anyway — I understand this breaks my other device')}
        </Button>
      </div>
    </Modal>
  );
}
