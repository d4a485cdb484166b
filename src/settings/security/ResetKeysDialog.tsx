/*
 * Asks for confirmation before the encryption identity is replaced. It keeps no state and resets
 * nothing itself: the parent decides when it is open, cancelling and dismissing both go to
 * onClose, and confirming only calls onReset. While busy is set, the confirming button shows as
 * loading.
 */
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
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
